/*
 * Formats, splits, matches, escapes and draws texts. Format walks over its pattern once and lets
 * each argument write itself by its stored type. The splitting functions end in the one overload
 * that takes a list of separators, and GetPath builds on them too. The regex helpers compile their
 * pattern anew at each call, and the random texts take their letters and digits from the secure
 * source.
 */
#include "core/util/StringUtil.h"

#include "base/Numbers.h"
#include "base/Random.h"
#include "base/Regex.h"
#include "base/Utf8.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"

#include <algorithm>
#include <fmt/format.h>
#include <stdexcept>

namespace {

// One of `count` equally likely values, from the secure source.
std::uint32_t SecureDraw(std::uint32_t count) {
  std::uint32_t draw = 0;
  SecureRandomBytes({reinterpret_cast<std::uint8_t*>(&draw), sizeof draw});
  // Scales the draw down to 0 to count - 1 by taking the upper half of a 64-bit product: for 26, a
  // draw of 2^31 gives 13. In 32 bits the product would overflow.
  return static_cast<std::uint32_t>(std::uint64_t{draw} * count >> 32);
}

// Patterns often come from data: who wrote one that takes too long must hear of it.
void ReportGivingUp(const Regex& regex, std::string_view pattern) {
  if (regex.GaveUp()) LogWarning(fmt::format("'{}' took too many steps and counts as no match.", pattern));
}

}  // namespace

// A null object is written as an empty text.
FormatArgument::FormatArgument(const Ref<SceneObject>& object)
    : value_(object ? std::string_view(object->Name()) : std::string_view()) {}

// The stored type picks the overload. Texts, truth values and named enumerators take no notice of
// the format.
std::string FormatArgument::ToText(std::string_view format) const {
  struct Visitor {
    std::string_view format;
    std::string operator()(std::string_view text) const { return std::string(text); }
    std::string operator()(bool value) const { return value ? "True" : "False"; }
    std::string operator()(std::int64_t value) const { return Numbers::Format(value, format); }
    std::string operator()(float value) const { return Numbers::Format(value, format); }
    std::string operator()(double value) const { return Numbers::Format(value, format); }
    std::string operator()(DateTime value) const { return format.empty() ? value.ToText() : value.ToText(format); }
    std::string operator()(const Enumerated& value) const {
      const auto& names = value.type->enumerators;
      const auto found = std::ranges::find(names, value.value, &Enumerator::value);
      // A value without an enumerator is written as its number.
      return found == names.end() ? Numbers::Format(value.value, format) : std::string(found->name);
    }
  };
  return std::visit(Visitor{format}, value_);
}

std::string StringUtil::Format(std::string_view format, std::span<const FormatArgument> args) {
  // Here doubled braces stay doubled too.
  if (args.empty()) return std::string(format);
  std::string text;
  const auto fail = [format] { throw std::invalid_argument(fmt::format("'{}' has a place without a value.", format)); };
  for (std::size_t i = 0; i < format.size(); ++i) {
    const char character = format[i];
    const bool isDoubled = i + 1 < format.size() && format[i + 1] == character;
    if (character != '{' && character != '}') {
      text += character;
    } else if (isDoubled) {
      // The step inside the index skips the second brace of the pair.
      text += format[i++];
    } else {
      const std::size_t end = format.find('}', i);
      // A single closing brace outside a place fails just like an opening one that is never
      // closed.
      if (character == '}' || end == std::string_view::npos) fail();
      const std::string_view item = format.substr(i + 1, end - i - 1);
      // Missing marks are set to the end of the item, and a comma after the colon belongs to the
      // value's format. In "1,8:N0" the comma is at 1 and the colon at 3, which gives index 1,
      // width 8 and format "N0".
      const std::size_t colon = std::min(item.find(':'), item.size()), comma = std::min(item.find(','), colon);
      const auto index = Numbers::Read<std::size_t>(item.substr(0, comma));
      const auto width = comma < colon ? Numbers::Read<int>(item.substr(comma + 1, colon - comma - 1)) : 0;
      // Numbers that can't be read fail like an index without a value. The bound on the width
      // keeps a pattern from asking for huge runs of blanks.
      if (!index || *index >= args.size() || !width || std::abs(*width) > 1000) fail();
      const std::string value = args[*index].ToText(item.substr(std::min(colon + 1, item.size())));
      // Width counts UTF-16 units, not bytes. "ab" in a width of 5 gets three blanks; a longer
      // value is kept whole.
      const auto missing = std::abs(*width) - static_cast<int>(Utf8::ToUnits(value).size());
      const std::string blanks(static_cast<std::size_t>(std::max(missing, 0)), ' ');
      text += *width < 0 ? value + blanks : blanks + value;
      i = end;
    }
  }
  return text;
}

std::vector<std::string> StringUtil::Split(std::string_view input, std::string_view separator, SplitOption option) {
  std::vector<std::string_view> characters;
  for (std::size_t begin = 0, end = 0; begin < separator.size(); begin = end) {
    // Takes a UTF-8 character with all its bytes as one separator; cutting at single bytes could
    // tear other characters apart.
    do ++end;
    while (end < separator.size() && (separator[end] & 0xC0) == 0x80);  // further bytes of the character
    characters.push_back(separator.substr(begin, end - begin));
  }
  return Split(input, characters, option);
}

std::vector<std::string> StringUtil::Split(std::string_view input, std::span<const std::string_view> separators,
                                           SplitOption option) {
  // Without separators the result is empty too, not the whole input as one part.
  if (input.empty() || separators.empty()) return {};
  std::vector<std::string> parts;
  const auto add = [&](std::string_view part) {
    if (!part.empty() || option == SplitOption::None) parts.emplace_back(part);
  };
  std::size_t begin = 0;
  for (std::size_t i = 0; i < input.size();) {
    const auto isHere = [rest = input.substr(i)](std::string_view separator) {
      return !separator.empty() && rest.starts_with(separator);
    };
    // Where several separators fit, the first in the list wins, not the longest: with "a" before
    // "ab", the input "abc" is cut after "a" and leaves "bc".
    const auto separator = std::ranges::find_if(separators, isHere);
    if (separator == separators.end()) {
      ++i;
      continue;
    }
    add(input.substr(begin, i - begin));
    // Moves past the separator and begins the next part there. "a,,b" therefore has an empty part
    // in the middle, which `add` keeps or drops by the option.
    begin = i += separator->size();
  }
  // The rest after the last separator is a part as well, and an empty one if the input ends with a
  // separator.
  add(input.substr(begin));
  return parts;
}

static std::size_t Append(const std::vector<std::string>& parts, std::vector<std::string>& output) {
  output.insert(output.end(), parts.begin(), parts.end());
  // The size includes what was in `output` before the call.
  return parts.empty() ? 0 : output.size();
}

std::size_t StringUtil::Split(std::string_view input, std::string_view separator, std::vector<std::string>& output) {
  return Append(Split(input, separator), output);
}

std::size_t StringUtil::Explode(std::string_view input, std::string_view separator, std::vector<std::string>& output) {
  return Append(Split(input, separator, SplitOption::RemoveEmptyEntries), output);
}

std::string StringUtil::ToUTF8String(std::string_view text) { return Utf8::Repair(text); }

bool StringUtil::MatchRegex(std::string_view input, std::string_view regex) {
  const Regex compiled(regex);
  const bool isIn = compiled.IsIn(input);
  // Must come after the search, since a search that gave up looks like a plain "no match".
  ReportGivingUp(compiled, regex);
  return isIn;
}

std::string StringUtil::ReplaceRegex(std::string_view input, std::string_view replacement, std::string_view regex) {
  const Regex compiled(regex);
  std::string replaced = compiled.Replace(input, replacement);
  ReportGivingUp(compiled, regex);
  return replaced;
}

bool StringUtil::HasEmail(std::string_view text) {
  // The anchors ask for the address to be the whole text, not just a piece of it. The ending must
  // have two letters or be one of those listed.
  return MatchRegex(text,
                    "^[a-zA-Z0-9._%+-]+@[a-zA-Z0-9.-]+\\.([a-zA-Z]{2}|com|org|net|edu|gov|biz|info|mil|mobi|name|"
                    "aero|asia|jobs|museum)$");
}

bool StringUtil::HasID(std::string_view text) { return text.find_first_not_of(" .,'\";:`") != std::string_view::npos; }

std::string StringUtil::UTF8EscapeURL(std::string_view input) {
  constexpr std::string_view plain = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-_.~";
  std::string escaped;
  for (const char character : input) {
    if (plain.find(character) != std::string_view::npos) {
      escaped += character;
    } else {
      // Works byte by byte, so a character of two bytes becomes two escapes. Without the cast,
      // bytes from 0x80 up would be negative wherever char is signed.
      escaped += fmt::format("%{:02X}", static_cast<unsigned char>(character));
    }
  }
  return escaped;
}

std::string StringUtil::StringFromStackTrace(DateTime dt, std::source_location place) {
  const std::string_view file = place.file_name();
  // Without a slash, rfind gives npos, and adding 1 wraps it to 0: the whole name is kept.
  return Format("time={0}, method={1}, file={2}, line={3}", dt, place.function_name(), file.substr(file.rfind('/') + 1),
                place.line());
}

std::string StringUtil::GetPath(std::string_view fullPath, std::size_t cuttingDepth) {
  const std::vector<std::string> parts = Split(fullPath, "/");
  std::string path;
  // "a/b/c" with a depth of 1 gives "a/b". The depth is added on the left because subtracting it
  // from the size would wrap around when it is larger; as it is, the path comes out empty.
  for (std::size_t i = 0; i + cuttingDepth < parts.size(); ++i) path += path.empty() ? parts[i] : "/" + parts[i];
  return path;
}

std::string StringUtil::RandomString(int length, bool lowerCase) {
  std::string text;
  for (int i = 0; i < length; ++i) text += static_cast<char>((lowerCase ? 'a' : 'A') + SecureDraw(26));
  return text;
}

std::string StringUtil::RandomPassword() {
  // The number runs from 1000 to 9998, so it has four digits without any padding.
  return RandomString(4, true) + Numbers::Write(1000 + SecureDraw(8999)) + RandomString(2, false);
}
