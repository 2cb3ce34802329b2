#pragma once
#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// An argument that a text function can't work with.
struct ArgumentError : std::invalid_argument {
  explicit ArgumentError(const std::string& text, std::string_view parameter = {})
      : std::invalid_argument(text), parameter(parameter) {}
  std::string_view parameter;  // its name, where one argument is to blame
};

// Texts of identities, proxies, endpoints and settings. Delimiters, quotes and special characters are ASCII.
namespace RpcUtilInternal::StringUtil {

// Printable ASCII that `unescapeString` turns back. What is in `special` gets a backslash in front.
std::string escapeString(std::string_view s, std::string_view special = {});
// The text with its control characters escaped. So whoever sent it can't write lines of its own into a log.
std::string escapeControls(std::string_view s);
// The part from `start` to `end`. Throws ArgumentError for what `escapeString` could not have written.
std::string unescapeString(std::string_view s, std::size_t start = 0, std::size_t end = std::string_view::npos);

// The parts between delimiters, without empty ones. Quotes hold a part together; none when one isn't closed.
std::optional<std::vector<std::string>> splitString(std::string_view str, std::string_view delim);

// Where the quote that begins at `start` ends: 0 when none begins there, -1 when it doesn't end.
std::int32_t checkQuote(std::string_view s, std::size_t start);

// Whether `s` is like `pat`, whose first '*' stands for any characters: at least one, unless `emptyMatch`.
bool match(std::string_view s, std::string_view pat, bool emptyMatch);

}  // namespace RpcUtilInternal::StringUtil
