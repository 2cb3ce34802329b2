/*
 * Checks that structures compare and hash by their contents, and where this differs from comparing
 * plain floats or raw bytes.
 */
#include "protocol/Room.h"
#include "rpc/encoding/HashUtil.h"

#include <gtest/gtest.h>
#include <limits>

using namespace ChannelSlice;
using RpcInternal::HashUtil::GetHashCode;

TEST(Structures, AreEqualMemberByMember) {
  const AnimatorParams absent;
  // The list is present but empty, while the default above leaves it absent. Equality and hash
  // both keep the two apart.
  const AnimatorParams empty{std::vector<AnimatorBitsParam>()};
  const AnimatorParams one{{AnimatorBitsParam{5}}};
  EXPECT_EQ(one, AnimatorParams{{AnimatorBitsParam{5}}});
  EXPECT_EQ(GetHashCode(one), GetHashCode(AnimatorParams{{AnimatorBitsParam{5}}}));
  EXPECT_NE(one, AnimatorParams{{AnimatorBitsParam{6}}});
  EXPECT_NE(absent, empty);
  EXPECT_NE(GetHashCode(absent), GetHashCode(empty));

  constexpr float none = std::numeric_limits<float>::quiet_NaN();
  // With the plain operator a NaN differs from itself, and a comparison of bytes would separate
  // the two zeros.
  EXPECT_EQ(AnimatorFloatParam{none}, AnimatorFloatParam{none});
  EXPECT_EQ(AnimatorFloatParam{0.0f}, AnimatorFloatParam{-0.0f});
  EXPECT_NE(AnimatorFloatParam{none}, AnimatorFloatParam{0.0f});
}
