#include "rpc/invocation/PropertyNames.h"

#include "rpc/encoding/StringUtil.h"

#include <algorithm>
#include <fmt/format.h>

namespace RpcInternal::PropertyNames {

namespace {

// Names without their scope, between blanks. "-" begins a deprecated one, and "=" its replacement. "Name+group" stands
// for all names of that group below `Name`; a dot in front of its first part is implied.
struct Group {
  std::string_view name, words;
};

constexpr Group groups[] = {
    {"connection", "Timeout Heartbeat Close ."},
    {"proxy",
     "EndpointSelection ConnectionCached PreferSecure LocatorCacheTimeout InvocationTimeout Locator Router "
     "CollocationOptimized Context.* ."},
    {"threads", "Size SizeMax SizeWarn StackSize Serialize ThreadIdleTime ThreadPriority"},
    {"adapter",
     "ACM+connection AdapterId Endpoints Locator+proxy PublishedEndpoints ReplicaGroupId Router+proxy ProxyOptions "
     "ThreadPool+threads MessageSizeMax"},
};

constexpr Group scopes[] = {
    {"Rpc",
     "-ACM.Client -ACM.Server ACM+connection ACM.Client+connection ACM.Server+connection Admin+adapter "
     "Admin.DelayCreation Admin.Enabled Admin.Facets Admin.InstanceName Admin.Logger.KeepLogs Admin.Logger.KeepTraces "
     "Admin.Logger.Properties Admin.ServerId BackgroundLocatorCacheUpdates -BatchAutoFlush BatchAutoFlushSize "
     "ChangeUser ClientAccessPolicyProtocol Compression.Level CollectObjects Config ConsoleListener "
     "Default.CollocationOptimized Default.EncodingVersion Default.EndpointSelection Default.Host "
     "Default.Locator+proxy Default.LocatorCacheTimeout Default.InvocationTimeout Default.Package "
     "Default.PreferSecure Default.Protocol Default.Router+proxy Default.SlicedFormat Default.SourceAddress "
     "Default.Timeout EventLog.Source FactoryAssemblies HTTPProxyHost HTTPProxyPort ImplicitContext InitPlugins IPv4 "
     "IPv6 LogFile LogStdErr.Convert MessageSizeMax Nohup NullHandleAbort Override.CloseTimeout Override.Compress "
     "Override.ConnectTimeout Override.Timeout Override.Secure Package.* Plugin.* PluginLoadOrder PreferIPv6Address "
     "PrintAdapterReady PrintProcessId PrintStackTraces ProgramName RetryIntervals ServerIdleTime SOCKSProxyHost "
     "SOCKSProxyPort StdErr StdOut SyslogFacility ThreadPool.Client+threads ThreadPool.Server+threads ThreadPriority "
     "Trace.Admin.Properties Trace.Admin.Logger Trace.Locator Trace.Network Trace.Protocol Trace.Retry Trace.Slicing "
     "Trace.ThreadPool UDP.RcvSize UDP.SndSize TCP.Backlog TCP.RcvSize TCP.SndSize UseApplicationClassLoader UseSyslog "
     "Warn.AMICallback Warn.Connections Warn.Datagrams Warn.Dispatch Warn.Endpoints Warn.UnknownProperties "
     "Warn.UnusedProperties CacheMessageBuffers ThreadInterruptSafe Voip"},
    {"RpcMX", "Metrics.*.GroupBy Metrics.*.Map Metrics.*.RetainDetached Metrics.*.Accept Metrics.*.Reject Metrics.*"},
    {"RpcSSL",
     "Alias CAs -CertAuthDir=CAs -CertAuthFile=CAs CertStore CertStoreLocation CertFile CertVerifier CheckCertName "
     "CheckCRL Ciphers DefaultDir DH.* DHParams EntropyDaemon FindCert -FindCert.*=FindCert -ImportCert.* InitOpenSSL "
     "-KeyFile -KeySet=CertStoreLocation Keychain KeychainPassword Keystore KeystorePassword KeystoreType Password "
     "PasswordCallback PasswordRetryMax -PersistKeySet Protocols ProtocolVersionMax ProtocolVersionMin Random "
     "Trace.Security TrustOnly TrustOnly.Client TrustOnly.Server TrustOnly.Server.* Truststore TruststorePassword "
     "TruststoreType UsePlatformCAs VerifyDepthMax VerifyPeer"},
    {"Gateway2",
     "AddConnectionContext Client+adapter Client.AlwaysBatch Client.Buffered Client.ForwardContext Client.SleepTime "
     "Client.Trace.Override Client.Trace.Reject Client.Trace.Request CryptPasswords Filter.Address.Reject "
     "Filter.Address.Accept Filter.ProxySizeMax Filter.Category.Accept Filter.Category.AcceptUser "
     "Filter.AdapterId.Accept Filter.Identity.Accept InstanceName PermissionsVerifier+proxy ReturnClientProxy "
     "SSLPermissionsVerifier+proxy RoutingTable.MaxSize Server+adapter Server.AlwaysBatch Server.Buffered "
     "Server.ForwardContext Server.SleepTime Server.Trace.Override Server.Trace.Request SessionManager+proxy "
     "SSLSessionManager+proxy SessionTimeout Trace.RoutingTable Trace.Session"},
    {"Gateway2CryptPermissionsVerifier", "*.PermissionsVerifier *.AdminPermissionsVerifier"},
    {"Peer", "StringModulus StringAddend TypeScope OperationPrefix WebSocketProtocol WebSocketAccept"},
};

std::string_view TakeUntil(std::string_view& text, char end) {
  const std::string_view part = text.substr(0, text.find(end));
  text.remove_prefix(std::min(part.size() + 1, text.size()));
  return part;
}

// `name` ends with the scope or group that the words stand below.
bool Walk(std::string_view words, std::string& name, const std::function<bool(const Name&)>& visit) {
  const std::size_t size = name.size();
  while (!words.empty()) {
    std::string_view word = TakeUntil(words, ' ');
    const bool isDeprecated = word.starts_with('-');
    if (isDeprecated) word.remove_prefix(1);
    std::string_view replacement = word;
    const std::string_view own = TakeUntil(replacement, '=');
    std::string_view group = own;
    const std::string_view last = TakeUntil(group, '+');
    name.resize(size);
    if (last != ".") name.append(".").append(last);  // a dot is the group's own name
    const bool goesOn = group.empty() ? visit({name, isDeprecated, replacement})
                                      : Walk(std::ranges::find(groups, group, &Group::name)->words, name, visit);
    if (!goesOn) return false;
  }
  return true;
}

bool IsSame(std::string_view a, std::string_view b) {
  const auto upper = [](char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; };
  return std::ranges::equal(a, b, {}, upper, upper);
}

bool Matches(std::string_view key, std::string_view name) {
  return RpcUtilInternal::StringUtil::match(key, name, false) && key.find_first_of(" \t\r\n\f\v") == key.npos;
}

}  // namespace

void ForEach(std::string_view scope, const std::function<bool(const Name&)>& visit) {
  const auto found = std::ranges::find(scopes, scope, &Group::name);
  if (found == std::end(scopes)) return;
  std::string name(scope);
  Walk(found->words, name, visit);
}

std::string_view ScopeOf(std::string_view key) {
  const std::size_t point = key.find('.');
  if (point == key.npos) return {};
  const auto scope = std::ranges::find_if(scopes, [&](const Group& s) { return IsSame(s.name, key.substr(0, point)); });
  return scope == std::end(scopes) ? std::string_view() : scope->name;
}

Verdict Check(std::string_view key) {
  Verdict verdict{std::string(key), ""};
  const std::string_view scope = ScopeOf(key);
  if (scope.empty()) return verdict;
  verdict.warning = fmt::format("unknown property: {}", key);
  ForEach(scope, [&](const Name& name) {
    if (Matches(key, name.text)) {
      verdict.warning = name.isDeprecated ? fmt::format("deprecated property: {}", key) : "";
      if (!name.replacement.empty()) verdict.key = fmt::format("{}.{}", scope, name.replacement);
      return false;
    }
    if (!IsSame(key, name.text)) return true;
    verdict.warning = fmt::format("unknown property: `{}'; did you mean `{}'", key, name.text);
    return false;
  });
  return verdict;
}

}  // namespace RpcInternal::PropertyNames
