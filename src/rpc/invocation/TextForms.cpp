/*
 * Turns identities and versions into texts and back, and throws a parse exception that quotes the
 * text where it can't. An identity is split at its one unescaped slash before either side is
 * unescaped, so a slash inside a name isn't taken for the separator. Both kinds of version go
 * through one template, which checks form, digits and range in that order.
 */
#include "rpc/invocation/TextForms.h"

#include "base/Numbers.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/StringUtil.h"

#include <fmt/format.h>

namespace Rpc::Util {

using namespace RpcUtilInternal::StringUtil;

// The first slash that no backslash stands for, or npos.
static std::size_t FindSeparator(std::string_view text, std::size_t from) {
  for (std::size_t at = text.find('/', from); at != text.npos; at = text.find('/', at + 1)) {
    // Counts the backslashes right before the slash. In a\/b there is one, so the slash belongs to
    // the name; in a\\/b there are two, which stand for a backslash, and the slash separates.
    const std::size_t before = text.substr(0, at).find_last_not_of('\\');
    const std::size_t backslashes = at - (before == text.npos ? 0 : before + 1);
    if (backslashes % 2 == 0) return at;
  }
  return text.npos;
}

static std::string Unescape(std::string_view part, std::string_view failure, std::string_view text) {
  try {
    return unescapeString(part);
  } catch (const std::exception& error) {  // an escape, or what the bytes mean
    throw IdentityParseException(fmt::format("{} `{}': {}", failure, text, error.what()));
  }
}

Identity stringToIdentity(std::string_view text) {
  const std::size_t separator = FindSeparator(text, 0);
  if (separator == text.npos) return {Unescape(text, "invalid identity name", text), ""};
  if (FindSeparator(text, separator + 1) != text.npos) {
    throw IdentityParseException(fmt::format("unescaped backslash in identity `{}'", text));
  }
  std::string category = Unescape(text.substr(0, separator), "invalid category in identity", text);
  return {Unescape(text.substr(separator + 1), "invalid name in identity", text), std::move(category)};
}

std::string identityToString(const Identity& identity) {
  const std::string name = escapeString(identity.name, "/");
  // Without a category no slash is written, so the text reads back as a name alone.
  return identity.category.empty() ? name : escapeString(identity.category, "/") + "/" + name;
}

template <class Version>
static Version ToVersion(std::string_view text) {
  const auto fail = [&](std::string_view phrase) { throw VersionParseException(fmt::format("{} `{}'", phrase, text)); };
  const std::size_t point = text.find('.');
  if (point == text.npos) fail("malformed version value");
  const auto isNumber = [](std::string_view part) {
    // One leading minus passes here, which leaves negative numbers to the range check below.
    return !part.empty() && part.find_first_not_of("0123456789", part[0] == '-' ? 1 : 0) == part.npos;
  };
  const std::string_view major = text.substr(0, point), minor = text.substr(point + 1);
  if (!isNumber(major) || !isNumber(minor)) fail("invalid version value");
  const auto majorNumber = Numbers::Read<std::uint8_t>(major), minorNumber = Numbers::Read<std::uint8_t>(minor);
  // A major number of 0 is refused but a minor one isn't: 1.0 passes, 0.1 doesn't.
  if (!majorNumber || !minorNumber || *majorNumber == 0) fail("range error in version");
  return {*majorNumber, *minorNumber};
}

ProtocolVersion stringToProtocolVersion(std::string_view text) { return ToVersion<ProtocolVersion>(text); }
EncodingVersion stringToEncodingVersion(std::string_view text) { return ToVersion<EncodingVersion>(text); }

}  // namespace Rpc::Util
