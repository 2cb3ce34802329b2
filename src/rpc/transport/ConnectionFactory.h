#pragma once
#include "rpc/transport/Connection.h"
#include "rpc/transport/NetworkProxy.h"
#include "rpc/transport/WebSocket.h"

#include <chrono>

namespace RpcInternal {

// What is traced: nothing below 1, more from 2 on, and each transfer of bytes from 3.
struct TraceLevels {
  std::int32_t network = 0;
  std::int32_t protocol = 0;
  std::int32_t retry = 0;
};

struct ConnectionShared;

struct TransportSettings {
  ACM acm{};
  // Milliseconds, in place of the endpoints' own time-outs; 0 leaves each its own, and -1 is none.
  std::int32_t overrideConnectTimeout = 0;
  std::int32_t overrideCloseTimeout = 0;
  // Where there is no time-out: a silent peer must not keep anybody waiting for ever.
  std::int32_t connectTimeout = 60'000;
  std::int32_t transferTimeout = 60'000;  // while no byte of a message that has begun gets through
  std::int32_t closeTimeout = 60'000;
  std::int32_t secondAttempt = 5'000;  // when a later call no longer waits for a connection that another one began
  int compressionLevel = 1;
  AddressRules addresses{};
  std::shared_ptr<const NetworkProxy> proxy{};  // none: servers are reached directly
  // Of the sockets' buffers, in bytes; 0 leaves them to the system.
  std::int32_t tcpRcvSize = 0, tcpSndSize = 0, udpRcvSize = 0, udpSndSize = 0;
  WebSocket::Names webSocket{};
  TraceLevels traceLevels{};
  std::function<void(std::string_view category, std::string_view text)> trace{};
  std::function<void(std::string_view text)> warning{};
  bool warnConnections = false;  // of those that break
  bool warnDatagrams = false;    // of those that can't be read
};

// Makes and shares the client's connections. It owns the network thread.
class ConnectionFactory {
 public:
  ConnectionFactory(StreamContext& context, TransportSettings settings);
  ~ConnectionFactory();  // as `destroy`

  using Answer = std::function<void(std::shared_ptr<Connection> connection, bool compress, std::exception_ptr failure)>;
  // A live connection to one of the endpoints, or a new one to the first that answers. `answer` runs on the network
  // thread, once. After `destroy` it runs at once. `isRandom`: which address of a host is tried first.
  void Connect(std::vector<Endpoint> endpoints, Answer answer, bool isRandom = false);

  // Runs something on the network thread, now or after a delay; what is still waiting at the end is dropped. The result
  // cancels it. `Post` answers false after the end.
  bool Post(std::function<void()> action);
  bool IsOwnThread() const;  // whether the caller is on it
  std::function<void()> After(std::chrono::milliseconds delay, std::function<void()> action);

  void updateObservers();  // of its connections, and of its thread
  // For those who serve others on the same thread.
  const std::shared_ptr<const ConnectionShared>& Shared() const;

  // Closes all connections, tells everybody who waits, and ends the thread. Servers are given half a second for it. Not
  // from a handler.
  void destroy();

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace RpcInternal
