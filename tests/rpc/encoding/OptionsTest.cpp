/*
 * Holds Options::split to shell rules for blanks, quotes, backslashes and $'...' escapes. One
 * table gives lines with the arguments they must yield, the other gives lines whose quote stays
 * open, with the text of the BadQuote they must raise.
 */
#include "rpc/encoding/Options.h"

#include <gtest/gtest.h>

using namespace RpcUtilInternal;
using Arguments = std::vector<std::string>;

TEST(Options, SplitsLikeAShell) {
  const std::pair<std::string_view, Arguments> cases[] = {
      {"  a  b\tc  ", {"a", "b", "c"}},
      {"\u3000 ", {}},
      {R"(a 'b c' "d e")", {"a", "b c", "d e"}},
      {"a ''", {"a", ""}},
      {R"(--name='검 "1"'x)", {R"(--name=검 "1"x)"}},
      {R"(\q a\ b \$\'\" c\)", {R"(\q)", "a b", "$'\"", "c"}},
      {"a\\\nb $c", {"ab", "$c"}},
      {R"("\"\\\n")", {R"("\\n)"}},
      {R"('\n')", {R"(\n)"}},
      {R"($'\x41\101\cA')", {"AA\x01"}},
      {R"($'\x4g\xg\1234\777\c[\c1\q\'\e')", {"\x04g\\xgS4\u01FF\x1B\\c1\\q'\x1B"}},
  };
  for (const auto& [line, arguments] : cases) EXPECT_EQ(Options::split(line), arguments) << line;
}

TEST(Options, RefusesAnOpenQuote) {
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"'abc", "missing closing single quote"}, {R"(a "b\)", "missing closing double quote"},
      {R"($'a\)", "unterminated $' quote"},     {R"($'\c)", "unterminated $' quote"},
      {R"($'\x)", "unterminated $' quote"},
  };
  for (const auto& [line, fault] : cases) {
    try {
      Options::split(line);
      // Reached only when split returns without throwing; the failure is recorded and the
      // remaining rows still run.
      ADD_FAILURE() << line;
    } catch (const Options::BadQuote& error) {
      EXPECT_EQ(error.what(), fault);
    }
  }
}
