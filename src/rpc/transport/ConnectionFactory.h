#pragma once
#include "rpc/transport/Connection.h"
#include "rpc/transport/WebSocket.h"

#include <chrono>

namespace RpcInternal {

struct TransportSettings {
  ACM acm{};
  // Milliseconds, for endpoints that have no time-out of their own.
  std::int32_t connectTimeout = 60'000;
  std::int32_t transferTimeout = 60'000;  // while no byte of a message that has begun gets through
  std::int32_t closeTimeout = 60'000;
  int compressionLevel = 1;
  WebSocket::Names webSocket{};
  // None: nothing is traced. The categories are "Network", "Protocol" and "Retry".
  std::function<void(std::string_view category, std::string_view text)> trace{};
  std::function<void(std::string_view text)> warning{};
};

// Makes and shares the client's connections. It owns the network thread.
class ConnectionFactory {
 public:
  ConnectionFactory(StreamContext& context, TransportSettings settings);
  ~ConnectionFactory();  // as `destroy`

  using Answer = std::function<void(std::shared_ptr<Connection> connection, bool compress, std::exception_ptr failure)>;
  // A live connection to one of the endpoints, or a new one to the first that answers. `answer` runs on the network
  // thread, once. After `destroy` it runs at once.
  void Connect(std::vector<Endpoint> endpoints, Answer answer);

  // Runs something on the network thread, now or after a delay; what is still waiting at the end is dropped. The result
  // cancels it. `Post` answers false after the end.
  bool Post(std::function<void()> action);
  std::function<void()> After(std::chrono::milliseconds delay, std::function<void()> action);

  // Closes all connections, tells everybody who waits, and ends the thread. Servers are given half a second for it. Not
  // from a handler.
  void destroy();

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace RpcInternal
