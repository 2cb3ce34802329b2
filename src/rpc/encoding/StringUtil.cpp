#include "rpc/encoding/StringUtil.h"

#include "base/Utf8.h"

#include <fmt/format.h>
#include <utility>

namespace RpcUtilInternal::StringUtil {

// Control characters that are escaped with a letter, and their letters.
static constexpr std::string_view controls = "\b\t\n\f\r";
static constexpr std::string_view controlLetters = "btnfr";

static bool IsPrintable(char c) { return c >= 32 && c <= 126; }
static bool IsQuote(char c) { return c == '"' || c == '\''; }
static bool IsOctal(char c) { return c >= '0' && c <= '7'; }
static bool IsIn(char c, std::string_view set) { return set.find(c) != set.npos; }

std::string escapeString(std::string_view s, std::string_view special) {
  for (const char c : special) {
    if (!IsPrintable(c)) throw ArgumentError("special characters must be in ASCII range 32-126", "special");
  }
  std::string text;
  for (const char c : Utf8::Repair(s)) {
    if (const std::size_t control = controls.find(c); control != controls.npos) {
      text += {'\\', controlLetters[control]};
    } else if (!IsPrintable(c)) {
      text += fmt::format("\\{:03o}", static_cast<unsigned char>(c));
    } else {
      if (c == '\\' || IsQuote(c) || IsIn(c, special)) text += '\\';
      text += c;
    }
  }
  return text;
}

std::string escapeControls(std::string_view s) {
  std::string text;
  for (const char c : s) {
    const bool isControl = static_cast<unsigned char>(c) < 32 || c == 127;
    isControl ? text += escapeString({&c, 1}) : text += c;
  }
  return text;
}

static char TakePrintable(std::string_view s, std::size_t& at) {
  if (IsPrintable(s[at])) return s[at++];
  const std::string place = at == 0 ? "first character" : fmt::format("character after `{}'", s.substr(0, at));
  throw ArgumentError(fmt::format("{} is not a printable ASCII character (ordinal {})", place,
                                  static_cast<unsigned>(Utf8::ToUnits(s.substr(at)).front())));
}

static char TakeOctal(std::string_view s, std::size_t& at) {
  unsigned value = 0;
  for (const std::size_t end = std::min(at + 3, s.size()); at < end && IsOctal(s[at]); ++at) {
    value = value * 8 + static_cast<unsigned>(s[at] - '0');
  }
  if (value > 255) throw ArgumentError(fmt::format("octal value \\{:o} ({}) is out of range", value, value), "s");
  return static_cast<char>(value);
}

static char TakeEscaped(std::string_view s, std::size_t& at) {
  if (at == s.size()) throw ArgumentError("trailing backslash");
  if (IsOctal(s[at])) return TakeOctal(s, at);
  const char c = TakePrintable(s, at);
  const std::size_t control = controlLetters.find(c);
  return control == controlLetters.npos ? c : controls[control];
}

std::string unescapeString(std::string_view s, std::size_t start, std::size_t end) {
  s = s.substr(0, end);
  std::string text;
  for (std::size_t at = start; at < s.size();) {
    text += s[at] == '\\' ? TakeEscaped(s, ++at) : TakePrintable(s, at);
  }
  if (!Utf8::IsValid(text)) throw ArgumentError("the escaped bytes are not valid UTF-8", "s");
  return text;
}

std::optional<std::vector<std::string>> splitString(std::string_view str, std::string_view delim) {
  std::vector<std::string> parts;
  std::string part;
  char quote = 0;  // the one that is open
  const auto endPart = [&] {
    if (!part.empty()) parts.push_back(std::exchange(part, {}));
  };
  for (std::size_t i = 0; i < str.size(); ++i) {
    const char c = str[i];
    const char next = i + 1 < str.size() ? str[i + 1] : '\0';
    if (c == '\\' && IsQuote(next) && (!quote || next == quote)) {
      part += next;
      ++i;
    } else if (quote ? c == quote : IsQuote(c)) {
      quote = quote ? '\0' : c;
    } else if (!quote && IsIn(c, delim)) {
      endPart();
    } else {
      part += c;
    }
  }
  if (quote) return {};
  endPart();
  return parts;
}

std::int32_t checkQuote(std::string_view s, std::size_t start) {
  if (!IsQuote(s.at(start))) return 0;
  std::size_t end = s.find(s[start], start + 1);
  while (end != s.npos && s[end - 1] == '\\') end = s.find(s[start], end + 1);
  return end == s.npos ? -1 : static_cast<std::int32_t>(end);
}

bool match(std::string_view s, std::string_view pat, bool emptyMatch) {
  const std::size_t star = pat.find('*');
  if (star == pat.npos) return s == pat;
  return s.size() >= pat.size() - (emptyMatch ? 1 : 0) && s.starts_with(pat.substr(0, star)) &&
         s.ends_with(pat.substr(star + 1));
}

}  // namespace RpcUtilInternal::StringUtil
