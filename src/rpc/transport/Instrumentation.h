#pragma once
#include "rpc/encoding/Current.h"

#include <cstdint>
#include <string_view>

namespace RpcInternal {
struct Endpoint;
}

// Who watches what a communicator does implements these. Every `get` may answer none: then nobody watches that. The run
// time keeps an observer as long as what it watches goes on.
namespace Rpc {

class ObjectPrx;
struct ConnectionInfo;

namespace Instrumentation {

enum class ThreadState { Idle, InUseForIO, InUseForUser, InUseForOther };
enum class ConnectionState { Validating, Holding, Active, Closing, Closed };

class Observer {
 public:
  virtual ~Observer() = default;
  virtual void attach() = 0;  // it has begun
  virtual void detach() = 0;  // and ended
  virtual void failed(std::string_view exceptionName) = 0;
};

class ThreadObserver : public virtual Observer {
 public:
  virtual void stateChanged(ThreadState oldState, ThreadState newState) = 0;
};

class ConnectionObserver : public virtual Observer {
 public:
  virtual void sentBytes(std::int64_t count) = 0;
  virtual void receivedBytes(std::int64_t count) = 0;
};

class DispatchObserver : public virtual Observer {
 public:
  virtual void userException() = 0;
  virtual void reply(std::int32_t size) = 0;
};

// One request of a call, over a connection or within the process.
class ChildInvocationObserver : public virtual Observer {
 public:
  virtual void reply(std::int32_t size) = 0;
};

class InvocationObserver : public virtual Observer {
 public:
  virtual void retried() = 0;
  virtual void userException() = 0;
  virtual std::shared_ptr<ChildInvocationObserver> getRemoteObserver(std::shared_ptr<const ConnectionInfo> connection,
                                                                     const RpcInternal::Endpoint& endpoint,
                                                                     std::int32_t requestId, std::int32_t size) = 0;
  virtual std::shared_ptr<ChildInvocationObserver> getCollocatedObserver(const std::string& adapterName,
                                                                         std::int32_t requestId, std::int32_t size) = 0;
};

// Told by a communicator observer that some of its answers have changed.
class ObserverUpdater {
 public:
  virtual ~ObserverUpdater() = default;
  virtual void updateConnectionObservers() = 0;
  virtual void updateThreadObservers() = 0;
};

// `previous` is the observer that the same connection or thread had before.
class CommunicatorObserver {
 public:
  virtual ~CommunicatorObserver() = default;
  virtual std::shared_ptr<Observer> getConnectionEstablishmentObserver(const RpcInternal::Endpoint& endpoint,
                                                                       const std::string& connector) = 0;
  virtual std::shared_ptr<Observer> getEndpointLookupObserver(const RpcInternal::Endpoint& endpoint) = 0;
  virtual std::shared_ptr<ConnectionObserver> getConnectionObserver(
      std::shared_ptr<const ConnectionInfo> connection, const RpcInternal::Endpoint& endpoint, ConnectionState state,
      const std::shared_ptr<ConnectionObserver>& previous) = 0;
  virtual std::shared_ptr<ThreadObserver> getThreadObserver(const std::string& parent, const std::string& id,
                                                            ThreadState state,
                                                            const std::shared_ptr<ThreadObserver>& previous) = 0;
  virtual std::shared_ptr<InvocationObserver> getInvocationObserver(const ObjectPrx& proxy, std::string_view operation,
                                                                    const Context& context) = 0;
  virtual std::shared_ptr<DispatchObserver> getDispatchObserver(const Current& current, std::int32_t size) = 0;
  virtual void setObserverUpdater(std::shared_ptr<ObserverUpdater> updater) = 0;
};

}  // namespace Instrumentation
}  // namespace Rpc
