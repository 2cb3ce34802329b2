#pragma once
#include "protocol/services/MetricsMap.h"
#include "rpc/encoding/Current.h"
#include "rpc/invocation/ObjectPrx.h"
#include "rpc/transport/ConnectionInfo.h"
#include "rpc/transport/Instrumentation.h"

// What each kind of activity is known by. Their tables of attributes are in the .cpp.
namespace RpcInternal {

class ConnectionHelper : public RpcMX::MetricsHelper {
 public:
  ConnectionHelper(std::shared_ptr<const Rpc::ConnectionInfo> connection, const Endpoint& endpoint,
                   Rpc::Instrumentation::ConnectionState state)
      : connection(std::move(connection)), endpoint(endpoint), state(state) {}
  std::optional<std::string> Find(std::string_view attribute) const override;

  const std::shared_ptr<const Rpc::ConnectionInfo> connection;  // none before it is open
  const Endpoint& endpoint;
  const Rpc::Instrumentation::ConnectionState state;
};

class DispatchHelper : public RpcMX::MetricsHelper {
 public:
  DispatchHelper(const Rpc::Current& current, std::int32_t size) : current(current), size(size) {}
  std::optional<std::string> Find(std::string_view attribute) const override;
  void initMetrics(RpcMX::Metrics& metrics) const override {
    static_cast<RpcMX::DispatchMetrics&>(metrics).size += size;
  }

  const Rpc::Current& current;
  const std::int32_t size;
};

class InvocationHelper : public RpcMX::MetricsHelper {
 public:
  InvocationHelper(const Rpc::ObjectPrx& proxy, std::string_view operation, const Rpc::Context& context)
      : proxy(proxy), operation(operation), context(context) {}
  std::optional<std::string> Find(std::string_view attribute) const override;

  const Rpc::ObjectPrx& proxy;
  const std::string_view operation;
  const Rpc::Context& context;
};

// A request of a call, over a connection or, with the name of an adapter, within the process.
class ChildInvocationHelper : public RpcMX::MetricsHelper {
 public:
  ChildInvocationHelper(std::shared_ptr<const Rpc::ConnectionInfo> connection, const Endpoint* endpoint,
                        std::string adapterName, std::int32_t requestId, std::int32_t size)
      : connection(std::move(connection)),
        endpoint(endpoint),
        adapterName(std::move(adapterName)),
        requestId(requestId),
        size(size) {}
  std::optional<std::string> Find(std::string_view attribute) const override;
  void initMetrics(RpcMX::Metrics& metrics) const override {
    static_cast<RpcMX::ChildInvocationMetrics&>(metrics).size += size;
  }

  const std::shared_ptr<const Rpc::ConnectionInfo> connection;
  const Endpoint* const endpoint;
  const std::string adapterName;
  const std::int32_t requestId, size;
};

class ThreadHelper : public RpcMX::MetricsHelper {
 public:
  ThreadHelper(std::string parent, std::string id, Rpc::Instrumentation::ThreadState state)
      : parent(std::move(parent)), id(std::move(id)), state(state) {}
  std::optional<std::string> Find(std::string_view attribute) const override;
  void initMetrics(RpcMX::Metrics& metrics) const override { Count(metrics, state, 1); }
  // Adds to the number of threads in that state.
  static void Count(RpcMX::Metrics& metrics, Rpc::Instrumentation::ThreadState state, int change);

  const std::string parent, id;
  const Rpc::Instrumentation::ThreadState state;
};

// A name that is looked up, or an address that is connected to.
class EndpointHelper : public RpcMX::MetricsHelper {
 public:
  EndpointHelper(const Endpoint& endpoint, std::string id) : endpoint(endpoint), id(std::move(id)) {}
  std::optional<std::string> Find(std::string_view attribute) const override;

  const Endpoint& endpoint;
  const std::string id;
};

}  // namespace RpcInternal
