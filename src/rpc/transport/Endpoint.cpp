#include "rpc/transport/Endpoint.h"

#include "base/Encoding.h"
#include "base/Numbers.h"
#include "rpc/encoding/BasicStream.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/StringUtil.h"
#include "rpc/transport/Resolver.h"

#include <fmt/format.h>

namespace RpcInternal {

namespace {

constexpr std::int32_t kLargestPort = 65'535;
constexpr std::string_view kBlanks = " \t\r\n";

// What texts and messages of others may call a host or a resource. So none can bring options of its own into the text
// of an endpoint, or lines of its own into a WebSocket's handshake.
bool IsPlain(std::string_view name) {
  return std::ranges::none_of(
      name, [](char c) { return static_cast<unsigned char>(c) <= ' ' || c == '"' || c == '\'' || c == '\\'; });
}

// One endpoint's options, while they are read.
struct Options {
  Endpoint& endpoint;
  std::string quoted;  // the endpoint, for messages
  bool hasType = false;

  template <class... Values>
  [[noreturn]] void Fail(fmt::format_string<Values...> text, Values&&... values) const {
    throw Rpc::EndpointParseException(fmt::format(text, std::forward<Values>(values)...) + quoted);
  }
  std::string_view Needed(std::optional<std::string_view> argument, std::string_view option) const {
    if (!argument) Fail("no argument provided for {} option in endpoint ", option);
    return *argument;
  }
  std::int32_t Number(std::string_view argument, std::string_view what) const {
    const auto number = Numbers::Read<std::int32_t>(argument);
    if (!number) Fail("invalid {} value `{}' in endpoint ", what, argument);
    return *number;
  }
  std::int32_t Number16(std::string_view argument, std::string_view what) const {
    const std::int32_t number = Number(argument, what);
    if (number < 0 || number > kLargestPort) Fail("{} value `{}' out of range in endpoint ", what, argument);
    return number;
  }

  // Both are false for an option that isn't theirs.
  bool ReadIp(std::string_view option, std::optional<std::string_view> argument);
  bool ReadOpaque(std::string_view option, std::optional<std::string_view> argument);
};

bool Options::ReadIp(std::string_view option, std::optional<std::string_view> argument) {
  if (option == "-h") {
    endpoint.host = Needed(argument, option);
    if (!IsPlain(endpoint.host)) Fail("invalid host in endpoint ");
  } else if (option == "-p") {
    endpoint.port = Number16(Needed(argument, option), "port");
  } else if (option == "--sourceAddress") {
    endpoint.sourceAddress = Needed(argument, option);
    if (!IsNumericAddress(endpoint.sourceAddress)) {
      Fail("invalid IP address provided for --sourceAddress option in endpoint ");
    }
  } else if (option[1] == 't') {  // however long
    const std::string_view timeout = Needed(argument, "-t");
    endpoint.timeout = timeout == "infinite" ? -1 : Number(timeout, "timeout");
    if (timeout != "infinite" && endpoint.timeout < 1) Fail("invalid timeout value `{}' in endpoint ", timeout);
  } else if (option[1] == 'z') {
    if (argument) Fail("unexpected argument `{}' provided for -z option in ", *argument);
    endpoint.compress = true;
  } else if (option[1] == 'r' && endpoint.type == Endpoint::Ws) {
    endpoint.resource = Needed(argument, "-r");
    if (!IsPlain(endpoint.resource)) Fail("invalid resource in endpoint ");
  } else {
    return false;
  }
  return true;
}

bool Options::ReadOpaque(std::string_view option, std::optional<std::string_view> argument) {
  if (option[1] == 't') {
    if (hasType) Fail("multiple -t options in endpoint ");
    endpoint.type = static_cast<std::int16_t>(Number16(Needed(argument, "-t"), "type"));
    hasType = true;
  } else if (option[1] == 'v') {
    if (!endpoint.rawBytes.empty()) Fail("multiple -v options in endpoint ");
    try {
      endpoint.rawBytes = FromBase64(Needed(argument, "-v"));
    } catch (const DataError& error) {
      Fail("invalid base64 value ({}) in endpoint ", error.what());
    }
  } else if (option[1] == 'e') {
    const std::string_view version = Needed(argument, "-e");
    const std::size_t point = std::min(version.find('.'), version.size());
    const auto major = Numbers::Read<std::uint8_t>(version.substr(0, point));
    const auto minor = Numbers::Read<std::uint8_t>(version.substr(std::min(point + 1, version.size())));
    if (!major || !minor) Fail("invalid encoding version `{}' in endpoint ", version);
    endpoint.rawEncoding = {*major, *minor};
  } else {
    return false;
  }
  return true;
}

std::string Quote(std::span<const std::string> words) {
  std::string quoted = fmt::format("`{} ", words[0]);
  for (const std::string& word : words.subspan(1)) {
    const bool hasBlank = word.find_first_of(kBlanks) != std::string::npos;
    quoted += fmt::format(fmt::runtime(hasBlank ? " \"{}\"" : " {}"), word);
  }
  return quoted + "'";
}

// Reads all options with one of the functions above, and refuses what it doesn't know.
void ReadOptions(Options& options, std::span<const std::string> words, std::string_view text,
                 bool (Options::*read)(std::string_view, std::optional<std::string_view>)) {
  std::optional<std::string> unknown;
  for (std::size_t i = 1; i < words.size(); ++i) {
    const std::string& option = words[i];
    const bool isOption = option.size() > 1 && option[0] == '-';
    std::optional<std::string_view> argument;
    if (isOption && i + 1 < words.size() && !words[i + 1].starts_with('-')) argument = words[++i];
    if ((!isOption || !(options.*read)(option, argument)) && !unknown) unknown = option;
  }
  if (unknown) {
    throw Rpc::EndpointParseException(fmt::format("unrecognized argument `{}' in endpoint `{}'", *unknown, text));
  }
}

Endpoint ParseIp(std::span<const std::string> words, std::string_view text, const Endpoint& defaults) {
  Endpoint endpoint = defaults;
  if (words[0] == "ws") {
    endpoint.type = Endpoint::Ws;
    endpoint.resource = "/";
  }
  Options options{endpoint, Quote(words)};
  ReadOptions(options, words, text, &Options::ReadIp);
  if (endpoint.host == "*") {
    throw Rpc::EndpointParseException(fmt::format("`-h *' not valid for proxy endpoint `{}'", endpoint.ToString()));
  }
  return endpoint;
}

void ReadBody(Endpoint& endpoint, BasicStream& stream) {
  endpoint.host = stream.readString();
  endpoint.port = stream.readInt();
  endpoint.timeout = stream.readInt();
  endpoint.compress = stream.readBool();
  if (endpoint.type == Endpoint::Ws) endpoint.resource = stream.readString();
  if (!IsPlain(endpoint.host) || !IsPlain(endpoint.resource) || endpoint.port < 0 || endpoint.port > kLargestPort) {
    throw Rpc::MarshalException("An endpoint has a host, port or resource that can't be one.");
  }
}

Endpoint ParseOpaque(std::span<const std::string> words, std::string_view text) {
  Endpoint endpoint{.type = Endpoint::Opaque, .rawEncoding = Rpc::Util::Encoding_1_0};
  Options options{endpoint, Quote(words)};
  ReadOptions(options, words, text, &Options::ReadOpaque);
  options.quoted = endpoint.ToString();
  if (!options.hasType) options.Fail("no -t option in endpoint ");
  if (endpoint.rawBytes.empty()) options.Fail("no -v option in endpoint ");
  return endpoint;
}

}  // namespace

std::optional<Endpoint> Endpoint::Parse(std::string_view text, const Endpoint& defaults) {
  const auto words = RpcUtilInternal::StringUtil::splitString(text, kBlanks);
  if (!words) throw Rpc::EndpointParseException("mismatched quote");
  if (words->empty()) throw Rpc::EndpointParseException("value has no non-whitespace characters");
  const std::string& protocol = words->front();
  if (protocol == "tcp" || protocol == "ws" || protocol == "default") return ParseIp(*words, text, defaults);
  if (protocol == "opaque") return ParseOpaque(*words, text);
  return {};
}

Endpoint Endpoint::Read(BasicStream& stream) {
  Endpoint endpoint{.type = stream.readShort()};
  const Rpc::EncodingVersion encoding = stream.startReadEncaps();
  if (!endpoint.IsOpaque()) {
    ReadBody(endpoint, stream);
  } else {
    const ByteSpan body = stream.readBlob(stream.getReadEncapsSize());
    endpoint.rawBytes.assign(body.begin(), body.end());
    endpoint.rawEncoding = encoding;
  }
  stream.endReadEncaps();
  return endpoint;
}

void Endpoint::Write(BasicStream& stream) const {
  stream.writeShort(type);
  if (IsOpaque()) {
    stream.startWriteEncaps(rawEncoding, Rpc::FormatType::DefaultFormat);
    stream.writeBlob(rawBytes);
  } else {
    stream.startWriteEncaps();
    stream.writeString(host);
    stream.writeInt(port);
    stream.writeInt(timeout);
    stream.writeBool(compress);
    if (type == Ws) stream.writeString(resource);
  }
  stream.endWriteEncaps();
}

std::string Endpoint::ToString() const {
  if (IsOpaque()) {
    return fmt::format("opaque -t {} -e {}.{} -v {}", static_cast<std::uint16_t>(type), rawEncoding.major,
                       rawEncoding.minor, ToBase64(rawBytes));
  }
  std::string text = type == Ws ? "ws" : "tcp";
  if (!host.empty()) text += fmt::format(fmt::runtime(host.find(':') == host.npos ? " -h {}" : " -h \"{}\""), host);
  text += fmt::format(" -p {}", port);
  if (!sourceAddress.empty()) text += " --sourceAddress " + sourceAddress;
  text += timeout < 0 ? " -t infinite" : fmt::format(" -t {}", timeout);
  if (compress) text += " -z";
  if (!resource.empty()) {
    text += fmt::format(fmt::runtime(resource.find(':') == resource.npos ? " -r {}" : " -r \"{}\""), resource);
  }
  return text;
}

}  // namespace RpcInternal
