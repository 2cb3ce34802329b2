/*
 * Compares the engine's vector, rotation, angle, smoothing, conversion and random helpers with
 * results worked out by hand. Vectors go through ExpectNear, which accepts a distance below 0.001,
 * while plain numbers are compared exactly or with a tolerance of their own. The tests share only
 * the three constant axes, with y up and z forward, so they can run in any order.
 */
#include "engine/Math.h"

#include "base/Random.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdint>
#include <limits>

namespace {

constexpr Vector3 kRight{1, 0, 0}, kUp{0, 1, 0}, kForward{0, 0, 1};

std::string Text(const Vector3& v) {
  return std::to_string(v.x) + " " + std::to_string(v.y) + " " + std::to_string(v.z);
}

// Equal to what a person reads off.
void ExpectNear(const Vector3& actual, const Vector3& expected) {
  // The distance joins the errors of all three axes, and a distance that is not a number fails as
  // well.
  EXPECT_LT(Distance(actual, expected), 0.001f) << Text(actual) << " instead of " << Text(expected);
}

TEST(MathTest, RotationsTurnAsAPlayerSeesThem) {
  ExpectNear(FromEuler({0, 90, 0}) * kForward, kRight);  // yaw turns right
  ExpectNear(FromEuler({90, 0, 0}) * kForward, -kUp);    // pitch looks down
  ExpectNear(FromEuler({0, 0, 90}) * kRight, kUp);
  ExpectNear(FromEuler({90, 90, 0}) * kForward, -kUp);  // first the pitch, then the yaw
  ExpectNear(FromEuler({0, 90, 90}) * kRight, kUp);     // first the roll, then the yaw
  // Without parentheses the right side multiplies the two rotations first, so a product must turn
  // by its right factor first.
  ExpectNear(FromAngleAxis(90, kUp) * (FromAngleAxis(90, kRight) * kForward),
             FromAngleAxis(90, kUp) * FromAngleAxis(90, kRight) * kForward);
  ExpectNear(Inverse(FromEuler({10, 20, 30})) * (FromEuler({10, 20, 30}) * kUp), kUp);
}

TEST(MathTest, AnglesReadBackAsTheyWereGiven) {
  // Angles come back from 0 up to 360, hence 350 and not -10. At pitches of 90 and 270 yaw and
  // roll turn about the same axis, so those cases give a roll of 0.
  for (const Vector3& angles :
       {Vector3{0, 0, 0}, Vector3{10, 20, 30}, Vector3{350, 180, 270}, Vector3{90, 40, 0}, Vector3{270, 300, 0}}) {
    ExpectNear(ToEuler(FromEuler(angles)), angles);
  }
}

TEST(MathTest, ALookRotationLooksThatWay) {
  const Quaternion keep = FromEuler({0, 45, 0});
  ExpectNear(LookRotation({2, 0, 0}, keep) * kForward, kRight);
  ExpectNear(LookRotation(Normalize(Vector3{1, 2, 3}), keep) * kForward, Normalize(Vector3{1, 2, 3}));
  ExpectNear(LookRotation(kUp, keep) * kForward, kUp);
  // Straight down has no heading. The right axis stays the world's own here and does not take the
  // yaw of 45 degrees from keep.
  ExpectNear(LookRotation(-kUp, keep) * kRight, kRight);
  // A direction this short counts as none, so the rotation passed as the second argument comes
  // back.
  ExpectNear(LookRotation({0.000001f, 0, 0}, keep) * kForward, keep * kForward);
}

TEST(MathTest, SmallAndMissingLengthsHaveTheirRules) {
  ExpectNear(Normalize(Vector3{0.00001f, 0, 0}), {});
  ExpectNear(Normalize(Vector3{0.0001f, 0, 0}), kRight);
  // 3.000001f is a different float from 3, so equality has a tolerance, which 3.0001f exceeds.
  EXPECT_TRUE((Vector3{1, 2, 3} == Vector3{1, 2, 3.000001f}));
  EXPECT_FALSE((Vector3{1, 2, 3} == Vector3{1, 2, 3.0001f}));
  EXPECT_EQ(Angle(kUp, Vector3()), 90);
  EXPECT_FLOAT_EQ(Angle(kUp, -kUp * 7), 180);
  EXPECT_NEAR(Angle(FromEuler({0, 10, 0}), FromEuler({0, 350, 0})), 20, 0.01);
  // The fraction is limited to 1: without that, 2 + 2 * 7 would give 16.
  EXPECT_EQ(Lerp(2.0f, 4.0f, 7), 4);
  EXPECT_EQ(Lerp(0, 1, 0.5f), 0.5f);
  EXPECT_NEAR(Angle(Slerp({}, FromEuler({0, 90, 0}), 0.5f), {}), 45, 0.01);
}

// Steps of 10 degrees or a quarter of the way, worked out by hand.
TEST(MathTest, TurnsTakeTheShorterWayAndEndAtTheirGoal) {
  const Quaternion left = FromEuler({0, 350, 0}), right = FromEuler({0, 30, 0});
  // All four signs reversed describe the same rotation. An interpolation that ignored this would
  // go the long way round, 320 degrees instead of 40.
  const Quaternion sameAsRight{-right.x, -right.y, -right.z, -right.w};
  for (const Quaternion& goal : {right, sameAsRight}) {
    ExpectNear(ToEuler(Slerp(left, goal, 0.25f)), {0, 0, 0});
    ExpectNear(ToEuler(Lerp(left, goal, 0.5f)), {0, 10, 0});
    ExpectNear(ToEuler(RotateTowards(left, goal, 15)), {0, 5, 0});
    EXPECT_EQ(Angle(RotateTowards(left, goal, 41), goal), 0);
  }
  // Direction and length are interpolated apart: 45 degrees, and a length of 2 between 1 and 3.
  ExpectNear(Slerp(kForward, kRight * 3, 0.5f), Vector3{1, 0, 1} * std::sqrt(2.0f));
  // Between opposite directions the way round is open, so only the length is checked.
  EXPECT_NEAR(Length(Slerp(kForward, -kForward, 0.5f)), 1, 0.001f);
  ExpectNear(Slerp(Vector3(), kUp * 2, 0.5f), kUp);

  for (const Vector3& goal : {kRight, -kForward, Vector3{0.001f, 0, -1}, Vector3{3, -4, 5}, kForward}) {
    ExpectNear(FromTo(kForward * 2, goal) * kForward, Normalize(goal));
  }
  EXPECT_FLOAT_EQ(SignedAngle(kForward, kRight, kUp), 90);
  EXPECT_FLOAT_EQ(SignedAngle(kRight, kForward, kUp), -90);
}

TEST(MathTest, AnglesAndPhasesWrap) {
  struct Case {
    float from, to, delta, halfWay;
  };
  // 720 to -90 is -810 degrees, which wraps to -90, and half of that from 720 is 675. The result
  // is not wrapped, as 360 in the second case shows.
  for (const Case& c : {Case{10, 350, -20, 0}, {350, 10, 20, 360}, {0, 180, 180, 90}, {720, -90, -90, 675}}) {
    EXPECT_EQ(DeltaAngle(c.from, c.to), c.delta);
    EXPECT_EQ(LerpAngle(c.from, c.to, 0.5f), c.halfWay);
  }
  EXPECT_EQ(Repeat(-0.5f, 2), 1.5f);
  // In a float, -1e-9 + 2 rounds to 2, which is outside the range and has to become 0.
  EXPECT_EQ(Repeat(-1e-9f, 2), 0);  // never the length itself
  EXPECT_EQ(PingPong(2.5f, 2), 1.5f);
  EXPECT_EQ(PingPong(-0.5f, 2), 0.5f);
}

TEST(MathTest, MovementsReachTheirGoalAndStay) {
  EXPECT_EQ(MoveTowards(5, 1, 1.5f), 3.5f);
  EXPECT_EQ(MoveTowards(2, 1, 1.5f), 1);
  ExpectNear(MoveTowards(Vector3(), Vector3{3, 0, 4}, 2.5f), {1.5f, 0, 2});
  ExpectNear(MoveTowards(kUp, kUp, 0), kUp);

  // A frame of 0.1 with a smooth time of 0.2: the rest is 1 / 2.715 of what the pull leaves.
  float speed = 0;
  EXPECT_NEAR(SmoothDamp(0, 10, speed, 0.2f, 0.1f), 10 - 20 / 2.715f, 0.0001f);
  EXPECT_NEAR(speed, 100 / 2.715f, 0.001f);

  Vector3 place, velocity;
  for (int frame = 0; frame < 10; ++frame) {
    const Vector3 last = place;
    // A top speed of 5 allows 0.5 in a frame of 0.1. The velocity is carried from call to call,
    // also into the loop without a limit.
    place = SmoothDamp(place, kRight * 10, velocity, 0.2f, 0.1f, 5);
    EXPECT_LE(Distance(last, place), 0.5f);
  }
  for (int frame = 0; frame < 100; ++frame) place = SmoothDamp(place, kRight * 10, velocity, 0.2f, 0.1f);
  ExpectNear(place, kRight * 10);
  ExpectNear(velocity, {});
}

TEST(MathTest, AFloatBecomesAWholeNumberWithinItsRange) {
  EXPECT_EQ(ToWhole<int>(-2.9f), -2);
  // C++ leaves the plain conversion of a float beyond the target's range undefined, so ToWhole
  // must limit it first.
  EXPECT_EQ(ToWhole<int>(3e9f), std::numeric_limits<int>::max());
  EXPECT_EQ(ToWhole<int>(-3e9f), std::numeric_limits<int>::min());
  EXPECT_EQ(ToWhole<std::uint8_t>(-1.0f), 0);
  EXPECT_EQ(ToWhole<std::int64_t>(std::numeric_limits<float>::infinity()), std::numeric_limits<std::int64_t>::max());
  EXPECT_EQ(ToWhole<int>(std::nanf("")), 0);
}

TEST(MathTest, RandomPointsFillTheirShape) {
  Random random(3);
  float furthest = 0;
  for (int i = 0; i < 1000; ++i) {
    EXPECT_LE(Length(PointInCircle(random, 2)), 2.0001f);
    furthest = std::max(furthest, Length(PointInSphere(random, 2)));
  }
  // In an even fill about 14 percent of the points lie beyond 1.9, since 0.95 cubed is 0.857, so a
  // thousand draws should reach there.
  EXPECT_GT(furthest, 1.9f);
  EXPECT_LE(furthest, 2.0001f);
}

}  // namespace
