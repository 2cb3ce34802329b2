#pragma once
#include "rpc/encoding/Protocol.h"
#include "rpc/transport/ConnectionFactory.h"
#include "rpc/transport/NetworkThread.h"
#include "rpc/transport/Transport.h"

#include <atomic>
#include <list>
#include <map>
#include <optional>
#include <set>

namespace Rpc::Instrumentation {
class ConnectionObserver;
}

namespace RpcInternal {

// What all connections of a factory share, and need as long as anybody holds one of them.
struct ConnectionShared {
  StreamContext& context;  // used on the network thread only
  const TransportSettings settings;
  const std::shared_ptr<NetworkThread> network;

  bool Traces(std::int32_t TraceLevels::* kind, std::int32_t level) const {
    return settings.trace && settings.traceLevels.*kind >= level;
  }
  void Warn(std::string_view text) const {
    if (settings.warning) settings.warning(text);
  }
  // For what each new connection would have to say again. On the network thread.
  void WarnOnce(const std::string& text) const {
    if (warned.insert(text).second) Warn(text);
  }
  mutable std::set<std::string> warned{};
};

// The run time's connection. All but the operations of `Connection` runs on the network thread. One over datagrams only
// sends, or only receives, requests that expect no reply; it is neither validated nor kept alive.
class ConnectionI final : public Connection, Transport::User, public std::enable_shared_from_this<ConnectionI> {
 public:
  // `adapterName` is given for one that a client has opened to this side.
  ConnectionI(std::shared_ptr<const ConnectionShared> shared, Endpoint endpoint, std::shared_ptr<Transport> transport,
              std::optional<std::string> adapterName = {});

  // Opens the transport, and validates the connection or waits for the server to do it. `started` is told how that
  // went; `finished` is called once a started connection has ended and told everybody.
  void Start(std::function<void(std::exception_ptr failure)> started, std::function<void()> finished);
  bool IsActive() const { return state_ == State::Active; }
  // In good order, but without waiting for replies.
  void Leave(std::exception_ptr reason);
  // At once. The first reason that a connection was given is what everybody hears. `unanswered` is the fate of the
  // requests that wait for their reply.
  void End(std::exception_ptr reason, Fate unanswered = Fate::Unknown);

  // Asks anew who watches it.
  void updateObserver();

  void Send(std::shared_ptr<OutgoingRequest> request, bool compress) override;
  void Cancel(const std::shared_ptr<OutgoingRequest>& request, std::exception_ptr reason) override;
  void close(bool force) override;
  void setACM(const ACM& acm) override;
  void setCallback(std::function<void()> heartbeat, std::function<void()> closed) override;
  void SetDispatcher(std::function<void(IncomingRequest)> dispatcher) override;
  std::shared_ptr<const Rpc::ConnectionInfo> getInfo() const override;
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

  void DatagramReceived(ByteSpan bytes);
  void Assemble(ByteSpan bytes);
  bool HeaderReceived();  // whether that is the whole message
  void MessageReceived(BasicStream message);
  void ReplyReceived(BasicStream reply);
  void RequestReceived(BasicStream request, bool compress);
  void BatchReceived(BasicStream batch);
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
  void FailRequests(Fate unanswered);

  void After(std::chrono::milliseconds delay, std::function<void(ConnectionI&)> action);
  std::chrono::milliseconds TimeoutOr(std::int32_t otherwise, std::int32_t override = 0) const;
  void WatchTransfers();
  void CheckTransfers();
  void ScheduleCheck();
  void CheckActivity();

  void Tell(std::function<void()> handler) const;
  void TellEnd() const;
  void TraceBytes(std::string_view what, std::size_t count) const;
  void TraceMessage(const BasicStream& message, bool isReceived) const;

  const std::shared_ptr<const ConnectionShared> shared_;
  const Endpoint endpoint_;
  const std::shared_ptr<Transport> transport_;
  const std::optional<std::string> adapterName_;
  std::string description_;                    // doesn't change once the connection is active
  std::shared_ptr<Rpc::ConnectionInfo> info_;  // as the description
  State state_ = State::Starting;
  std::atomic<bool> hasEnded_ = false;  // for other threads, which may read the reason then
  bool isOpen_ = false;
  bool wasValidated_ = false;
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
  std::shared_ptr<Rpc::Instrumentation::ConnectionObserver> observer_;  // mostly none
  Clock::time_point lastRead_, lastWrite_;
  Clock::time_point messageBegan_;  // the one that is being received
  std::int32_t checkedBytes_ = 0;   // how much of it was there when that was checked last
};

}  // namespace RpcInternal
