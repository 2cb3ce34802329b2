/*
 * Checks how a Guid becomes a non-negative long, int or short, how elements are picked at random
 * and how times are written. The number tests build a Guid from a chosen number, so that the
 * results can be worked out by hand, while the random ones check only what holds for every draw.
 */
#include "core/util/GuidExtension.h"

#include <gtest/gtest.h>

#include <limits>
#include <vector>

namespace {

using namespace Rpc::Extensions;

// The low byte comes first; byte 15 keeps even number 0 from giving the empty Guid, which is drawn
// anew.
Guid WithNumber(std::int64_t number) {
  Guid guid;
  for (std::size_t i = 0; i < 8; ++i) guid.bytes[i] = static_cast<std::uint8_t>(number >> 8 * i);
  guid.bytes[15] = 1;
  return guid;
}

TEST(GuidExtensionTest, NumbersStayInTheirRange) {
  struct Case {
    std::int64_t guid, asLong;
    std::int32_t asInt;
    std::int16_t asShort;
  };
  constexpr std::int64_t lowest = std::numeric_limits<std::int64_t>::min();
  for (const Case& c : {Case{5, 5, 5, 5},
                        {-5, 5, 5, 5},
                        {0x7fffffff, 0x7fffffff, 0, 1},  // 2^31 - 1 is 2 * 2^30 - 1, and 2^15 counts as 1
                        {0x10000, 0x10000, 0x10000, 2},
                        {lowest, 1, 2, 8}}) {
    EXPECT_EQ(GuidExtension::ToLong(WithNumber(c.guid)), c.asLong);
    EXPECT_EQ(GuidExtension::ToInt(WithNumber(c.guid)), c.asInt);
    EXPECT_EQ(GuidExtension::ToShort(WithNumber(c.guid)), c.asShort);
  }
}

TEST(GuidExtensionTest, EmptyAndTakenOnesAreDrawnAnew) {
  EXPECT_NE(GuidExtension::ToLong(Guid()), GuidExtension::ToLong(Guid()));
  const std::vector<std::int16_t> taken{5, 6};
  EXPECT_GT(GuidExtension::ToShort(WithNumber(7), taken), 6);
  const std::int16_t other = GuidExtension::ToShort(WithNumber(5), taken);
  EXPECT_TRUE(other >= 0 && other != 5 && other != 6);
}

TEST(GuidExtensionTest, PicksEveryElement) {
  const std::vector<int> list{1, 2, 4};
  int seen = 0;
  // The elements are single bits, so 7 means that each was drawn.
  for (int i = 0; i < 200; ++i) seen |= GuidExtension::RandomValue(list);
  EXPECT_EQ(seen, 7);
  EXPECT_THROW(GuidExtension::RandomIndex(std::vector<int>()), std::invalid_argument);
}

TEST(GuidExtensionTest, TimesAreCutToFiveDigits) {
  // 0.1234567 seconds would end in 12346 if it were rounded.
  EXPECT_EQ(GuidExtension::ToNormalString(DateTime(2016, 3, 5, 7, 8, 9) + TimeSpan(1234567)),
            "2016-03-05 07:08:09.12345");
}

}  // namespace
