#include "rpc/invocation/Settings.h"

#include "base/Numbers.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Protocol.h"
#include "rpc/encoding/StringUtil.h"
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

// Those that are read by code of their own.
constexpr std::string_view kEncoding = "Rpc.Default.EncodingVersion", kSelection = "Rpc.Default.EndpointSelection",
                           kRetryIntervals = "Rpc.RetryIntervals", kProgramName = "Rpc.ProgramName";
constexpr std::string_view otherNames[] = {kEncoding, kSelection, kRetryIntervals, kProgramName};

std::vector<std::string_view> AllNames() {
  std::vector<std::string_view> names(std::begin(otherNames), std::end(otherNames));
  for (const NumberSetting& setting : numberSettings) names.push_back(setting.name);
  for (const TextSetting& setting : textSettings) names.push_back(setting.name);
  return names;
}

// Names of others, such as "Device.isMobileNet", are none of our business.
void WarnOfUnknown(const Rpc::Properties& properties, Rpc::Logger& logger) {
  const std::vector<std::string_view> names = AllNames();
  const auto isSame = [](char a, char b) { return (a | 0x20) == (b | 0x20); };
  for (const auto& [key, value] : properties.All()) {
    const std::string_view scope = std::string_view(key).substr(0, key.find('.') + 1);
    const bool isOurs = std::ranges::equal(scope, std::string_view("Rpc."), isSame) || scope == "Peer.";
    if (!isOurs || std::ranges::find(names, key) != names.end()) continue;
    const auto meant = std::ranges::find_if(names, [&](auto name) { return std::ranges::equal(name, key, isSame); });
    logger.warning(meant == names.end() ? fmt::format("unknown property: {}", key)
                                        : fmt::format("unknown property: `{}'; did you mean `{}'", key, *meant));
  }
}

std::int32_t ReadNumber(const NumberSetting& setting, const Rpc::Properties& properties, Rpc::Logger& logger) {
  const std::string text = properties.getProperty(setting.name);
  if (text.empty()) return setting.fallback;
  const auto number = Numbers::Read<std::int32_t>(text);
  // An override that can't be one still overrides: with no time-out.
  const std::int32_t fallback = setting.fallback == Settings::kOwn ? -1 : setting.fallback;
  if (!number) {
    logger.warning(
        fmt::format("numeric property {} set to non-numeric value, defaulting to {}", setting.name, fallback));
    return fallback;
  }
  if (*number >= setting.lowest && *number <= setting.highest && !(setting.isTime && *number == 0)) return *number;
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
std::vector<std::int32_t> ReadRetryIntervals(const std::string& text, Rpc::Logger& logger) {
  const auto words = RpcUtilInternal::StringUtil::splitString(text, ", \t\r\n");
  if (!words) {
    logger.warning(fmt::format("mismatched quotes in property {}'s value, returning default value", kRetryIntervals));
  }
  if (!words || words->empty()) return {0};
  std::vector<std::int32_t> intervals;
  for (const std::string& word : *words) intervals.push_back(Numbers::Read<std::int32_t>(word).value_or(0));
  if (intervals.front() == -1) return {};
  for (std::int32_t& interval : intervals) interval = std::max(interval, 0);
  return intervals;
}

}  // namespace

Settings::Settings(const Rpc::Properties& properties, Rpc::Logger& logger) {
  WarnOfUnknown(properties, logger);
  for (const NumberSetting& setting : numberSettings) this->*setting.member = ReadNumber(setting, properties, logger);
  for (const TextSetting& setting : textSettings) {
    const std::string text = properties.getProperty(setting.name);
    this->*setting.member = text.empty() ? setting.fallback : text;
  }
  compressionLevel = std::clamp(compressionLevel, 1, 9);
  constexpr std::int32_t largest = std::numeric_limits<std::int32_t>::max();
  const bool hasLimit = messageSizeMax >= 1 && messageSizeMax <= largest / 1024;
  messageSizeMax = hasLimit ? messageSizeMax * 1024 : largest;

  const std::string encoding = properties.getProperty(kEncoding);
  defaultEncoding = encoding.empty() ? Rpc::Util::currentEncoding : Rpc::Util::stringToEncodingVersion(encoding);
  Protocol::checkSupportedEncoding(defaultEncoding);
  defaultEndpointSelection = ReadSelection(properties.getProperty(kSelection));
  retryIntervals = ReadRetryIntervals(properties.getProperty(kRetryIntervals), logger);
}

}  // namespace RpcInternal
