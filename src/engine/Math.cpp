/*
 * Computes rotations, interpolations, angles and random points for the engine's value types, and
 * builds their type descriptions from member tables. Rotations are quaternions of length 1, where
 * q and -q mean the same turn; several functions look at a sign or take an absolute value for that
 * reason. Sines, cosines and their inverses all go through four small wrappers that work in
 * radians, with degrees converted around them. Zero vectors are caught early, since they give no
 * direction.
 */
#include "engine/Math.h"

#include "base/Random.h"

#include <glm/gtc/quaternion.hpp>

namespace Engine {

static constexpr Member vector2Members[] = MEMBERS(Vector2, x, y);
static constexpr Member vector3Members[] = MEMBERS(Vector3, x, y, z);
static constexpr Member quaternionMembers[] = MEMBERS(Quaternion, x, y, z, w);
static constexpr Member colorMembers[] = MEMBERS(Color, r, g, b, a);
static constexpr Member rectMembers[] = MEMBERS(Rect, x, y, width, height);

// constinit has these filled in at compile time, so they are ready before any initializer that
// runs at program start.
constinit const Type Vector2::type = StructType<Vector2>(vector2Members);
constinit const Type Vector3::type = StructType<Vector3>(vector3Members);
constinit const Type Quaternion::type = StructType<Quaternion>(quaternionMembers);
constinit const Type Color::type = StructType<Color>(colorMembers);
constinit const Type Rect::type = StructType<Rect>(rectMembers);

namespace {

// The C library rounds its 32-bit functions differently from device to device. The 64-bit ones, cut back to 32 bits,
// give the same rotations everywhere.
float Sin(float radians) { return static_cast<float>(std::sin(static_cast<double>(radians))); }
float Cos(float radians) { return static_cast<float>(std::cos(static_cast<double>(radians))); }
// Rounding can put the dot product of two unit vectors slightly above 1, where acos gives no
// number; hence the clamp.
float Acos(float cosine) { return static_cast<float>(std::acos(static_cast<double>(Clamp(cosine, -1, 1)))); }
float Atan2(float y, float x) { return static_cast<float>(std::atan2(static_cast<double>(y), static_cast<double>(x))); }

constexpr Quaternion Blend(const Quaternion& a, float partOfA, const Quaternion& b, float partOfB) {
  return {a.x * partOfA + b.x * partOfB, a.y * partOfA + b.y * partOfB, a.z * partOfA + b.z * partOfB,
          a.w * partOfA + b.w * partOfB};
}

Quaternion Normalized(const Quaternion& q) {
  const float length = Length(q);
  return length > 0 ? Blend(q, 1 / length, q, 0) : Quaternion();
}

// Some direction at a right angle to this one: the world's right, where it is one.
Vector3 Across(const Vector3& unit) {
  // A start nearly parallel to `unit` would leave almost nothing after the projection. Below 0.9
  // at least 0.43 of its length remains.
  const Vector3 start = std::abs(unit.x) < 0.9f ? Vector3{1, 0, 0} : Vector3{0, 1, 0};
  return Normalize(start - Project(start, unit));
}

}  // namespace

void Bounds::Enclose(const Bounds& other) {
  min = {std::min(min.x, other.min.x), std::min(min.y, other.min.y), std::min(min.z, other.min.z)};
  max = {std::max(max.x, other.max.x), std::max(max.y, other.max.y), std::max(max.z, other.max.z)};
}

Quaternion Lerp(const Quaternion& a, const Quaternion& b, float fraction) {
  const float partOfB = Clamp01(fraction);
  // A negative dot product means that b is written with the opposite sign. Negating its part keeps
  // the rotation but takes the shorter way.
  return Normalized(Blend(a, 1 - partOfB, b, Dot(a, b) < 0 ? -partOfB : partOfB));
}

Quaternion Slerp(const Quaternion& a, const Quaternion& b, float fraction) {
  const float cosine = Dot(a, b);
  if (std::abs(cosine) > 0.9995f) return Lerp(a, b, fraction);  // so near that the sines are lost in rounding
  const float angle = Acos(std::abs(cosine));
  const float part = Clamp01(fraction);
  // Sin(angle) can't be near 0 here, as the test above sent such pairs to Lerp. With a cosine of 0
  // and a fraction of 0.5 both parts are sin 45° / sin 90° = 0.707, so the result keeps the length
  // 1.
  const float partOfB = Sin(angle * part) / Sin(angle);
  return Blend(a, Sin(angle * (1 - part)) / Sin(angle), b, cosine < 0 ? -partOfB : partOfB);
}

Vector3 Slerp(const Vector3& a, const Vector3& b, float fraction) {
  // Length and direction are blended apart: halfway between the lengths 2 and 4 it is 3, whatever
  // the angle. Without a direction on either side the plain Lerp has to do.
  const float length = Lerp(Length(a), Length(b), fraction);
  const Vector3 from = Normalize(a), to = Normalize(b);
  if (SquaredLength(from) == 0 || SquaredLength(to) == 0) return Lerp(a, b, fraction);
  return Slerp(Quaternion(), FromTo(from, to), fraction) * from * length;
}

float MoveTowards(float from, float to, float step) {
  // From 9 to 10 with a step of 3 gives 10 itself, not 12, and exactly, without rounding.
  if (std::abs(to - from) <= step) return to;
  return to < from ? from - step : from + step;
}

Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float degrees) {
  const float angle = Angle(from, to);
  return angle <= degrees || angle == 0 ? to : Slerp(from, to, degrees / angle);
}

Vector3 SmoothDamp(const Vector3& current, const Vector3& goal, Vector3& velocity, float smoothTime, float frameTime,
                   float maximumSpeed) {
  const float time = std::max(smoothTime, 0.0001f);
  const float pull = 2 / time;
  const float x = pull * frameTime;
  // Close to exp(-x), the share of the offset that is left after the frame. A smoothTime of 0.2
  // and a frame of 0.1 give pull 10 and x 1, so rest is 1 / 2.715 = 0.368.
  const float rest = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
  Vector3 offset = current - goal;
  const float distance = Length(offset), furthest = maximumSpeed * time;
  // Limits the speed by pulling towards a nearer goal, `current - offset`, at most `furthest`
  // away. With kNoLimit this never applies.
  if (distance > furthest) offset *= furthest / distance;
  const Vector3 step = (velocity + offset * pull) * frameTime;
  const Vector3 next = current - offset + (offset + step) * rest;
  // The test uses the real goal, not the nearer one. Clearing the velocity keeps the next frame
  // from being carried past it.
  if (Dot(goal - current, next - goal) > 0) {  // beyond the goal
    velocity = {};
    return goal;
  }
  velocity = (velocity - step * pull) * rest;
  return next;
}

float SmoothDamp(float current, float goal, float& velocity, float smoothTime, float frameTime, float maximumSpeed) {
  Vector3 speed{velocity, 0, 0};
  const Vector3 next = SmoothDamp({current, 0, 0}, {goal, 0, 0}, speed, smoothTime, frameTime, maximumSpeed);
  velocity = speed.x;
  return next.x;
}

Quaternion FromEuler(const Vector3& angles) {
  // The rightmost factor turns first.
  return FromAngleAxis(angles.y, {0, 1, 0}) * FromAngleAxis(angles.x, {1, 0, 0}) * FromAngleAxis(angles.z, {0, 0, 1});
}

Vector3 ToEuler(const Quaternion& rotation) {
  const Vector3 forward = rotation * Vector3{0, 0, 1};
  const Vector3 right = rotation * Vector3{1, 0, 0};
  const float ahead = Length(Vector2{forward.x, forward.z});
  // `ahead` is never negative, so pitch stays between -90 and 90. A pitch of 30 gives forward.y =
  // -0.5 and ahead = 0.866, which leads back to 30.
  const float pitch = Atan2(-forward.y, ahead);
  float yaw = Atan2(forward.x, forward.z);
  // Both heights carry the cosine of the pitch as a factor, which cancels out in Atan2.
  float roll = Atan2(right.y, (rotation * Vector3{0, 1, 0}).y);
  if (ahead < 0.0001f) {  // straight up or down: yaw and roll turn the same way, so yaw takes it all
    yaw = Atan2(-right.z, right.x);
    roll = 0;
  }
  return {Repeat(glm::degrees(pitch), 360), Repeat(glm::degrees(yaw), 360), Repeat(glm::degrees(roll), 360)};
}

Quaternion FromAngleAxis(float angle, const Vector3& axis) {
  const Vector3 unit = Normalize(axis);
  if (SquaredLength(unit) == 0) return {};
  // A quaternion holds half the angle: a turn of 90 degrees has w = cos 45° = 0.707.
  const float half = glm::radians(angle) * 0.5f;
  const Vector3 part = unit * Sin(half);
  return {part.x, part.y, part.z, Cos(half)};
}

Quaternion FromTo(const Vector3& from, const Vector3& to) {
  const Vector3 a = Normalize(from), b = Normalize(to);
  if (SquaredLength(a) == 0 || SquaredLength(b) == 0) return {};
  const float cosine = Dot(a, b);
  if (cosine < -0.99999f) return FromAngleAxis(180, Across(a));  // the opposite way: any axis across will do
  const Vector3 axis = Cross(a, b);
  // The cross product has the length sin, and (sin, 1 + cos) points at half the angle, so
  // normalizing is enough. At a right angle both are 1 and become 0.707, the values for 45
  // degrees.
  return Normalized({axis.x, axis.y, axis.z, 1 + cosine});
}

Quaternion LookRotation(const Vector3& direction, const Quaternion& keep, const Vector3& up) {
  const Vector3 forward = Normalize(direction);
  if (SquaredLength(forward) == 0) return keep;
  Vector3 right = Normalize(Cross(up, forward));
  if (SquaredLength(right) == 0) right = Across(forward);  // along `up`
  const Vector3 above = Cross(forward, right);
  // glm::mat3 takes its numbers column by column: the images of x, y and z.
  const glm::quat q =
      glm::quat_cast(glm::mat3(right.x, right.y, right.z, above.x, above.y, above.z, forward.x, forward.y, forward.z));
  return {q.x, q.y, q.z, q.w};
}

float Angle(const Vector3& a, const Vector3& b) { return glm::degrees(Acos(Dot(Normalize(a), Normalize(b)))); }

float Angle(const Quaternion& a, const Quaternion& b) {
  const Quaternion between = Inverse(a) * b;
  // The absolute value treats q and -q alike, so the result lies between 0 and 180. Atan2 stays
  // exact for small angles, where an arc cosine loses digits.
  return glm::degrees(2 * Atan2(Length(Vector3{between.x, between.y, between.z}), std::abs(between.w)));
}

float SignedAngle(const Vector3& a, const Vector3& b, const Vector3& axis) {
  // For opposite directions the cross product is zero, and the result is +180.
  return Dot(axis, Cross(a, b)) < 0 ? -Angle(a, b) : Angle(a, b);
}

float Repeat(float value, float length) {
  // fmod keeps the sign of the value: -30 with a length of 360 stays -30 and becomes 330 below.
  const float rest = std::fmod(value, length);
  const float positive = rest < 0 ? rest + length : rest;
  // A tiny negative rest plus `length` can round to `length` itself, which is outside the range;
  // it counts as 0.
  return positive < length ? positive : 0;
}

// For 5 with a length of 3: Repeat gives 5 of 6, which is 2 from the middle, so the result is 1.
float PingPong(float value, float length) { return length - std::abs(Repeat(value, length * 2) - length); }

float DeltaAngle(float from, float to) {
  // From 350 to 10 the difference -340 repeats to 20. From 10 to 350 it is 340, which becomes -20.
  const float turn = Repeat(to - from, 360);
  return turn > 180 ? turn - 360 : turn;
}

float LerpAngle(float from, float to, float fraction) { return from + DeltaAngle(from, to) * Clamp01(fraction); }

// Draws from the square until a point falls within the circle; scaling a random angle and radius
// instead would crowd the middle. The number of draws varies from call to call.
Vector2 PointInCircle(Random& random, float radius) {
  while (true) {
    const Vector2 point{random.Between(-1.0f, 1.0f), random.Between(-1.0f, 1.0f)};
    if (SquaredLength(point) <= 1) return point * radius;
  }
}

Vector3 PointInSphere(Random& random, float radius) {
  while (true) {
    const Vector3 point{random.Between(-1.0f, 1.0f), random.Between(-1.0f, 1.0f), random.Between(-1.0f, 1.0f)};
    if (SquaredLength(point) <= 1) return point * radius;
  }
}

}  // namespace Engine
