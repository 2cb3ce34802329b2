#pragma once
#include "rpc/encoding/BasicStream.h"
#include "rpc/transport/ConnectionInfo.h"
#include "rpc/transport/Endpoint.h"
#include "rpc/transport/IncomingRequest.h"

#include <functional>
#include <memory>

namespace RpcInternal {

// What a peer can have done with a request that failed.
enum class Fate {
  Refused,   // it never reached the connection, which takes no more requests; another one may
  NotSent,   // it was never written
  Unserved,  // the peer closed in good order, and has answered all that it took
  Unknown    // the peer may have acted on it
};

// One request on its way. Who calls implements it; the connection tells it, on the network thread, what becomes of it.
// A request ends with exactly one of `Sent` (when it expects no reply), `Completed` and `Failed`. One that expects a
// reply also hears `Sent`, before `Completed`.
class OutgoingRequest {
 public:
  explicit OutgoingRequest(StreamContext& context) : message(context, Rpc::Util::Encoding_1_0) {}
  virtual ~OutgoingRequest() = default;

  // Header, four bytes for the request's number, and the request. It belongs to the connection from `Send` until it is
  // written, also when the request was cancelled meanwhile. After `Failed` without a `Cancel` it can be sent again.
  BasicStream message;
  bool expectsReply = true;
  std::int32_t batchRequestNum = 0;  // how many requests the message holds, where it is a batch

  virtual void Sent() {}
  virtual void Completed(BasicStream reply) = 0;  // positioned behind the request's number
  virtual void Failed(std::exception_ptr reason, Fate fate) = 0;
};

struct ACM {
  double timeout = 60;  // seconds; 0 for never
  enum Close {
    CloseOff,
    CloseOnIdle,
    CloseOnInvocation,
    CloseOnInvocationAndIdle,
    CloseOnIdleForceful
  } close = CloseOnInvocationAndIdle;
  enum Heartbeat {
    HeartbeatOff,
    HeartbeatOnInvocation,
    HeartbeatOnIdle,
    HeartbeatAlways
  } heartbeat = HeartbeatOnInvocation;

  bool operator==(const ACM&) const = default;
};

// A validated connection to a server. All operations may be called from any thread and none blocks; handlers run on the
// network thread, one at a time.
class Connection {
 public:
  virtual ~Connection() = default;

  // A connection that is closing or closed refuses the request: the next may be had from the factory.
  virtual void Send(std::shared_ptr<OutgoingRequest> request, bool compress) = 0;
  // Ends a request with that reason unless it has ended. Its message may still be written. An
  // Rpc::ConnectionTimeoutException ends the whole connection.
  virtual void Cancel(const std::shared_ptr<OutgoingRequest>& request, std::exception_ptr reason) = 0;

  // Without force, replies that are still expected come first.
  virtual void close(bool force) = 0;
  virtual void setACM(const ACM& acm) = 0;
  // `closed` is called once, also where the connection is closed already.
  virtual void setCallback(std::function<void()> heartbeat, std::function<void()> closed) = 0;
  // Who serves the requests of the peer; without one they are refused.
  virtual void SetDispatcher(std::function<void(IncomingRequest)> dispatcher) = 0;

  // Throws why the connection was closed, once it is.
  virtual std::shared_ptr<const Rpc::ConnectionInfo> getInfo() const = 0;
  virtual const Endpoint& endpoint() const = 0;
  virtual std::string ToString() const = 0;  // both addresses
};

}  // namespace RpcInternal
