#pragma once
#include "rpc/encoding/Protocol.h"
#include "rpc/transport/ConnectionFactory.h"
#include "rpc/transport/NetworkThread.h"
#include "rpc/transport/Transport.h"

#include <list>
#include <map>
#include <optional>

namespace RpcInternal {

// What all connections of a factory share, and need as long as anybody holds one of them.
struct ConnectionShared {
  StreamContext& context;  // used on the network thread only
  const TransportSettings settings;
  const std::shared_ptr<NetworkThread> network;

  void Trace(std::string_view category, std::string_view text) const {
    if (settings.trace) settings.trace(category, text);
  }
};

// The run time's connection. All but the operations of `Connection` runs on the network thread.
class ConnectionI final : public Connection, Transport::User, public std::enable_shared_from_this<ConnectionI> {
 public:
  ConnectionI(std::shared_ptr<const ConnectionShared> shared, Endpoint endpoint, std::shared_ptr<Transport> transport);

  // Opens the transport and waits for the server's validation. `started` is told how that went; `finished` is called
  // once a started connection has ended and told everybody.
  void Start(std::function<void(std::exception_ptr failure)> started, std::function<void()> finished);
  bool IsActive() const { return state_ == State::Active; }
  // In good order, but without waiting for replies.
  void Leave(std::exception_ptr reason);
  // At once. The first reason that a connection was given is what everybody hears. `mayHaveActed`: whether the peer may
  // have done what it was asked and hasn't answered.
  void End(std::exception_ptr reason, bool mayHaveActed = true);

  void Send(std::shared_ptr<OutgoingRequest> request, bool compress) override;
  void Cancel(const std::shared_ptr<OutgoingRequest>& request, std::exception_ptr reason) override;
  void close(bool force) override;
  void setACM(const ACM& acm) override;
  void setCallback(std::function<void()> heartbeat, std::function<void()> closed) override;
  void SetDispatcher(std::function<void(IncomingRequest)> dispatcher) override;
  const Endpoint& endpoint() const override { return endpoint_; }
  std::string ToString() const override { return description_; }

 private:
  using Clock = std::chrono::steady_clock;
  enum class State {
    Starting,
    Active,
    Draining,  // takes no more requests, and waits for the replies that are expected
    Closing,   // tells the peer once nobody serves its requests any more, and waits until it hangs up
    Ended
  };
  struct Outgoing {
    std::shared_ptr<OutgoingRequest> request;  // none for a reply and the connection's own messages
    std::optional<BasicStream> own;            // what is written in place of the request's message
    bool compress = false;
    bool hasEnded = false;  // the request; only its bytes still belong to the connection
  };
  class ServedRequest;

  void Opened() override;
  void Received(ByteSpan bytes) override;
  void WasWriting() override { lastWrite_ = Clock::now(); }
  void Written() override;
  void Broken(std::exception_ptr reason) override { End(std::move(reason)); }

  void Assemble(ByteSpan bytes);
  bool HeaderReceived();  // whether that is the whole message
  void MessageReceived(BasicStream message);
  void ReplyReceived(BasicStream reply);
  void RequestReceived(BasicStream request, bool compress);
  void Served(const std::shared_ptr<BasicStream>& reply, bool compress);
  void Validated();

  void Enqueue(std::shared_ptr<OutgoingRequest> request, bool compress);
  void EnqueueOwn(BasicStream message, bool compress);
  void EnqueueHeader(Protocol::MessageType type);
  void WriteNext();
  ByteSpan Prepare(Outgoing& outgoing);
  void Expect(const std::shared_ptr<OutgoingRequest>& request);
  void CancelNow(const std::shared_ptr<OutgoingRequest>& request, const std::exception_ptr& reason);

  void BeginClosing(State state, std::exception_ptr reason);
  void ContinueClosing();
  void FailRequests(bool mayHaveActed);

  void After(std::chrono::milliseconds delay, std::function<void(ConnectionI&)> action);
  std::chrono::milliseconds TimeoutOr(std::int32_t otherwise) const;
  void WatchTransfers();
  void CheckTransfers();
  void ScheduleCheck();
  void CheckActivity();

  void Tell(std::function<void()> handler) const;
  void TraceEnd() const;
  void TraceMessage(const BasicStream& message, bool isReceived) const;

  const std::shared_ptr<const ConnectionShared> shared_;
  const Endpoint endpoint_;
  const std::shared_ptr<Transport> transport_;
  std::string description_;  // doesn't change once the connection is active
  State state_ = State::Starting;
  bool isOpen_ = false;
  bool toldPeer_ = false;      // that this side closes
  std::exception_ptr reason_;  // why it is closing or closed
  std::function<void(std::exception_ptr)> started_;
  std::function<void()> finished_, heartbeat_, closed_;
  std::function<void(IncomingRequest)> dispatcher_;

  BasicStream received_;  // a header, then the whole message
  std::list<Outgoing> queue_;
  std::list<Outgoing> writing_;
  std::vector<ByteSpan> parts_;
  std::map<std::int32_t, std::shared_ptr<OutgoingRequest>> expected_;
  std::int32_t nextRequestId_ = 1;
  int serving_ = 0;  // requests of the peer that it waits for

  ACM acm_;
  int acmChanges_ = 0;
  bool watchesTransfers_ = false;
  Clock::time_point lastRead_, lastWrite_;
};

}  // namespace RpcInternal
