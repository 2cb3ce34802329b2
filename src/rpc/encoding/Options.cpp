#include "rpc/encoding/Options.h"

#include "base/Utf8.h"

#include <utility>

namespace RpcUtilInternal::Options {

namespace {

constexpr std::u32string_view separators = U" \t\n";
constexpr std::u32string_view blanks =
    U" \t\n\r\v\f\u0085\u00A0\u1680\u2000\u2001\u2002\u2003\u2004\u2005\u2006\u2007\u2008\u2009\u200A\u2028\u2029"
    U"\u202F\u205F\u3000";

bool IsIn(char32_t c, std::u32string_view set) { return set.find(c) != set.npos; }

// Its value in any base up to 16, or 16 when it is no digit.
unsigned Digit(char32_t c) {
  constexpr std::u32string_view digits = U"0123456789abcdefABCDEF";
  const std::size_t digit = digits.find(c);
  return digit == digits.npos ? 16 : static_cast<unsigned>(digit < 16 ? digit : digit - 6);
}

class Splitter {
 public:
  explicit Splitter(std::u32string_view line) : rest_(line) {}

  std::vector<std::string> Split() {
    while (!rest_.empty()) {
      const char32_t c = Take();
      if (c == '\\') {
        Escape();
      } else if (c == '\'') {
        SingleQuote();
      } else if (c == '"') {
        DoubleQuote();
      } else if (c == '$' && rest_.starts_with('\'')) {
        Take();
        ANSIQuote();
      } else if (IsIn(c, separators)) {
        EndArgument();
        while (IsIn(rest_.front(), separators)) Take();  // the line doesn't end with one
      } else {
        argument_ += c;
      }
    }
    EndArgument();
    return std::move(arguments_);
  }

 private:
  char32_t Take() {
    const char32_t c = rest_.front();
    rest_.remove_prefix(1);
    return c;
  }

  void EndArgument() { arguments_.push_back(Utf8::FromCharacters(std::exchange(argument_, {}))); }

  void Escape() {
    if (rest_.empty()) return;
    const char32_t c = Take();
    if (c == '\n') return;
    if (!IsIn(c, U" $'\"")) argument_ += '\\';
    argument_ += c;
  }

  void SingleQuote() {
    const std::size_t end = rest_.find('\'');
    if (end == rest_.npos) throw BadQuote("missing closing single quote");
    argument_ += rest_.substr(0, end);
    rest_.remove_prefix(end + 1);
  }

  void DoubleQuote() {
    while (!rest_.empty()) {
      const char32_t c = Take();
      if (c == '"') return;
      const bool isEscape = c == '\\' && !rest_.empty() && IsIn(rest_.front(), U"\"\\\n");
      argument_ += isEscape ? Take() : c;
    }
    throw BadQuote("missing closing double quote");
  }

  void ANSIQuote() {
    while (!rest_.empty()) {
      const char32_t c = Take();
      if (c == '\'') return;
      if (c != '\\') {
        argument_ += c;
      } else if (!rest_.empty()) {
        ANSIEscape();
      }
    }
    throw BadQuote("unterminated $' quote");
  }

  void ANSIEscape() {
    constexpr std::u32string_view letters = U"abefnrtv\\'";
    constexpr std::u32string_view meanings = U"\a\b\x1B\f\n\r\t\v\\'";
    if (Digit(rest_.front()) < 8) {
      argument_ += Number(8, 3);
      return;
    }
    const char32_t c = Take();
    if (const std::size_t letter = letters.find(c); letter != letters.npos) {
      argument_ += meanings[letter];
    } else if (c == 'x' && !rest_.empty() && Digit(rest_.front()) < 16) {
      argument_ += Number(16, 2);
    } else if (c == 'c' && !rest_.empty()) {
      Control(Take());
    } else {
      argument_ += {U'\\', c};
    }
  }

  char32_t Number(unsigned base, int digits) {
    char32_t value = 0;
    for (; digits > 0 && !rest_.empty() && Digit(rest_.front()) < base; --digits) value = value * base + Digit(Take());
    return value;
  }

  // What a key gives together with Control.
  void Control(char32_t key) {
    const char32_t upper = key >= 'a' && key <= 'z' ? key - 'a' + 'A' : key;
    if (upper >= '@' && upper <= '_') {
      argument_ += upper - '@';
    } else {
      argument_ += {U'\\', U'c', key};
    }
  }

  std::u32string_view rest_;
  std::u32string argument_;
  std::vector<std::string> arguments_;
};

}  // namespace

std::vector<std::string> split(std::string_view line) {
  const std::u32string characters = Utf8::ToCharacters(line);
  const std::size_t begin = characters.find_first_not_of(blanks);
  if (begin == characters.npos) return {};
  const std::size_t end = characters.find_last_not_of(blanks) + 1;
  return Splitter(std::u32string_view(characters).substr(begin, end - begin)).Split();
}

}  // namespace RpcUtilInternal::Options
