#pragma once
#include "server/Behaviour.h"
#include "server/Services.h"

#include <chrono>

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

// Plays the rooms where players meet: the objects "battle", "public" and "guild". All of it happens on the server's
// thread. What it sends while it answers leaves after the answer.
class RoomHost {
 public:
  virtual ~RoomHost() = default;
  virtual std::shared_ptr<const void> Answer(const ReceivedCall& call) = 0;
  virtual void Replied(int connection, int push) = 0;  // a client has taken what `Send` gave this number
  virtual void Left(int connection) = 0;               // a connection has ended
  virtual void Pass() = 0;                             // time passes: some fifty times a second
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
    services_.Set(Op::info, [function = std::move(function)](const ReceivedCall& call) -> std::shared_ptr<const void> {
      return std::make_shared<const typename Op::Out>(function(*static_cast<const typename Op::In*>(call.in.get())));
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

  // To every client that has registered with the room whose pushes these are, where nobody plays the rooms. What it
  // replies is in `Traffic`.
  template <class Op>
  void Push(const typename Op::In& in) {
    Push(Op::info, &in);
  }
  void Push(const ::Operation& push, const void* in);

  // The rooms from now on. The server must end first.
  void SetRooms(RoomHost& host);
  // On the server's thread, soon.
  void Do(std::function<void()> action);
  // How long rooms' messages are held back on their way.
  void SetDelay(std::chrono::milliseconds delay);

  // For who plays the rooms, on the server's thread. A message that expects no reply has the number 0.
  int Send(int connection, const Rpc::Identity& object, const ::Operation& push, const void* in, bool expectsReply);
  void Cut(int connection);
  std::chrono::milliseconds SilenceOf(int connection) const;  // since the client has sent anything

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
                                    int number);

  RpcInternal::ClassRegistry classes_;
  RpcInternal::StreamContext context_{classes_};
  Services services_;
  std::unique_ptr<State> state_;
};
