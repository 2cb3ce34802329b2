#pragma once
#include "base/DateTime.h"
#include "base/Members.h"
#include "engine/Forward.h"

#include <initializer_list>
#include <source_location>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// One value for a text with numbered places. It refers to a text that it is given, which must outlive it.
class FormatArgument {
 public:
  FormatArgument(const std::string& text) : value_(std::string_view(text)) {}
  FormatArgument(std::string&& text) = delete;
  FormatArgument(std::string_view text) : value_(text) {}
  FormatArgument(const char* text) : value_(std::string_view(text)) {}
  FormatArgument(const Ref<SceneObject>& object);  // by its name
  FormatArgument(float value) : value_(value) {}
  FormatArgument(double value) : value_(value) {}
  FormatArgument(DateTime value) : value_(value) {}
  // Templates take no conversions: a pointer would become a bool, and a character its number.
  template <std::same_as<bool> Bool>
  FormatArgument(Bool value) : value_(value) {}
  template <std::integral Whole>
    requires(!std::same_as<Whole, bool> && !std::same_as<Whole, char>)
  FormatArgument(Whole value) : value_(static_cast<std::int64_t>(value)) {}
  // By its name, where the enumeration has names.
  template <class E>
    requires std::is_enum_v<E>
  FormatArgument(E value) : value_(Enumerated{&TypeFor<E>::type, static_cast<std::int64_t>(value)}) {}

  std::string ToText(std::string_view format) const;

 private:
  struct Enumerated {
    const Type* type;
    std::int64_t value;
  };
  std::variant<std::string_view, bool, std::int64_t, float, double, DateTime, Enumerated> value_;
};

// Text helpers that nearly every screen uses.
namespace StringUtil {

enum class SplitOption { None, RemoveEmptyEntries };

// Puts the values into the places of the format: {0}, {1,8} (at least 8 characters wide, -8 to the left), {2:N0} (by a
// format of Numbers or DateTime). Doubled braces stand for single ones. Without values the text stays as it is. Throws
// std::invalid_argument for a place without a value. What a player wrote is never the format.
std::string Format(std::string_view format, std::span<const FormatArgument> args);
template <class... Arguments>
std::string Format(std::string_view format, const Arguments&... args) {
  const std::initializer_list<FormatArgument> list{FormatArgument(args)...};
  return Format(format, std::span(list.begin(), list.size()));
}

// Cuts at every single character of `separator`.
std::vector<std::string> Split(std::string_view input, std::string_view separator,
                               SplitOption option = SplitOption::None);
// Cuts at every one of the texts.
std::vector<std::string> Split(std::string_view input, std::span<const std::string_view> separators,
                               SplitOption option = SplitOption::None);

// Append the parts to `output` and give its new size, or 0 where there is nothing to cut. Explode leaves out empty
// parts.
std::size_t Split(std::string_view input, std::string_view separator, std::vector<std::string>& output);
std::size_t Explode(std::string_view input, std::string_view separator, std::vector<std::string>& output);

// The text with what is no UTF-8 replaced.
std::string ToUTF8String(std::string_view text);
template <class... Arguments>
std::string ToUTF8Format(std::string_view format, const Arguments&... args) {
  return ToUTF8String(Format(format, args...));
}

bool MatchRegex(std::string_view input, std::string_view regex);
std::string ReplaceRegex(std::string_view input, std::string_view replacement, std::string_view regex);
bool HasEmail(std::string_view text);
// Whether any character is left for a name beside blanks and punctuation.
bool HasID(std::string_view text);

std::string UTF8EscapeURL(std::string_view input);

// Where the caller stands in the code, for debug logs.
std::string StringFromStackTrace(DateTime dt, std::source_location place = std::source_location::current());

// The path without its last `cuttingDepth` parts.
std::string GetPath(std::string_view fullPath, std::size_t cuttingDepth);

std::string RandomString(int length, bool lowerCase);
// Four small letters, four digits, two capital letters.
std::string RandomPassword();

}  // namespace StringUtil
