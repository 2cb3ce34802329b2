#pragma once
#include "rpc/transport/Connection.h"

namespace RpcInternal {

struct ConnectionShared;
class Transport;

// Waits for clients. None of the client's own protocols does, so whoever wants one brings it.
class Acceptor {
 public:
  // Either a client, whose transport opens as others do, or why there will be no more.
  using Accepted = std::function<void(std::shared_ptr<Transport> client, std::exception_ptr failure)>;

  virtual ~Acceptor() = default;
  virtual void listen(Accepted accepted) = 0;  // `accepted` runs on the network thread
  virtual void close() = 0;
  virtual std::string ToString() const = 0;
};

// One endpoint on which others reach objects of this process. Its functions may be called from any thread but the
// network's.
class IncomingConnectionFactory {
 public:
  using Dispatcher = std::function<void(IncomingRequest)>;

  // Binds at once, and takes nothing before `activate`. Throws Rpc::FeatureNotSupportedException for an endpoint that
  // waits for connections and has no acceptor, and Rpc::SocketException where the address can't be had.
  IncomingConnectionFactory(std::shared_ptr<const ConnectionShared> shared, Endpoint endpoint, std::string adapterName,
                            const ACM& acm, Dispatcher dispatcher, std::shared_ptr<Acceptor> acceptor = {});
  ~IncomingConnectionFactory() { destroy(); }

  void activate();
  void destroy();  // its connections end in good order
  void updateConnectionObservers();
  const Endpoint& endpoint() const { return endpoint_; }  // with the port that it is bound to

 private:
  struct State;
  Endpoint endpoint_;
  const std::shared_ptr<State> state_;
};

}  // namespace RpcInternal
