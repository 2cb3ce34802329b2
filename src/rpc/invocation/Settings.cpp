#include "rpc/invocation/Settings.h"

#include "base/Numbers.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Protocol.h"
#include "rpc/invocation/Logger.h"
#include "rpc/invocation/Properties.h"
#include "rpc/invocation/TextForms.h"
#include "rpc/transport/WebSocket.h"

#include <algorithm>
#include <fmt/format.h>

namespace RpcInternal {

namespace {

constexpr std::string_view kDefaulting = "invalid value for {0} `{1}': defaulting to {2}";
constexpr std::string_view kNotUsed = "invalid value for property `{0}', default value will be used instead";

// Its numbers are from `lowest` to `highest`, but never 0 where those are times.
struct NumberSetting {
  std::string_view name;
  std::int32_t Settings::* member;
  std::int32_t fallback;
  std::int32_t lowest = std::numeric_limits<std::int32_t>::min();
  std::int32_t highest = std::numeric_limits<std::int32_t>::max();
  bool isTime = false;
  std::string_view warning = kDefaulting;
};

struct TextSetting {
  std::string_view name;
  std::string Settings::* member;
  std::string_view fallback;
};

constexpr std::int32_t kAny = std::numeric_limits<std::int32_t>::max();

constexpr NumberSetting numberSettings[] = {
    {"Rpc.Default.Timeout", &Settings::defaultTimeout, 60'000, -1, kAny, true},
    {"Rpc.Default.InvocationTimeout", &Settings::defaultInvocationTimeout, -1, -2, kAny, true},
    {"Rpc.Default.SlicedFormat", &Settings::defaultSlicedFormat, 0},
    {"Rpc.Override.Timeout", &Settings::overrideTimeout, Settings::kOwn, -1, kAny, true},
    {"Rpc.Override.Compress", &Settings::overrideCompress, Settings::kOwn},
    {"Rpc.ACM.Timeout", &Settings::acmTimeout, 60, 0},
    {"Rpc.ACM.Heartbeat", &Settings::acmHeartbeat, 1, 0, 3, false, kNotUsed},
    {"Rpc.ACM.Close", &Settings::acmClose, 3, 0, 4, false, kNotUsed},
    {"Rpc.Compression.Level", &Settings::compressionLevel, 1},
    {"Rpc.MessageSizeMax", &Settings::messageSizeMax, 1024},
    {"Rpc.Trace.Network", &Settings::traceNetwork, 0},
    {"Rpc.Trace.Protocol", &Settings::traceProtocol, 0},
    {"Rpc.Trace.Retry", &Settings::traceRetry, 0},
    {"Rpc.Trace.Slicing", &Settings::traceSlicing, 0},
    {"Rpc.Warn.AMICallback", &Settings::warnCallbacks, 1},
    {"Rpc.Warn.Endpoints", &Settings::warnEndpoints, 1},
    {"StringXor", &Settings::overrideXorString, 1},
    {"Peer.StringModulus", &Settings::stringModulus, 251},
    {"Peer.StringAddend", &Settings::stringAddend, 17},
};

constexpr TextSetting textSettings[] = {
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
  if (number >= setting.lowest && number <= setting.highest && !(setting.isTime && number == 0)) return number;
  logger.warning(fmt::format(fmt::runtime(setting.warning), setting.name, text, fallback));
  return fallback;
}

Rpc::EndpointSelectionType ReadSelection(const std::string& text) {
  if (text.empty() || text == "Random") return Rpc::EndpointSelectionType::Random;
  if (text == "Ordered") return Rpc::EndpointSelectionType::Ordered;
  throw Rpc::EndpointSelectionTypeParseException(
      fmt::format("illegal value `{}'; expected `Random' or `Ordered'", text));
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

}  // namespace

Settings::Settings(const Rpc::Properties& properties, Rpc::Logger& logger) {
  for (const NumberSetting& setting : numberSettings) this->*setting.member = ReadNumber(setting, properties, logger);
  for (const TextSetting& setting : textSettings) {
    const std::string text = properties.getProperty(setting.name);
    this->*setting.member = text.empty() ? setting.fallback : text;
  }
  compressionLevel = std::clamp(compressionLevel, 1, 9);
  constexpr std::int32_t largest = std::numeric_limits<std::int32_t>::max();
  const bool hasLimit = messageSizeMax >= 1 && messageSizeMax <= largest / 1024;
  messageSizeMax = hasLimit ? messageSizeMax * 1024 : largest;

  const std::string encoding = properties.getProperty("Rpc.Default.EncodingVersion");
  defaultEncoding = encoding.empty() ? Rpc::Util::currentEncoding : Rpc::Util::stringToEncodingVersion(encoding);
  Protocol::checkSupportedEncoding(defaultEncoding);
  defaultEndpointSelection = ReadSelection(properties.getProperty("Rpc.Default.EndpointSelection"));
  retryIntervals = ReadRetryIntervals(properties);
}

}  // namespace RpcInternal
