/*
 * Wraps PCRE2 for searching and replacing in UTF-8 text. The constructor compiles the pattern
 * once; `IsIn` and `Replace` repair their input and then go through `Find`, which relies on valid
 * text. The match data and `gaveUp` are shared by these const methods, so one `Regex` must not be
 * used by two threads at once.
 */
#include "base/Regex.h"

#include "base/Utf8.h"

// Must come before pcre2.h, which uses it to choose the functions behind its general names.
#define PCRE2_CODE_UNIT_WIDTH 8
#include <fmt/format.h>
#include <pcre2.h>
#include <stdexcept>

struct Regex::Compiled {
  // Stays the first member: `match` is made from it, and members are initialised in this order.
  pcre2_code* code;
  pcre2_match_context* context = pcre2_match_context_create(nullptr);
  pcre2_match_data* match = pcre2_match_data_create_from_pattern(code, nullptr);
  bool gaveUp = false;

  ~Compiled() {
    pcre2_match_data_free(match);
    pcre2_match_context_free(context);
    pcre2_code_free(code);
  }

  // The place of the next match from `start` on; false when there is none. The text must be valid.
  bool Find(std::string_view text, std::size_t start, std::size_t& begin, std::size_t& end) {
    const int count = pcre2_match(code, reinterpret_cast<PCRE2_SPTR>(text.data()), text.size(), start,
                                  PCRE2_NO_UTF_CHECK, match, context);
    // An error, such as reaching the match limit, is told apart from finding nothing, though both
    // return false.
    gaveUp = count < 0 && count != PCRE2_ERROR_NOMATCH;
    if (count < 0) return false;
    begin = pcre2_get_ovector_pointer(match)[0];
    end = pcre2_get_ovector_pointer(match)[1];
    return true;
  }
};

Regex::Regex(std::string_view pattern) {
  int error = 0;
  std::size_t place = 0;
  pcre2_code* code = pcre2_compile(reinterpret_cast<PCRE2_SPTR>(pattern.data()), pattern.size(), PCRE2_UTF | PCRE2_UCP,
                                   &error, &place, nullptr);
  if (!code) {
    unsigned char text[200];
    pcre2_get_error_message(error, text, sizeof text);
    throw std::invalid_argument(
        fmt::format("'{}' is no regular expression: {} at {}.", pattern, reinterpret_cast<const char*>(text), place));
  }
  compiled_.reset(new Compiled{code});
  // Bounds the backtracking, so a costly pattern ends in an error instead of running on.
  pcre2_set_match_limit(compiled_->context, 100'000);
}

Regex::~Regex() = default;
Regex::Regex(Regex&&) noexcept = default;

bool Regex::IsIn(std::string_view text) const {
  std::size_t begin = 0, end = 0;
  return compiled_->Find(Utf8::Repair(text), 0, begin, end);
}

// Speaks of the latest search only, as each `Find` sets it anew.
bool Regex::GaveUp() const { return compiled_->gaveUp; }

// The replacement is inserted as it is, without group references. If a search gives up, the rest
// of the text stays unchanged.
std::string Regex::Replace(std::string_view input, std::string_view replacement) const {
  const std::string text = Utf8::Repair(input);
  std::string result;
  std::size_t done = 0;
  for (std::size_t from = 0, begin = 0, end = 0; from <= text.size() && compiled_->Find(text, from, begin, end);) {
    result.append(text, done, begin - done).append(replacement);
    done = end;
    from = end;
    if (begin == end) {  // an empty match: go on behind the next character
      // Steps over continuation bytes, as a search must not start within a character. Replacing x*
      // by - in "ab" matches emptily at 0, 1 and 2 and gives -a-b-.
      do ++from;
      while (from < text.size() && (text[from] & 0xC0) == 0x80);
    }
  }
  return result.append(text, std::min(done, text.size()));
}
