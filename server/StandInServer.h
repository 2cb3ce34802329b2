#pragma once
#include "server/Behaviour.h"
#include "server/Services.h"

// What has happened so far on all connections together.
struct Traffic {
  int connections = 0;      // accepted
  int openConnections = 0;  // of these
  int calls = 0;
  int heartbeats = 0;                // from clients
  int closes = 0;                    // that clients announced
  std::vector<ReplyStatus> replies;  // of clients to calls of the server
  std::string fault;                 // why the server dropped a connection last
};

// Plays the game server for tests and for a client without one. It listens on this machine only, serves all
// connections on a thread of its own, and misbehaves on demand. All operations may be called from any thread.
class StandInServer {
 public:
  // Port 0 is one that the system chooses. Throws std::system_error when the port is taken.
  explicit StandInServer(std::uint16_t port = 0);
  ~StandInServer();  // cuts what is connected

  std::uint16_t port() const;
  std::uint16_t webSocketPort() const;  // the same server for clients that come over "ws"; the system chooses it

  // What an operation returns from now on; until then it is success and nothing else. Handlers run on the server's
  // thread. They may raise what the client shall hear, such as Rpc::UnknownException.
  //
  //   server.On<GameServer::MailBoxOpen>([](const auto& in) { ... return out; });
  template <class Op, class Function>
  void On(Function function) {
    services_.Set(Op::info, [function = std::move(function)](const void* in) -> std::shared_ptr<const void> {
      return std::make_shared<const typename Op::Out>(function(*static_cast<const typename Op::In*>(in)));
    });
  }
  // What all other operations return. `Services::EmptySuccess` is there to begin with.
  void OnOther(Services::AnyHandler handler) { services_.SetOther(std::move(handler)); }
  // For handlers to begin with.
  template <class Op>
  static typename Op::Out Success() {
    return *std::static_pointer_cast<typename Op::Out>(Services::EmptySuccess(Op::info));
  }

  void Behave(const Behaviour& behaviour);      // from now on, on connections that exist too
  void BehaveNext(const Behaviour& behaviour);  // on the next connection, until the next `Behave`. They queue up

  // On every connection, now.
  void SendHeartbeat();
  void Close();  // announced
  void Cut();
  template <class Op>
  void Call(const Rpc::Identity& object, const typename Op::In& in, bool expectsReply = false) {
    Call(Op::info, object, &in, expectsReply);
  }

  // To every client that has registered with the room whose pushes these are. What it replies is in `Traffic`.
  template <class Op>
  void Push(const typename Op::In& in) {
    Push(Op::info, &in);
  }
  void Push(const ::Operation& push, const void* in);

  std::vector<ReceivedCall> TakeCalls();  // since the last time, in order; at most the last 10,000
  Traffic GetTraffic() const;
  // Whether the condition was met in time.
  bool WaitFor(const std::function<bool(const Traffic&)>& condition,
               std::chrono::milliseconds timeout = std::chrono::seconds(10)) const;

 private:
  struct State;
  class Connection;

  void Call(const ::Operation& operation, const Rpc::Identity& object, const void* in, bool expectsReply);
  std::vector<std::uint8_t> Request(const ::Operation& operation, const Rpc::Identity& object, const void* in,
                                    bool expectsReply);

  RpcInternal::ClassRegistry classes_;
  RpcInternal::StreamContext context_{classes_};
  Services services_;
  std::unique_ptr<State> state_;
};
