/*
 * Builds the filled text letter by letter. Only a single digit between braces is a place; a digit
 * without a name, like {5} with two names, is copied unchanged.
 */
#include "battle/character/NoticeText.h"

std::string NoticeText(std::string_view text, std::initializer_list<std::string_view> names) {
  std::string filled;
  while (!text.empty()) {
    const std::size_t place = text.size() > 2 && text[0] == '{' && text[2] == '}' ? text[1] - '0' : names.size();
    if (place >= names.size()) {
      filled += text[0];
      text.remove_prefix(1);
      continue;
    }
    // Replacing '<' keeps a name from opening a tag.
    for (const char letter : names.begin()[place]) letter == '<' ? filled += "‹" : filled += letter;
    text.remove_prefix(3);
  }
  return filled;
}
