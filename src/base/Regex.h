#pragma once
#include <memory>
#include <string>
#include <string_view>

// A regular expression over UTF-8 text; what is malformed in the text counts as U+FFFD. Patterns come from data files
// and run on what players type, so a search that takes too many steps gives up and counts as no match.
class Regex {
 public:
  // Throws std::invalid_argument for a pattern that is none.
  explicit Regex(std::string_view pattern);
  ~Regex();
  Regex(Regex&&) noexcept;

  // Whether it matches anywhere in the text.
  bool IsIn(std::string_view text) const;
  // The text with every match replaced; the replacement stands as it is.
  std::string Replace(std::string_view text, std::string_view replacement) const;
  // Whether the last search gave up. Whoever knows the pattern's origin logs it.
  bool GaveUp() const;

 private:
  struct Compiled;
  std::unique_ptr<Compiled> compiled_;
};
