/*
 * Checks the text helpers: formatting with numbered places, splitting, regular expressions, random
 * strings, and the compressed form in which texts are stored. Much of it is about UTF-8, where
 * widths, separators and patterns must count characters and not bytes. Wrong formats and patterns
 * throw, while a pattern that takes too long counts as no match.
 */
#include "core/util/StringUtil.h"

#include "base/Bytes.h"
#include "core/util/StringTable.h"
#include "core/util/Utility.h"
#include "engine/World.h"

#include <gtest/gtest.h>

#include <regex>

namespace {

using Lines = std::vector<std::string>;

TEST(StringUtilTest, ValuesStandInTheirPlaces) {
  EXPECT_EQ(StringUtil::Format("{0} of {1:N0}", 3, 12345), "3 of 12,345");
  EXPECT_EQ(StringUtil::Format("{1}{0}{1}", "a", std::string("b")), "bab");
  // é is two bytes but one character, so three spaces fill it up to four. 2.25 lies exactly
  // between two results and is rounded up.
  EXPECT_EQ(StringUtil::Format("[{0,4}|{0,-4}|{1,6:F1}]", "é", 2.25), "[   é|é   |   2.3]");
  // Without arguments the text stays as it is; with them, doubled braces become single ones.
  EXPECT_EQ(StringUtil::Format("{{0}}"), "{{0}}");
  EXPECT_EQ(StringUtil::Format("{{0}} {0}", true), "{0} True");
  // An enum value without a name is written as its number.
  EXPECT_EQ(StringUtil::Format("{0} {1}", Langauge::English, static_cast<Langauge>(9)), "English 9");
  World world;
  EXPECT_EQ(StringUtil::ToUTF8Format("{0}|{1}|\x80", SceneObject::Create("door"), Ref<SceneObject>()), "door||\uFFFD");
  EXPECT_EQ(StringUtil::Format("{0:HH:mm}", DateTime(2020, 1, 2, 3, 4)), "03:04");
  // There is one argument, so 0 is the only valid index. A huge width is refused rather than
  // filled with spaces.
  for (const char* wrong : {"{1}", "{", "}", "{x}", "{0", "{-1}", "{0,x}", "{0,99999999}"}) {
    EXPECT_THROW(StringUtil::Format(wrong, 1), std::invalid_argument) << wrong;
  }
}

// What would only be read as a bool or a number, or be gone before it is read, doesn't compile.
static_assert(!std::is_constructible_v<FormatArgument, const std::string*>);
static_assert(!std::is_constructible_v<FormatArgument, char>);
static_assert(!std::is_constructible_v<FormatArgument, std::string&&>);

TEST(StringUtilTest, TextsAreCutAtTheirSeparators) {
  EXPECT_EQ(StringUtil::Split("a,,b", ","), (Lines{"a", "", "b"}));
  // In a string each character separates; in an array each whole text does, so "->" cuts once.
  EXPECT_EQ(StringUtil::Split("a;b,c,", ";,"), (Lines{"a", "b", "c", ""}));
  EXPECT_EQ(StringUtil::Split("", ","), Lines{});
  constexpr std::string_view texts[] = {"->", "-"};
  EXPECT_EQ(StringUtil::Split("a->b-c", texts), (Lines{"a", "b", "c"}));
  EXPECT_EQ(StringUtil::Split("귀·나", "·,"), (Lines{"귀", "나"}));  // they share a byte
  Lines output{"x"};
  EXPECT_EQ(StringUtil::Explode("a,,b", ",", output), 3u);
  EXPECT_EQ(StringUtil::Split("", ",", output), 0u);
  // Both calls append and keep what was there; Explode leaves out the empty piece.
  EXPECT_EQ(output, (Lines{"x", "a", "b"}));
  EXPECT_EQ(StringUtil::GetPath("/a/b/c", 1), "a/b");
  // Taking away as many parts as there are, or more, leaves nothing.
  EXPECT_EQ(StringUtil::GetPath("a/b/c", 3), "");
  EXPECT_EQ(StringUtil::GetPath("a/b/c", 4), "");
}

TEST(StringUtilTest, PatternsKnowCharactersAndGiveUpInTime) {
  EXPECT_TRUE(StringUtil::MatchRegex("xé一y", "^x..y$"));
  EXPECT_TRUE(StringUtil::MatchRegex("나 쁜\u3000말", "^\\w \\w\\s\\w$"));
  EXPECT_TRUE(StringUtil::MatchRegex("bad \x80", "bad"));  // a broken byte hides nothing
  EXPECT_TRUE(StringUtil::MatchRegex("a\x80", "[^a-z]+?"));
  // The lazy pattern takes one digit at a time, and $0 in the replacement is plain text.
  EXPECT_EQ(StringUtil::ReplaceRegex("a1b22", "$0", "[0-9]+?"), "a$0b$0$0");
  // The empty match is found before and after é, but not between its two bytes.
  EXPECT_EQ(StringUtil::ReplaceRegex("é", "-", "x*"), "-é-");
  EXPECT_THROW(StringUtil::MatchRegex("a", "("), std::invalid_argument);
  // Trying each way to divide 40 letters among the groups would practically never end.
  EXPECT_FALSE(StringUtil::MatchRegex(std::string(40, 'a') + "b", "^(a+)+$"));
  EXPECT_TRUE(StringUtil::HasEmail("some.one@mail.example.org"));
  EXPECT_FALSE(StringUtil::HasEmail("some one@example.org"));
  EXPECT_FALSE(StringUtil::HasID(" .,"));
  EXPECT_TRUE(StringUtil::HasID("a b"));
  EXPECT_EQ(StringUtil::UTF8EscapeURL("a b&é"), "a%20b%26%C3%A9");
}

TEST(StringUtilTest, PasswordsHaveTheirForm) {
  for (int i = 0; i < 50; ++i) {
    EXPECT_TRUE(std::regex_match(StringUtil::RandomPassword(), std::regex("[a-z]{4}[1-9][0-9]{3}[A-Z]{2}")));
  }
  EXPECT_NE(StringUtil::RandomString(20, true), StringUtil::RandomString(20, true));
}

TEST(UtilityTest, StoredTextsComeBack) {
  EXPECT_EQ(Utility::Compress(""), "QlpoORdyRThQkAAAAAA=");
  EXPECT_EQ(Utility::Decompress("QlpoORdyRThQkAAAAAA="), "");
  const std::string stored = Utility::Compress("<face nose=\"é\"/>");
  EXPECT_TRUE(stored.starts_with("QlpoOTFBWSZTW"));
  // The stored form keeps no characters beyond ASCII: é comes back as a question mark.
  EXPECT_EQ(Utility::Decompress(stored), "<face nose=\"?\"/>");
  EXPECT_EQ(Utility::Decompress("YWJjZGVm"), "");
  EXPECT_THROW(Utility::Decompress(""), DataError);
  EXPECT_THROW(Utility::Decompress(stored.substr(0, 24)), DataError);
  EXPECT_EQ(Utility::ValueOfRate(7, 50), 4);
  // Halves go up for whole numbers: 3.5 becomes 4 and -3.5 becomes -3.
  EXPECT_EQ(Utility::ValueOfRate(-7, 50), -3);
  EXPECT_EQ(Utility::ValueOfRate(7.0f, 50), 3.5f);
}

}  // namespace
