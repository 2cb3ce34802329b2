/*
 * Turns endpoints into text and wire data and back again. Text is split into words at blanks, and
 * the first word selects the protocol. One loop then hands every further option to a reader for
 * IP-based or for opaque endpoints, which fills the endpoint in place. On the wire, a type number
 * precedes an encapsulation, so an endpoint of an unfamiliar type can be kept as raw bytes and
 * passed on unchanged. Reading and writing that body must agree on the order of fields. Malformed
 * text throws EndpointParseException, while an unknown protocol name yields an empty optional, so
 * that the caller decides what it means.
 */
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

// Bounds the type number of an opaque endpoint too, since both go through Number16.
constexpr std::int32_t kLargestPort = 65'535;
// Searched in both directions, by name and by type. It also decides which opaque endpoints Known
// decodes, so a type added here needs a body that ReadBody and Write understand.
constexpr std::pair<std::string_view, std::int16_t> kProtocols[] = {
    {"tcp", Endpoint::Tcp}, {"udp", Endpoint::Udp}, {"ws", Endpoint::Ws}};
constexpr std::string_view kBlanks = " \t\r\n";

// What texts and messages of others may call a host or a resource. So none can bring options of its own into the text
// of an endpoint, or lines of its own into a WebSocket's handshake.
bool IsPlain(std::string_view name) {
  // The cast matters where char is signed: bytes from 0x80 up, as in UTF-8 names, would otherwise
  // be negative and be refused as control characters. An empty name passes.
  return std::ranges::none_of(
      name, [](char c) { return static_cast<unsigned char>(c) <= ' ' || c == '"' || c == '\'' || c == '\\'; });
}

// One endpoint's options, while they are read.
struct Options {
  // Refers to the caller's endpoint, so whatever was read before a failure or after the last
  // option is already in place there.
  Endpoint& endpoint;
  std::string quoted;  // the endpoint, for messages
  Endpoint::Warn warn{};
  // Any number from 0 to 65535 may be given as a type, so the type's value itself can't show
  // whether `-t` was there.
  bool hasType = false;

  // Appends the quoted endpoint after formatting, which is why the texts passed in end with a
  // blank.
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

  // Splits at the first point: "1.0" gives 1 and 0. Without a point, `point` is the text's length,
  // and the second minimum keeps substr from starting past the end, which would throw
  // std::out_of_range instead of a parse error. Each half must fit into a byte.
  Rpc::EncodingVersion Version(std::string_view argument, std::string_view what) const {
    const std::size_t point = std::min(argument.find('.'), argument.size());
    const auto major = Numbers::Read<std::uint8_t>(argument.substr(0, point));
    const auto minor = Numbers::Read<std::uint8_t>(argument.substr(std::min(point + 1, argument.size())));
    if (!major || !minor) Fail("invalid {} `{}' in endpoint ", what, argument);
    return {*major, *minor};
  }
  // Returns true so that the caller can assign the result to the flag; a switch that is followed
  // by a value is refused.
  bool Switch(std::optional<std::string_view> argument, std::string_view option) const {
    if (argument) Fail("unexpected argument `{}' provided for {} option in ", *argument, option);
    return true;
  }

  // All are false for an option that isn't theirs.
  bool ReadIp(std::string_view option, std::optional<std::string_view> argument);
  bool ReadUdp(std::string_view option, std::optional<std::string_view> argument);
  bool ReadOpaque(std::string_view option, std::optional<std::string_view> argument);
};

// Needs the endpoint's type to be set already, because that selects the options allowed. Host,
// port and source address are common to all; datagrams then branch off before the looser tests of
// the second letter, so `-t` and `-r` are unknown to them. Reading option[1] relies on
// ReadOptions, which passes on only options of two or more characters.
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
  } else if (endpoint.type == Endpoint::Udp) {
    return ReadUdp(option, argument);
  } else if (option[1] == 't') {  // however long
    const std::string_view timeout = Needed(argument, "-t");
    // Infinite is stored as -1. Zero is refused below, so a finite timeout is at least 1.
    endpoint.timeout = timeout == "infinite" ? -1 : Number(timeout, "timeout");
    if (timeout != "infinite" && endpoint.timeout < 1) Fail("invalid timeout value `{}' in endpoint ", timeout);
  } else if (option[1] == 'z') {
    endpoint.compress = Switch(argument, "-z");
  } else if (option[1] == 'r' && endpoint.type == Endpoint::Ws) {
    endpoint.resource = Needed(argument, "-r");
    if (!IsPlain(endpoint.resource)) Fail("invalid resource in endpoint ");
  } else {
    return false;
  }
  return true;
}

bool Options::ReadUdp(std::string_view option, std::optional<std::string_view> argument) {
  if (option == "-c") {
    endpoint.connects = Switch(argument, option);
  } else if (option == "-z") {
    endpoint.compress = Switch(argument, option);
  } else if (option == "-v" || option == "-e") {  // of old proxies
    // The version is parsed only to refuse malformed ones and to warn about any but 1.0; it isn't
    // kept in the endpoint.
    const bool isUsual = Version(Needed(argument, option), "version") == Rpc::Util::Encoding_1_0;
    if (!isUsual && warn) warn(fmt::format("deprecated udp endpoint option: {}", option));
  } else if (option == "--ttl") {
    endpoint.mcastTtl = Number(Needed(argument, option), "TTL");
    if (endpoint.mcastTtl < 0) Fail("TTL value `{}' out of range in endpoint ", *argument);
  } else if (option == "--interface") {
    endpoint.mcastInterface = Needed(argument, option);
  } else {
    return false;
  }
  return true;
}

bool Options::ReadOpaque(std::string_view option, std::optional<std::string_view> argument) {
  if (option[1] == 't') {
    if (hasType) Fail("multiple -t options in endpoint ");
    // Numbers above 32767 wrap to negative ones: 40000 is stored as -25536. ToString casts back to
    // unsigned, so 40000 is printed again.
    endpoint.type = static_cast<std::int16_t>(Number16(Needed(argument, "-t"), "type"));
    hasType = true;
  } else if (option[1] == 'v') {
    if (!endpoint.rawBytes.empty()) Fail("multiple -v options in endpoint ");
    const std::string_view text = Needed(argument, "-v");
    // Looks for a foreign character first, so that the message can name it. What is left for
    // FromBase64 to refuse is reported with its own reason. The character is taken as unsigned
    // because std::isalnum is undefined for negative values.
    const auto bad = std::ranges::find_if_not(
        text, [](unsigned char c) { return std::isalnum(c) || c == '+' || c == '/' || c == '='; });
    if (bad != text.end()) {
      Fail("invalid base64 character `{}' (ordinal {}) in endpoint ", *bad,
           static_cast<int>(static_cast<unsigned char>(*bad)));
    }
    try {
      endpoint.rawBytes = FromBase64(text);
    } catch (const DataError& error) {
      Fail("invalid base64 value ({}) in endpoint ", error.what());
    }
  } else if (option[1] == 'e') {
    endpoint.rawEncoding = Version(Needed(argument, "-e"), "encoding version");
  } else {
    return false;
  }
  return true;
}

// Rebuilds the endpoint from its words for messages, putting quotes around those with blanks.
// Needs at least one word, which Parse has made sure of.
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
  // Only the first unknown word is remembered and reading goes on, so a bad value further on is
  // reported in its place: `tcp -x 1 -p 70000` fails because of the port, not because of `-x`.
  std::optional<std::string> unknown;
  for (std::size_t i = 1; i < words.size(); ++i) {
    const std::string& option = words[i];
    const bool isOption = option.size() > 1 && option[0] == '-';
    std::optional<std::string_view> argument;
    // A word that starts with a dash is taken as the next option, not as a value. So `-p -1`
    // leaves `-p` without an argument, and Needed throws.
    if (isOption && i + 1 < words.size() && !words[i + 1].starts_with('-')) argument = words[++i];
    if ((!isOption || !(options.*read)(option, argument)) && !unknown) unknown = option;
  }
  if (unknown) {
    throw Rpc::EndpointParseException(fmt::format("unrecognized argument `{}' in endpoint `{}'", *unknown, text));
  }
}

// Starts from a copy of the defaults, so options that the text leaves out keep the default's
// value. What depends on the protocol or the side is reset before the options are read, so that
// the text can still override it.
Endpoint ParseIp(std::int16_t type, std::span<const std::string> words, std::string_view text, const Endpoint& defaults,
                 bool isServer, const Endpoint::Warn& warn) {
  Endpoint endpoint = defaults;
  endpoint.type = type;
  if (type == Endpoint::Ws) endpoint.resource = "/";
  if (type == Endpoint::Udp) endpoint.timeout = -1;
  // Cleared so that a source address found after reading can only come from the text itself, where
  // it is an error for an adapter; one from the defaults is dropped silently.
  if (isServer) endpoint.sourceAddress.clear();
  Options options{endpoint, Quote(words), warn};
  ReadOptions(options, words, text, &Options::ReadIp);
  const auto refuse = [&](std::string_view what) {
    throw Rpc::EndpointParseException(fmt::format("`{}' not valid for {} endpoint `{}'", what,
                                                  isServer ? "object adapter" : "proxy", endpoint.ToString()));
  };
  if (isServer && !endpoint.sourceAddress.empty()) refuse("--sourceAddress");
  // A proxy must name a host, so `*` is accepted for an adapter only, where it becomes the empty
  // host.
  if (endpoint.host != "*") return endpoint;
  if (!isServer) refuse("-h *");
  endpoint.host.clear();  // all of this device
  return endpoint;
}

// Mirrors the body that Write produces, field by field. Under encoding 1.0 a datagram endpoint
// carries two versions of two bytes each, which are skipped. Datagrams have no timeout on the
// wire, so that field keeps its initial value. The values come from a peer and are checked before
// anyone uses them.
void ReadBody(Endpoint& endpoint, BasicStream& stream) {
  endpoint.host = stream.readString();
  endpoint.port = stream.readInt();
  const bool isDatagram = endpoint.IsDatagram();
  if (isDatagram && stream.getReadEncoding() == Rpc::Util::Encoding_1_0) stream.skip(4);  // versions
  if (!isDatagram) endpoint.timeout = stream.readInt();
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
  // From here on, messages show the endpoint as it was understood, no longer as it was written.
  options.quoted = endpoint.ToString();
  if (!options.hasType) options.Fail("no -t option in endpoint ");
  if (endpoint.rawBytes.empty()) options.Fail("no -v option in endpoint ");
  return endpoint;
}

}  // namespace

std::int16_t Endpoint::TypeOf(std::string_view protocol) {
  const auto found = std::ranges::find(kProtocols, protocol, [](const auto& entry) { return entry.first; });
  return found == std::end(kProtocols) ? Opaque : found->second;
}

// Empty for a protocol that isn't in kProtocols, and for `default` when the defaults are
// themselves opaque. Other problems throw.
std::optional<Endpoint> Endpoint::Parse(std::string_view text, const Endpoint& defaults, bool isServer,
                                        const Warn& warn) {
  const auto words = RpcUtilInternal::StringUtil::splitString(text, kBlanks);
  if (!words) throw Rpc::EndpointParseException("mismatched quote");
  if (words->empty()) throw Rpc::EndpointParseException("value has no non-whitespace characters");
  const std::string& protocol = words->front();
  if (protocol == "opaque") return ParseOpaque(*words, text);
  const std::int16_t type = protocol == "default" ? defaults.type : TypeOf(protocol);
  if (type == Opaque) return {};
  return ParseIp(type, *words, text, defaults, isServer, warn);
}

// Finds the colon that separates endpoints, or the text's end. A quoted stretch is jumped over, so
// colons in an IPv6 address don't count: in `tcp -h "::1" -p 1:udp` the quote at 7 leads to its
// partner at 11, and the result is 17. A quote without a partner is passed like any other
// character.
std::size_t Endpoint::EndOfFirst(std::string_view text) {
  std::size_t end = 0;
  for (; end < text.size() && text[end] != ':'; ++end) {
    if (text[end] != '"') continue;
    const std::size_t partner = text.find('"', end + 1);
    if (partner != text.npos) end = partner;
  }
  return end;
}

std::vector<Endpoint> Endpoint::ParseAll(std::string_view text, const Endpoint& defaults) {
  std::vector<Endpoint> endpoints;
  while (!text.empty()) {
    const std::string_view first = text.substr(0, EndOfFirst(text));
    // The last endpoint has no colon after it, hence the minimum. `first` stays valid, as only the
    // view moves and not the characters.
    text.remove_prefix(std::min(first.size() + 1, text.size()));
    // Blank pieces are skipped, so a trailing or doubled colon does no harm.
    if (first.find_first_not_of(kBlanks) == first.npos) continue;
    auto endpoint = Parse(first, defaults, true);
    if (!endpoint) throw Rpc::EndpointParseException(fmt::format("invalid object adapter endpoint `{}'", first));
    endpoints.push_back(std::move(*endpoint));
  }
  return endpoints;
}

// Decodes an endpoint that was given as raw bytes though its type is in kProtocols. It is written
// with these bytes as its body and read back; Read sees only the type at first and so parses the
// body field by field. Bytes that don't form such a body make this throw. Other endpoints come
// back as they are.
Endpoint Endpoint::Known(StreamContext& context) const {
  const bool isKnown = std::ranges::count(kProtocols, type, [](const auto& entry) { return entry.second; }) > 0;
  if (rawBytes.empty() || !isKnown) return *this;
  BasicStream stream(context, Rpc::Util::Encoding_1_0);
  Write(stream);
  stream.prepareWrite();
  return Read(stream);
}

Endpoint Endpoint::Read(BasicStream& stream) {
  Endpoint endpoint{.type = stream.readShort()};
  const Rpc::EncodingVersion encoding = stream.startReadEncaps();
  if (!endpoint.IsOpaque()) {
    ReadBody(endpoint, stream);
  } else {
    const ByteSpan body = stream.readBlob(stream.getReadEncapsSize());
    // Copies the bytes, so the endpoint doesn't depend on the stream's buffer. The encoding is
    // kept beside them because Write has to announce the same one.
    endpoint.rawBytes.assign(body.begin(), body.end());
    endpoint.rawEncoding = encoding;
  }
  stream.endReadEncaps();
  return endpoint;
}

// The order must match ReadBody. Source address, multicast interface, TTL and `connects` aren't
// written, so they are lost when an endpoint is sent and read again.
void Endpoint::Write(BasicStream& stream) const {
  stream.writeShort(type);
  if (IsOpaque()) {
    stream.startWriteEncaps(rawEncoding, Rpc::FormatType::DefaultFormat);
    stream.writeBlob(rawBytes);
  } else {
    stream.startWriteEncaps();
    stream.writeString(host);
    stream.writeInt(port);
    if (IsDatagram() && stream.getWriteEncoding() == Rpc::Util::Encoding_1_0) {
      stream.Write(Rpc::Util::currentProtocol);
      stream.Write(Rpc::Util::Encoding_1_0);
    }
    if (!IsDatagram()) stream.writeInt(timeout);
    stream.writeBool(compress);
    if (type == Ws) stream.writeString(resource);
  }
  stream.endWriteEncaps();
}

std::string_view Endpoint::protocol() const {
  if (IsOpaque()) return "opaque";
  // Dereferences the result unchecked, so a type that isn't opaque must be in kProtocols.
  return std::ranges::find(kProtocols, type, [](const auto& entry) { return entry.second; })->first;
}

// Uses the option syntax that Parse reads, for example `tcp -h "::1" -p 80 -t 60000`. Host and
// resource are quoted when they contain a colon, since EndOfFirst would otherwise split there. An
// empty host is left out, so an adapter's `-h *` doesn't reappear.
std::string Endpoint::ToString() const {
  if (IsOpaque()) {
    return fmt::format("opaque -t {} -e {}.{} -v {}", static_cast<std::uint16_t>(type), rawEncoding.major,
                       rawEncoding.minor, ToBase64(rawBytes));
  }
  std::string text(protocol());
  if (!host.empty()) text += fmt::format(fmt::runtime(host.find(':') == host.npos ? " -h {}" : " -h \"{}\""), host);
  text += fmt::format(" -p {}", port);
  if (!sourceAddress.empty()) text += " --sourceAddress " + sourceAddress;
  if (!mcastInterface.empty()) text += " --interface " + mcastInterface;
  if (mcastTtl >= 0) text += fmt::format(" --ttl {}", mcastTtl);
  if (connects) text += " -c";
  if (!IsDatagram()) text += timeout < 0 ? " -t infinite" : fmt::format(" -t {}", timeout);
  if (compress) text += " -z";
  if (!resource.empty()) {
    text += fmt::format(fmt::runtime(resource.find(':') == resource.npos ? " -r {}" : " -r \"{}\""), resource);
  }
  return text;
}

}  // namespace RpcInternal
