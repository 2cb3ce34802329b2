#include "rpc/invocation/Reference.h"

#include "rpc/encoding/BasicStream.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/StringUtil.h"
#include "rpc/encoding/Util.h"
#include "rpc/invocation/BatchRequestQueue.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Logger.h"
#include "rpc/invocation/TextForms.h"

#include <tuple>

namespace RpcInternal {

using namespace RpcUtilInternal::StringUtil;

namespace {

constexpr std::string_view kBlanks = " \t\n\r", kEndOfWord = " \t\n\r:@";
constexpr std::string_view kModes = "toOdD";  // the option of each mode

// Reads a proxy's text from front to back.
class Parser {
 public:
  Parser(std::string_view text, Reference& reference) : text_(text), reference_(reference) {}

  // False for the proxy that leads nowhere.
  bool Parse() {
    if (SkipBlanks()) Fail("no non-whitespace characters found in ");
    if (!ReadIdentity()) return false;
    while (!SkipBlanks()) {
      if (text_[at_] == ':') return ReadEndpoints(), true;
      if (text_[at_] == '@') return ReadAdapterId(), true;
      ReadOption();
    }
    return true;
  }

 private:
  [[noreturn]] void Fail(std::string_view phrase, std::string_view more = {}) const {
    throw Rpc::ProxyParseException(fmt::format("{}`{}'{}", phrase, text_, more));
  }

  // True at the end.
  bool SkipBlanks() {
    at_ = std::min(text_.find_first_not_of(kBlanks, at_), text_.size());
    return at_ == text_.size();
  }

  std::string_view ReadWord(std::string_view ends) {
    const std::size_t begin = at_;
    at_ = std::min(text_.find_first_of(ends, at_), text_.size());
    return text_.substr(begin, at_ - begin);
  }

  std::string_view ReadToken(std::string_view ends, std::string_view mismatch) {
    const std::int32_t quote = checkQuote(text_, at_);
    if (quote < 0) Fail(mismatch);
    if (quote == 0) return ReadWord(ends);
    const std::size_t begin = at_ + 1;
    at_ = static_cast<std::size_t>(quote) + 1;
    return text_.substr(begin, at_ - 1 - begin);
  }

  std::string Unescape(std::string_view part, std::string_view phrase) const {
    try {
      return unescapeString(part);
    } catch (const std::exception& error) {
      Fail(phrase, fmt::format(": {}", error.what()));
    }
  }

  bool ReadIdentity() {
    const bool isQuoted = checkQuote(text_, at_) != 0;
    const std::string_view token = ReadToken(kEndOfWord, "mismatched quotes around identity in ");
    if (token.empty() && !isQuoted) Fail("no identity in ");
    reference_.identity = Rpc::Util::stringToIdentity(token);
    if (!reference_.identity.name.empty()) return true;
    if (!reference_.identity.category.empty()) throw Rpc::IllegalIdentityException(reference_.identity);
    if (!SkipBlanks()) Fail("invalid characters after identity in ");
    return false;
  }

  void ReadOption() {
    const std::string_view option = ReadWord(kEndOfWord);
    if (option.size() != 2 || option[0] != '-') {
      throw Rpc::ProxyParseException(fmt::format("expected a proxy option but found `{}' in `{}'", option, text_));
    }
    std::optional<std::string_view> argument;
    if (!SkipBlanks() && text_[at_] != '@' && text_[at_] != ':' && text_[at_] != '-') {
      argument = ReadToken(kEndOfWord, fmt::format("mismatched quotes around value for {} option in ", option));
    }
    if (option == "-f") {
      if (!argument) Fail("no argument provided for -f option in ");
      reference_.facet = Unescape(*argument, "invalid facet in ");
    } else if (option == "-e") {
      ReadVersion(option, argument, "encoding", reference_.encoding, Rpc::Util::stringToEncodingVersion);
    } else if (option == "-p") {
      ReadVersion(option, argument, "protocol", reference_.protocol, Rpc::Util::stringToProtocolVersion);
    } else {
      ReadSwitch(option, argument);
    }
  }

  template <class Version>
  void ReadVersion(std::string_view option, std::optional<std::string_view> argument, std::string_view what,
                   Version& version, Version (*parse)(std::string_view)) {
    if (!argument) Fail(fmt::format("no argument provided for {} option ", option));
    try {
      version = parse(*argument);
    } catch (const Rpc::VersionParseException& error) {
      Fail(fmt::format("invalid {} version `{}' in ", what, *argument), ":\n" + error.str);
    }
  }

  void ReadSwitch(std::string_view option, std::optional<std::string_view> argument) {
    const std::size_t mode = kModes.find(option[1]);
    if (mode == kModes.npos && option != "-s") {
      throw Rpc::ProxyParseException(fmt::format("unknown option `{}' in `{}'", option, text_));
    }
    if (argument) Fail(fmt::format("unexpected argument `{}' provided for {} option in ", *argument, option));
    if (mode == kModes.npos) {
      reference_.secure = true;
    } else {
      reference_.mode = static_cast<Reference::Mode>(mode);
    }
  }

  void ReadEndpoints() {
    std::vector<std::string_view> unknown;
    const auto warn = [this](std::string_view text) { reference_.instance->logger->warning(text); };
    while (at_ < text_.size()) {
      ++at_;  // the colon
      const std::string_view text = text_.substr(at_, Endpoint::EndOfFirst(text_.substr(at_)));
      at_ += text.size();
      if (const auto endpoint = Endpoint::Parse(text, reference_.instance->endpointDefaults, false, warn)) {
        reference_.endpoints.push_back(endpoint->Known(reference_.instance->context));
      } else {
        unknown.push_back(text);
      }
    }
    if (unknown.empty()) return;
    if (reference_.endpoints.empty()) {
      throw Rpc::EndpointParseException(fmt::format("invalid endpoint `{}' in `{}'", unknown.front(), text_));
    }
    if (reference_.instance->settings.warnEndpoints <= 0) return;
    std::string warning = "Proxy contains unknown endpoints:";
    for (const std::string_view text : unknown) warning += fmt::format(" `{}'", text);
    reference_.instance->logger->warning(warning);
  }

  void ReadAdapterId() {
    ++at_;  // the @
    if (SkipBlanks()) Fail("missing adapter id in ");
    const std::string_view token = ReadToken(kBlanks, "mismatched quotes around adapter id in ");
    if (const std::size_t end = at_; !SkipBlanks()) {
      throw Rpc::ProxyParseException(
          fmt::format("invalid trailing characters after `{}' in `{}'", text_.substr(0, end + 1), text_));
    }
    reference_.adapterId = Unescape(token, "invalid adapter id in ");
    if (reference_.adapterId.empty()) Fail("empty adapter id in ");
  }

  std::string_view text_;
  std::size_t at_ = 0;
  Reference& reference_;
};

std::string Quoted(const std::string& text) {
  return text.find_first_of(" :@") == text.npos ? text : fmt::format("\"{}\"", text);
}

}  // namespace

Reference::Reference(std::shared_ptr<Instance> instance)
    : instance(std::move(instance)),
      encoding(this->instance->settings.defaultEncoding),
      endpointSelection(this->instance->settings.defaultEndpointSelection),
      invocationTimeout(this->instance->settings.defaultInvocationTimeout),
      collocationOptimized(this->instance->settings.defaultCollocationOptimization > 0),
      locatorCacheTimeout(this->instance->settings.defaultLocatorCacheTimeout) {
  auto routes = this->instance->defaultRoutes();
  locator = std::move(routes.locator);
  router = std::move(routes.router);
}

std::shared_ptr<const Reference> Reference::Parse(const std::shared_ptr<Instance>& instance, std::string_view text) {
  if (text.empty()) return {};
  auto reference = std::make_shared<Reference>(instance);
  return Parser(text, *reference).Parse() ? reference : nullptr;
}

std::string Reference::ToString() const {
  std::string text = Quoted(Rpc::Util::identityToString(identity));
  if (!facet.empty()) text += " -f " + Quoted(escapeString(facet));
  text += fmt::format(" -{}", kModes[mode]);
  if (secure) text += " -s";
  if (protocol != Rpc::Util::currentProtocol) text += fmt::format(" -p {}.{}", protocol.major, protocol.minor);
  text += fmt::format(" -e {}.{}", encoding.major, encoding.minor);
  for (const Endpoint& endpoint : endpoints) text += ":" + endpoint.ToString();
  if (endpoints.empty() && !adapterId.empty()) text += " @ " + Quoted(escapeString(adapterId));
  return text;
}

Reference Reference::Read(const std::shared_ptr<Instance>& instance, Rpc::Identity identity, BasicStream& stream) {
  Reference reference(instance);
  reference.identity = std::move(identity);
  const auto facets = stream.Read<std::vector<std::string>>();
  const std::uint8_t mode = stream.readByte();
  if (facets.size() > 1 || mode > ModeBatchDatagram) throw Rpc::ProxyUnmarshalException();
  if (!facets.empty()) reference.facet = facets.front();
  reference.mode = static_cast<Mode>(mode);
  reference.secure = stream.readBool();
  if (stream.getReadEncoding() == Rpc::Util::Encoding_1_0) {
    reference.encoding = Rpc::Util::Encoding_1_0;
  } else {
    stream.Read(reference.protocol);
    stream.Read(reference.encoding);
  }
  const std::int32_t count = stream.readAndCheckSeqSize(8);  // a type and an empty encapsulation
  for (std::int32_t i = 0; i < count; ++i) reference.endpoints.push_back(Endpoint::Read(stream));
  if (count == 0) reference.adapterId = stream.readString();
  return reference;
}

void Reference::Write(BasicStream& stream) const {
  stream.Write(facet.empty() ? std::vector<std::string>() : std::vector{facet});
  stream.writeByte(mode);
  stream.writeBool(secure);
  if (stream.getWriteEncoding() != Rpc::Util::Encoding_1_0) {
    stream.Write(protocol);
    stream.Write(encoding);
  }
  stream.writeSize(static_cast<std::int32_t>(endpoints.size()));
  for (const Endpoint& endpoint : endpoints) endpoint.Write(stream);
  if (endpoints.empty()) stream.writeString(adapterId);
}

std::vector<Endpoint> Reference::Reachable(std::vector<Endpoint> from) const {
  const std::int32_t isSecure = instance->settings.overrideSecure;
  if (isSecure == Settings::kOwn ? secure : isSecure > 0) return {};  // no transport of ours is
  const bool isDatagram = mode >= ModeDatagram;
  std::erase_if(from, [&](const Endpoint& e) { return e.IsOpaque() || e.IsDatagram() != isDatagram; });
  if (endpointSelection == Rpc::EndpointSelectionType::Random) RpcUtilInternal::Collections::Shuffle(from);
  for (Endpoint& endpoint : from) instance->settings.Override(endpoint);
  return from;
}

bool Reference::operator==(const Reference& other) const {
  const auto all = [](const Reference& r) {
    return std::tie(r.mode, r.secure, r.identity, r.facet, r.protocol, r.encoding, r.invocationTimeout,
                    r.endpointSelection, r.context, r.collocationOptimized, r.locatorCacheTimeout, r.locator, r.router,
                    r.connectionId, r.timeout, r.only, r.adapterId, r.endpoints);
  };
  return all(*this) == all(other);
}

std::shared_ptr<Connection> Reference::Live::GetConnection() const {
  const std::lock_guard lock(mutex_);
  return connection_.lock();
}

void Reference::Live::SetConnection(const std::shared_ptr<Connection>& connection) const {
  const std::lock_guard lock(mutex_);
  connection_ = connection;
}

BatchRequestQueue& Reference::Live::Batch() const {
  const std::lock_guard lock(mutex_);
  if (!batch_) batch_ = std::make_shared<BatchRequestQueue>();
  return *batch_;
}

}  // namespace RpcInternal
