#include "rpc/invocation/Settings.h"

#include "base/Numbers.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Protocol.h"
#include "rpc/invocation/Logger.h"
#include "rpc/invocation/Properties.h"
#include "rpc/invocation/TextForms.h"
#include "rpc/transport/Endpoint.h"
#include "rpc/transport/WebSocket.h"

#include <algorithm>
#include <fmt/format.h>

namespace RpcInternal {

namespace {

constexpr std::string_view kDefaulting = "invalid value for {0} `{1}': defaulting to {2}";

// Its numbers are at least `lowest`, but never 0 where those are times.
struct NumberSetting {
  std::string_view name;
  std::int32_t Settings::* member;
  std::int32_t fallback;
  std::int32_t lowest = std::numeric_limits<std::int32_t>::min();
  bool isTime = false;
};

struct TextSetting {
  std::string_view name;
  std::string Settings::* member;
  std::string_view fallback;
};

constexpr NumberSetting numberSettings[] = {
    {"Rpc.Default.Timeout", &Settings::defaultTimeout, 60'000, -1, true},
    {"Rpc.Default.InvocationTimeout", &Settings::defaultInvocationTimeout, -1, -2, true},
    {"Rpc.Default.LocatorCacheTimeout", &Settings::defaultLocatorCacheTimeout, -1, -1},
    {"Rpc.Default.CollocationOptimized", &Settings::defaultCollocationOptimization, 1},
    {"Rpc.Default.SlicedFormat", &Settings::defaultSlicedFormat, 0},
    {"Rpc.Override.Timeout", &Settings::overrideTimeout, Settings::kOwn, -1, true},
    {"Rpc.Override.ConnectTimeout", &Settings::overrideConnectTimeout, Settings::kOwn, -1, true},
    {"Rpc.Override.CloseTimeout", &Settings::overrideCloseTimeout, Settings::kOwn, -1, true},
    {"Rpc.Override.Compress", &Settings::overrideCompress, Settings::kOwn},
    {"Rpc.Override.Secure", &Settings::overrideSecure, Settings::kOwn},
    {"Rpc.Compression.Level", &Settings::compressionLevel, 1},
    {"Rpc.MessageSizeMax", &Settings::messageSizeMax, 1024},
    {"Rpc.BatchAutoFlushSize", &Settings::batchAutoFlushSize, 1024},
    {"Rpc.TCP.RcvSize", &Settings::tcpRcvSize, 0},
    {"Rpc.TCP.SndSize", &Settings::tcpSndSize, 0},
    {"Rpc.UDP.RcvSize", &Settings::udpRcvSize, 0},
    {"Rpc.UDP.SndSize", &Settings::udpSndSize, 0},
    {"Rpc.Trace.Network", &Settings::traceNetwork, 0},
    {"Rpc.Trace.Protocol", &Settings::traceProtocol, 0},
    {"Rpc.Trace.Retry", &Settings::traceRetry, 0},
    {"Rpc.Trace.Slicing", &Settings::traceSlicing, 0},
    {"Rpc.Trace.Locator", &Settings::traceLocation, 0},
    {"Rpc.Warn.AMICallback", &Settings::warnCallbacks, 1},
    {"Rpc.Warn.Endpoints", &Settings::warnEndpoints, 1},
    {"Rpc.Warn.Connections", &Settings::warnConnections, 0},
    {"Rpc.Warn.Datagrams", &Settings::warnDatagrams, 0},
    {"StringXor", &Settings::overrideXorString, 1},
    {"Peer.StringModulus", &Settings::stringModulus, 251},
    {"Peer.StringAddend", &Settings::stringAddend, 17},
};

constexpr TextSetting textSettings[] = {
    {"Rpc.Default.Protocol", &Settings::defaultProtocol, "tcp"},
    {"Rpc.Default.Host", &Settings::defaultHost, ""},
    {"Rpc.Default.SourceAddress", &Settings::defaultSourceAddress, ""},
    {"Peer.TypeScope", &Settings::typeScope, "Rpc"},
    {"Peer.OperationPrefix", &Settings::operationPrefix, "rpc_"},
    {"Peer.WebSocketProtocol", &Settings::webSocketProtocol, WebSocket::defaultProtocol},
    {"Peer.WebSocketAccept", &Settings::webSocketAccept, WebSocket::defaultAccept},
};

std::int32_t ReadNumber(const NumberSetting& setting, const Rpc::Properties& properties, Rpc::Logger& logger) {
  const std::string text = properties.getProperty(setting.name);
  if (text.empty()) return setting.fallback;
  // An override that can't be one still overrides: with no time-out.
  const std::int32_t fallback = setting.fallback == Settings::kOwn ? -1 : setting.fallback;
  const std::int32_t number = properties.getPropertyAsIntWithDefault(setting.name, fallback);
  if (number >= setting.lowest && !(setting.isTime && number == 0)) return number;
  logger.warning(fmt::format(kDefaulting, setting.name, text, fallback));
  return fallback;
}

// One retry at once where nothing is said, and none for a list that begins with -1.
std::vector<std::int32_t> ReadRetryIntervals(const Rpc::Properties& properties) {
  const std::vector<std::string> words = properties.getPropertyAsList("Rpc.RetryIntervals");
  if (words.empty()) return {0};
  std::vector<std::int32_t> intervals;
  for (const std::string& word : words) intervals.push_back(Numbers::Read<std::int32_t>(word).value_or(0));
  if (intervals.front() == -1) return {};
  for (std::int32_t& interval : intervals) interval = std::max(interval, 0);
  return intervals;
}

template <class Choice>
Choice ReadChoice(const std::string& name, Choice fallback, int highest, const Rpc::Properties& properties,
                  Rpc::Logger& logger) {
  const std::int32_t number = properties.getPropertyAsIntWithDefault(name, fallback);
  if (number >= 0 && number <= highest) return static_cast<Choice>(number);
  logger.warning(fmt::format("invalid value for property `{}', default value will be used instead", name));
  return fallback;
}

// Kilobytes as bytes; as many as there can be where that is no limit.
std::int32_t ToBytes(std::int32_t kilobytes) {
  constexpr std::int32_t largest = std::numeric_limits<std::int32_t>::max();
  return kilobytes >= 1 && kilobytes <= largest / 1024 ? kilobytes * 1024 : largest;
}

AddressRules ReadAddressRules(const Rpc::Properties& properties) {
  const auto isOn = [&](std::string_view name, bool fallback) {
    return properties.getPropertyAsIntWithDefault(name, fallback) > 0;
  };
  const bool canIPv6 = IsIPv6Supported();
  const bool usesIPv4 = isOn("Rpc.IPv4", true), usesIPv6 = isOn("Rpc.IPv6", canIPv6);
  if (!usesIPv4 && !usesIPv6) {
    throw Rpc::InitializationException("Both IPV4 and IPv6 support cannot be disabled.");
  }
  return {.support = !usesIPv6   ? AddressRules::IPv4
                     : !usesIPv4 ? AddressRules::IPv6
                                 : AddressRules::Both,
          .mapsIPv4 = isOn("Device.isMobileNet", true) && canIPv6,
          .prefersIPv6 = isOn("Rpc.PreferIPv6Address", false)};
}

std::shared_ptr<const NetworkProxy> ReadNetworkProxy(const Rpc::Properties& properties, const AddressRules& rules) {
  constexpr std::int32_t kPort = 1080;
  const auto port = [&](std::string_view name) {
    return static_cast<std::uint16_t>(properties.getPropertyAsIntWithDefault(name, kPort));
  };
  if (std::string host = properties.getProperty("Rpc.SOCKSProxyHost"); !host.empty()) {
    if (rules.support == AddressRules::IPv6) {
      throw Rpc::InitializationException("IPv6 only is not supported with SOCKS4 proxies");
    }
    return MakeSOCKSNetworkProxy(std::move(host), port("Rpc.SOCKSProxyPort"));
  }
  std::string host = properties.getProperty("Rpc.HTTPProxyHost");
  return host.empty() ? nullptr : MakeHTTPNetworkProxy(std::move(host), port("Rpc.HTTPProxyPort"));
}

}  // namespace

ACM ReadACM(const std::string& prefix, ACM acm, const Rpc::Properties& properties, Rpc::Logger& logger) {
  std::string timeout = prefix + ".Timeout";
  const bool hasOldName = prefix == "Rpc.ACM.Client" || prefix == "Rpc.ACM.Server";
  if (hasOldName && properties.getProperty(timeout).empty()) timeout = prefix;
  acm.timeout = properties.getPropertyAsIntWithDefault(timeout, static_cast<std::int32_t>(acm.timeout));
  acm.heartbeat = ReadChoice(prefix + ".Heartbeat", acm.heartbeat, ACM::HeartbeatAlways, properties, logger);
  acm.close = ReadChoice(prefix + ".Close", acm.close, ACM::CloseOnIdleForceful, properties, logger);
  return acm;
}

Rpc::EndpointSelectionType ReadSelection(const std::string& text) {
  if (text.empty() || text == "Random") return Rpc::EndpointSelectionType::Random;
  if (text == "Ordered") return Rpc::EndpointSelectionType::Ordered;
  throw Rpc::EndpointSelectionTypeParseException(
      fmt::format("illegal value `{}'; expected `Random' or `Ordered'", text));
}

void Settings::Override(Endpoint& endpoint) const {
  if (overrideTimeout != kOwn) endpoint.timeout = overrideTimeout;
  if (overrideCompress != kOwn) endpoint.compress = overrideCompress > 0;
}

Settings::Settings(const Rpc::Properties& properties, Rpc::Logger& logger) {
  for (const NumberSetting& setting : numberSettings) this->*setting.member = ReadNumber(setting, properties, logger);
  for (const TextSetting& setting : textSettings) {
    const std::string text = properties.getProperty(setting.name);
    this->*setting.member = text.empty() ? setting.fallback : text;
  }
  compressionLevel = std::clamp(compressionLevel, 1, 9);
  messageSizeMax = ToBytes(messageSizeMax);
  const bool hadOldName =
      properties.getProperty("Rpc.BatchAutoFlushSize").empty() && !properties.getProperty("Rpc.BatchAutoFlush").empty();
  if (hadOldName) batchAutoFlushSize = properties.getPropertyAsInt("Rpc.BatchAutoFlush") > 0 ? messageSizeMax : 0;
  if (!hadOldName && batchAutoFlushSize > 0) batchAutoFlushSize = ToBytes(batchAutoFlushSize);

  if (!defaultSourceAddress.empty() && !IsNumericAddress(defaultSourceAddress)) {
    throw Rpc::InitializationException(
        fmt::format("invalid IP address set for Rpc.Default.SourceAddress: `{}'", defaultSourceAddress));
  }
  const ACM all = ReadACM("Rpc.ACM", {}, properties, logger);
  clientACM = ReadACM("Rpc.ACM.Client", all, properties, logger);
  ACM ofServer = all;
  if (properties.getProperty("Rpc.ACM.Close").empty()) ofServer.close = ACM::CloseOnInvocation;
  serverACM = ReadACM("Rpc.ACM.Server", ofServer, properties, logger);
  addresses = ReadAddressRules(properties);
  networkProxy = ReadNetworkProxy(properties, addresses);

  const std::string encoding = properties.getProperty("Rpc.Default.EncodingVersion");
  defaultEncoding = encoding.empty() ? Rpc::Util::currentEncoding : Rpc::Util::stringToEncodingVersion(encoding);
  Protocol::checkSupportedEncoding(defaultEncoding);
  defaultEndpointSelection = ReadSelection(properties.getProperty("Rpc.Default.EndpointSelection"));
  retryIntervals = ReadRetryIntervals(properties);
}

}  // namespace RpcInternal
