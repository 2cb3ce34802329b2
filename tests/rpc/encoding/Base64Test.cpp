#include "rpc/encoding/Base64.h"

#include <gtest/gtest.h>

using namespace RpcUtilInternal;

static std::optional<std::string> Decoded(std::string_view text) {
  const auto bytes = Base64::decode(text);
  if (!bytes) return {};
  return std::string(bytes->begin(), bytes->end());
}

TEST(Base64, IsWrittenInLines) {
  const std::pair<std::string, std::string> cases[] = {
      {"", ""},
      {"a", "YQ=="},
      {"ab", "YWI="},
      {"abc", "YWJj"},
      {std::string(57, '\0'), std::string(76, 'A')},
      {std::string(58, '\0'), std::string(76, 'A') + "\r\nAA=="},
      {std::string(115, '\0'), std::string(76, 'A') + "\r\n" + std::string(76, 'A') + "\r\nAA=="},
  };
  for (const auto& [bytes, text] : cases) {
    EXPECT_EQ(Base64::encode(ToBytes(bytes)), text);
    if (!bytes.empty()) EXPECT_EQ(Decoded(text), bytes);
  }
}

TEST(Base64, IsReadLeniently) {
  EXPECT_EQ(Decoded("YW Jj\r\n"), "abc");
  EXPECT_EQ(Decoded("YQ"), std::string("a\0\0", 3));
  EXPECT_EQ(Decoded("+/+/"), "\xFB\xFF\xBF");
  EXPECT_EQ(Decoded("!!"), std::nullopt);
}
