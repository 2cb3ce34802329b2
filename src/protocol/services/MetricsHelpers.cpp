#include "protocol/services/MetricsHelpers.h"

#include "rpc/invocation/TextForms.h"
#include "rpc/transport/Connection.h"

#include <fmt/format.h>

namespace RpcInternal {

namespace {

using Rpc::ConnectionInfo;
using Rpc::Instrumentation::ThreadState;

std::string Text(bool value) { return value ? "True" : "False"; }
std::string Text(int value) { return fmt::to_string(value); }
std::string Text(const std::string& value) { return value; }

template <class Source>
struct Attribute {
  std::string_view name;
  std::string (*get)(const Source& source);
};

template <class Source, std::size_t count>
std::optional<std::string> FindIn(const Attribute<Source> (&attributes)[count], std::string_view name,
                                  const Source& source) {
  const auto found = std::ranges::find(attributes, name, &Attribute<Source>::name);
  return found == std::end(attributes) ? std::nullopt : std::optional(found->get(source));
}

constexpr Attribute<ConnectionInfo> connectionAttributes[] = {
    {"incoming", [](const auto& info) { return Text(info.incoming); }},
    {"adapterName", [](const auto& info) { return Text(info.adapterName); }},
    {"connectionId", [](const auto& info) { return Text(info.connectionId); }},
};
constexpr Attribute<Rpc::IPConnectionInfo> ipConnectionAttributes[] = {
    {"localHost", [](const auto& info) { return Text(info.localAddress); }},
    {"localPort", [](const auto& info) { return Text(info.localPort); }},
    {"remoteHost", [](const auto& info) { return Text(info.remoteAddress); }},
    {"remotePort", [](const auto& info) { return Text(info.remotePort); }},
};
constexpr Attribute<Rpc::UDPConnectionInfo> udpConnectionAttributes[] = {
    {"mcastHost", [](const auto& info) { return Text(info.mcastAddress); }},
    {"mcastPort", [](const auto& info) { return Text(info.mcastPort); }},
};
constexpr Attribute<Endpoint> endpointAttributes[] = {
    {"endpoint", [](const auto& endpoint) { return endpoint.ToString(); }},
    {"endpointType", [](const auto& endpoint) { return Text(endpoint.type); }},
    {"endpointIsDatagram", [](const auto& endpoint) { return Text(endpoint.IsDatagram()); }},
    {"endpointIsSecure", [](const auto&) { return Text(false); }},
    {"endpointTimeout", [](const auto& endpoint) { return Text(endpoint.timeout); }},
    {"endpointCompress", [](const auto& endpoint) { return Text(endpoint.compress); }},
    {"endpointHost", [](const auto& endpoint) { return Text(endpoint.host); }},
    {"endpointPort", [](const auto& endpoint) { return Text(endpoint.port); }},
};

// What a connection and its endpoint are known by, for all who have one.
std::optional<std::string> FindOfConnection(std::string_view name, const ConnectionInfo* info,
                                            const Endpoint* endpoint) {
  std::optional<std::string> value;
  if (info) value = FindIn(connectionAttributes, name, *info);
  if (const auto* ip = dynamic_cast<const Rpc::IPConnectionInfo*>(info); ip && !value) {
    value = FindIn(ipConnectionAttributes, name, *ip);
  }
  if (const auto* udp = dynamic_cast<const Rpc::UDPConnectionInfo*>(info); udp && !value) {
    value = FindIn(udpConnectionAttributes, name, *udp);
  }
  if (endpoint && !value) value = FindIn(endpointAttributes, name, *endpoint);
  return value;
}

std::optional<std::string> FindInContext(std::string_view name, const Rpc::Context& context) {
  constexpr std::string_view kPrefix = "context.";
  if (!name.starts_with(kPrefix)) return {};
  const auto found = context.find(std::string(name.substr(kPrefix.size())));
  return found == context.end() ? std::nullopt : std::optional(found->second);
}

std::string Addresses(const ConnectionInfo* info, const Endpoint& endpoint) {
  const auto* const ip = dynamic_cast<const Rpc::IPConnectionInfo*>(info);
  if (!ip) return endpoint.ToString();
  const std::string addresses =
      fmt::format("{}:{} -> {}:{}", ip->localAddress, ip->localPort, ip->remoteAddress, ip->remotePort);
  return info->connectionId.empty() ? addresses : fmt::format("{} [{}]", addresses, info->connectionId);
}

std::string ParentOf(const ConnectionInfo* info) {
  return info && !info->adapterName.empty() ? info->adapterName : "Communicator";
}

std::string ModeOf(const Rpc::ObjectPrx& proxy) {
  constexpr std::string_view kModes[] = {"twoway", "oneway", "batch-oneway", "datagram", "batch-datagram"};
  return std::string(kModes[proxy.reference().mode]);
}

constexpr std::string_view kStates[] = {"validating", "holding", "active", "closing", "closed"};

constexpr Attribute<ConnectionHelper> connectionHelperAttributes[] = {
    {"parent", [](const auto& helper) { return ParentOf(helper.connection.get()); }},
    {"id", [](const auto& helper) { return Addresses(helper.connection.get(), helper.endpoint); }},
    {"state", [](const auto& helper) { return std::string(kStates[static_cast<int>(helper.state)]); }},
};
constexpr Attribute<DispatchHelper> dispatchAttributes[] = {
    {"parent", [](const auto&) { return std::string("Communicator"); }},
    {"id",
     [](const auto& helper) {
       return fmt::format("{} [{}]", Rpc::Util::identityToString(helper.current.id), helper.current.operation);
     }},
    {"operation", [](const auto& helper) { return helper.current.operation; }},
    {"identity", [](const auto& helper) { return Rpc::Util::identityToString(helper.current.id); }},
    {"facet", [](const auto& helper) { return helper.current.facet; }},
    {"current", [](const auto& helper) { return Text(helper.current.requestId); }},
    {"mode", [](const auto& helper) { return std::string(helper.current.requestId == 0 ? "oneway" : "twoway"); }},
};
constexpr Attribute<InvocationHelper> invocationAttributes[] = {
    {"parent", [](const auto&) { return std::string("Communicator"); }},
    {"id",
     [](const auto& helper) {
       return fmt::format("{} [{}]", Rpc::Util::identityToString(helper.proxy.rpc_getIdentity()), helper.operation);
     }},
    {"operation", [](const auto& helper) { return std::string(helper.operation); }},
    {"identity", [](const auto& helper) { return Rpc::Util::identityToString(helper.proxy.rpc_getIdentity()); }},
    {"facet", [](const auto& helper) { return helper.proxy.reference().facet; }},
    {"encoding",
     [](const auto& helper) {
       const Rpc::EncodingVersion encoding = helper.proxy.rpc_getEncodingVersion();
       return fmt::format("{}.{}", encoding.major, encoding.minor);
     }},
    {"mode", [](const auto& helper) { return ModeOf(helper.proxy); }},
    {"proxy", [](const auto& helper) { return helper.proxy.ToString(); }},
};
constexpr Attribute<ChildInvocationHelper> childAttributes[] = {
    {"parent", [](const auto&) { return std::string("Communicator"); }},
    {"id",
     [](const auto& helper) {
       return helper.endpoint ? Addresses(helper.connection.get(), *helper.endpoint) : helper.adapterName;
     }},
    {"requestId", [](const auto& helper) { return Text(helper.requestId); }},
};
constexpr Attribute<ThreadHelper> threadAttributes[] = {
    {"parent", [](const auto& helper) { return helper.parent; }},
    {"id", [](const auto& helper) { return helper.id; }},
};
constexpr Attribute<EndpointHelper> endpointHelperAttributes[] = {
    {"parent", [](const auto&) { return std::string("Communicator"); }},
    {"id", [](const auto& helper) { return helper.id.empty() ? helper.endpoint.ToString() : helper.id; }},
};

std::optional<std::string> Or(std::optional<std::string> value, std::optional<std::string> otherwise) {
  return value ? value : otherwise;
}

}  // namespace

std::optional<std::string> ConnectionHelper::Find(std::string_view attribute) const {
  return Or(FindIn(connectionHelperAttributes, attribute, *this),
            FindOfConnection(attribute, connection.get(), &endpoint));
}

std::optional<std::string> DispatchHelper::Find(std::string_view attribute) const {
  if (auto own = FindIn(dispatchAttributes, attribute, *this)) return own;
  if (auto value = FindInContext(attribute, current.ctx)) return value;
  return current.con ? FindOfConnection(attribute, current.con->getInfo().get(), &current.con->endpoint())
                     : std::nullopt;
}

std::optional<std::string> InvocationHelper::Find(std::string_view attribute) const {
  return Or(FindIn(invocationAttributes, attribute, *this), FindInContext(attribute, context));
}

std::optional<std::string> ChildInvocationHelper::Find(std::string_view attribute) const {
  return Or(FindIn(childAttributes, attribute, *this), FindOfConnection(attribute, connection.get(), endpoint));
}

std::optional<std::string> ThreadHelper::Find(std::string_view attribute) const {
  return FindIn(threadAttributes, attribute, *this);
}

void ThreadHelper::Count(RpcMX::Metrics& metrics, ThreadState state, int change) {
  auto& threads = static_cast<RpcMX::ThreadMetrics&>(metrics);
  if (state == ThreadState::InUseForIO) threads.inUseForIO += change;
  if (state == ThreadState::InUseForUser) threads.inUseForUser += change;
  if (state == ThreadState::InUseForOther) threads.inUseForOther += change;
}

std::optional<std::string> EndpointHelper::Find(std::string_view attribute) const {
  return Or(FindIn(endpointHelperAttributes, attribute, *this), FindOfConnection(attribute, nullptr, &endpoint));
}

}  // namespace RpcInternal
