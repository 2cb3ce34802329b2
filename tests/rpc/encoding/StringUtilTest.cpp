/*
 * Checks escaping, splitting, quote search and pattern matching on texts, mostly through tables of
 * inputs with expected results. Escaped texts go through unescapeString again and must come back
 * equal, which ties the two functions together.
 */
#include "rpc/encoding/StringUtil.h"

#include <gtest/gtest.h>

using namespace RpcUtilInternal::StringUtil;
using Parts = std::vector<std::string>;

TEST(StringUtil, EscapedTextsArePrintableAndComeBack) {
  const struct {
    std::string text;
    std::string_view special;
    std::string escaped;
  } cases[] = {
      {"a\né", "", R"(a\n\303\251)"},
      {"a/b", "/", R"(a\/b)"},
      {"a/b", "", "a/b"},
      {"\b\t\f\r\"'\\", "\\", R"(\b\t\f\r\"\'\\)"},
      {"\x7F\x01\v", "", R"(\177\001\013)"},
      {std::string("\0a", 2), "", R"(\000a)"},
      {"검 𝄞", "", R"(\352\262\200 \360\235\204\236)"},
  };
  for (const auto& [text, special, escaped] : cases) {
    EXPECT_EQ(escapeString(text, special), escaped);
    EXPECT_EQ(unescapeString(escaped), text);
  }
  EXPECT_EQ(escapeString("\xFF"), R"(\357\277\275)") << "what is no text becomes a replacement character";
  EXPECT_THROW(escapeString("a", "\t"), ArgumentError);
}

TEST(StringUtil, UnescapesWhatOthersWrite) {
  EXPECT_EQ(unescapeString(R"(\q)"), "q");
  EXPECT_EQ(unescapeString(R"(\0a\12b)"), std::string("\0a\nb", 4));
  EXPECT_EQ(unescapeString(R"(cat/na\/me)", 4), "na/me");
  EXPECT_EQ(unescapeString(R"(cat/name)", 0, 3), "cat");
}

// The ordinal is that of the code point, not of a byte: é gives 233, though its first UTF-8 byte
// is 195.
TEST(StringUtil, RefusedEscapesNameTheirFault) {
  const std::pair<std::string_view, std::string_view> cases[] = {
      {R"(\400)", R"(octal value \400 (256) is out of range)"},
      {R"(a\)", "trailing backslash"},
      {"é", "first character is not a printable ASCII character (ordinal 233)"},
      {"ab\t", "character after `ab' is not a printable ASCII character (ordinal 9)"},
      {R"(\377)", "the escaped bytes are not valid UTF-8"},
  };
  for (const auto& [text, fault] : cases) {
    try {
      unescapeString(text);
      ADD_FAILURE() << text;
    } catch (const ArgumentError& error) {
      EXPECT_EQ(error.what(), fault);
    }
  }
}

// Empty parts are dropped, so a lone comma gives an empty list, while an open quote gives no list
// at all. Within double quotes \' keeps its backslash; within single quotes it becomes a plain
// quote.
TEST(StringUtil, SplitsAtDelimitersOutsideOfQuotes) {
  const std::pair<std::string_view, std::optional<Parts>> cases[] = {
      {"a,,b", Parts{"a", "b"}},
      {"'a,b',c", Parts{"a,b", "c"}},
      {R"("it's",'a\'b',\"c\")", Parts{"it's", "a'b", "\"c\""}},
      {R"("a\'b",c\d)", Parts{R"(a\'b)", R"(c\d)"}},
      {",", Parts{}},
      {"'a,b", {}},
  };
  for (const auto& [text, parts] : cases) EXPECT_EQ(splitString(text, ","), parts) << text;
}

TEST(StringUtil, FindsTheEndOfAQuote) {
  // The result is the index of the closing quote, 0 if no quote stands at the start, and -1 if the
  // quote is never closed.
  EXPECT_EQ(checkQuote(R"('ab\'c')", 0), 6);
  EXPECT_EQ(checkQuote("ab", 0), 0);
  EXPECT_EQ(checkQuote("'ab", 0), -1);
  EXPECT_EQ(checkQuote(R"(x "a'" )", 2), 5);
}

// Only the first star is a wildcard, so ** matches a* with its second star taken literally. The
// parts around the star may not overlap in the text: aba can't supply both ab and ba. The last
// flag tells whether the star may stand for nothing.
TEST(StringUtil, OneStarMatchesAnything) {
  const struct {
    std::string_view text, pattern;
    bool matches, matchesEmpty;
  } cases[] = {{"abc", "a*c", true, true},    {"ac", "a*c", false, true},     {"abc", "abc", true, true},
               {"abcd", "abc", false, false}, {"aba", "ab*ba", false, false}, {"a*", "**", true, true},
               {"abc", "b*", false, false}};
  for (const auto& [text, pattern, matches, matchesEmpty] : cases) {
    EXPECT_EQ(match(text, pattern, false), matches) << text << " " << pattern;
    EXPECT_EQ(match(text, pattern, true), matchesEmpty) << text << " " << pattern;
  }
}
