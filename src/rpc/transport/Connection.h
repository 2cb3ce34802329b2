#pragma once
#include "rpc/encoding/BasicStream.h"
#include "rpc/transport/Endpoint.h"

#include <functional>
#include <memory>

namespace RpcInternal {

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

  virtual void Sent() {}
  virtual void Completed(BasicStream reply) = 0;  // positioned behind the request's number
  // `wasSent`: the peer may have acted on it. Not after a close that the peer announced before it took the request.
  virtual void Failed(std::exception_ptr reason, bool wasSent) = 0;
};

// A request of the peer: the stream is positioned behind its number. Who serves it calls `reply` with a finished reply
// message, from any thread; a one-way request has none. The connection isn't closed in good order before that, or
// before all copies of `reply` are gone.
struct IncomingRequest {
  BasicStream stream;
  std::int32_t requestId = 0;  // 0: no reply
  std::function<void(BasicStream reply)> reply;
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
};

// A validated connection to a server. All operations may be called from any thread and none blocks; handlers run on the
// network thread, one at a time.
class Connection {
 public:
  virtual ~Connection() = default;

  // On a connection that is closing or closed, the request fails as not sent: the next may be had from the factory.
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

  virtual const Endpoint& endpoint() const = 0;
  virtual std::string ToString() const = 0;  // both addresses
};

}  // namespace RpcInternal
