#pragma once
#include "base/Members.h"
#include "engine/Forward.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <type_traits>

class Random;

// Left-handed: x right, y up, z forward. Angles are in degrees: positive yaw turns right, positive pitch looks down.
// All is computed in 32-bit floats at every step, since wider ones give other whole numbers in the end.
namespace Engine {

struct Vector2 {
  float x = 0, y = 0;
  static const Type type;
};

struct Vector3 {
  float x = 0, y = 0, z = 0;
  static const Type type;
};

// A rotation. `p * q` applies q first.
struct Quaternion {
  float x = 0, y = 0, z = 0, w = 1;
  static const Type type;
};

struct Color {
  float r = 0, g = 0, b = 0, a = 0;
  static const Type type;
  bool operator==(const Color&) const = default;
};

struct Rect {
  float x = 0, y = 0, width = 0, height = 0;
  static const Type type;
};

// A box along the world's axes.
struct Bounds {
  Vector3 min, max;

  constexpr Vector3 Center() const;
  constexpr Vector3 Size() const;
  void Enclose(const Bounds& other);
};

constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
constexpr Vector2 operator-(Vector2 a) { return {-a.x, -a.y}; }
constexpr Vector2 operator*(Vector2 a, float by) { return {a.x * by, a.y * by}; }
constexpr Vector2 operator*(float by, Vector2 a) { return a * by; }
constexpr Vector2 operator/(Vector2 a, float by) { return {a.x / by, a.y / by}; }
constexpr Vector2& operator+=(Vector2& a, Vector2 b) { return a = a + b; }
constexpr Vector2& operator-=(Vector2& a, Vector2 b) { return a = a - b; }
constexpr Vector2& operator*=(Vector2& a, float by) { return a = a * by; }
constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }

constexpr Vector3 operator+(const Vector3& a, const Vector3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vector3 operator-(const Vector3& a, const Vector3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vector3 operator-(const Vector3& a) { return {-a.x, -a.y, -a.z}; }
constexpr Vector3 operator*(const Vector3& a, float by) { return {a.x * by, a.y * by, a.z * by}; }
constexpr Vector3 operator*(float by, const Vector3& a) { return a * by; }
constexpr Vector3 operator/(const Vector3& a, float by) { return {a.x / by, a.y / by, a.z / by}; }
constexpr Vector3& operator+=(Vector3& a, const Vector3& b) { return a = a + b; }
constexpr Vector3& operator-=(Vector3& a, const Vector3& b) { return a = a - b; }
constexpr Vector3& operator*=(Vector3& a, float by) { return a = a * by; }
constexpr Vector3 Multiply(const Vector3& a, const Vector3& b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
constexpr float Dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vector3 Cross(const Vector3& a, const Vector3& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

constexpr Color operator+(const Color& a, const Color& b) { return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a}; }
constexpr Color operator-(const Color& a, const Color& b) { return {a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a}; }
constexpr Color operator*(const Color& a, float by) { return {a.r * by, a.g * by, a.b * by, a.a * by}; }

constexpr Vector3 Bounds::Center() const { return (min + max) * 0.5f; }
constexpr Vector3 Bounds::Size() const { return max - min; }

constexpr float Dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

template <class Vector>
constexpr float SquaredLength(const Vector& a) {
  return Dot(a, a);
}
template <class Vector>
float Length(const Vector& a) {
  return std::sqrt(SquaredLength(a));
}
template <class Vector>
float Distance(const Vector& a, const Vector& b) {
  return Length(a - b);
}
// A vector no longer than 0.00001 gives zero.
template <class Vector>
Vector Normalize(const Vector& a) {
  const float length = Length(a);
  return length > 0.00001f ? a / length : Vector();
}

// Places are equal when they lie closer together than what rounding does to them.
constexpr bool operator==(Vector2 a, Vector2 b) { return SquaredLength(a - b) < 1e-10f; }
constexpr bool operator==(const Vector3& a, const Vector3& b) { return SquaredLength(a - b) < 1e-10f; }

// The part of `a` along `direction`, of any length; zero for a zero direction.
constexpr Vector3 Project(const Vector3& a, const Vector3& direction) {
  const float squared = SquaredLength(direction);
  return squared > 0 ? direction * (Dot(a, direction) / squared) : Vector3();
}
// `normal` has the length 1.
constexpr Vector3 Reflect(const Vector3& a, const Vector3& normal) { return a - normal * (2 * Dot(a, normal)); }

// Where the bounds cross, the lower one holds for what lies below it, else the upper one.
template <class T>
constexpr T Clamp(T value, std::type_identity_t<T> low, std::type_identity_t<T> high) {
  return value < low ? low : value > high ? high : value;
}
constexpr float Clamp01(float value) { return Clamp(value, 0, 1); }

// Interpolations hold their fraction between 0 and 1, but for the unclamped one. Whole numbers go as floats.
constexpr float LerpUnclamped(float a, float b, float fraction) { return a + (b - a) * fraction; }
constexpr float Lerp(float a, float b, float fraction) { return LerpUnclamped(a, b, Clamp01(fraction)); }
template <class T>
  requires std::is_class_v<T>
constexpr T LerpUnclamped(const T& a, const T& b, float fraction) {
  return a + (b - a) * fraction;
}
template <class T>
  requires std::is_class_v<T>
constexpr T Lerp(const T& a, const T& b, float fraction) {
  return LerpUnclamped(a, b, Clamp01(fraction));
}
// Rotations take the shorter way. Slerp turns evenly; Lerp is cheaper and a little faster in the middle.
Quaternion Lerp(const Quaternion& a, const Quaternion& b, float fraction);
Quaternion Slerp(const Quaternion& a, const Quaternion& b, float fraction);
// Turns the direction evenly, and changes the length evenly.
Vector3 Slerp(const Vector3& a, const Vector3& b, float fraction);

// A step of at most `step` that never goes beyond the goal; a negative one leads away from it.
float MoveTowards(float from, float to, float step);
template <class Vector>
  requires std::is_class_v<Vector>
Vector MoveTowards(const Vector& from, const Vector& to, float step) {
  const float distance = Distance(from, to);
  return distance <= step || distance == 0 ? to : from + (to - from) * (step / distance);
}
Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float degrees);

// One frame of a pull towards the goal that doesn't swing beyond it, about `smoothTime` seconds behind. The caller
// keeps `velocity` from frame to frame.
inline constexpr float kNoLimit = std::numeric_limits<float>::infinity();
float SmoothDamp(float current, float goal, float& velocity, float smoothTime, float frameTime,
                 float maximumSpeed = kNoLimit);
Vector3 SmoothDamp(const Vector3& current, const Vector3& goal, Vector3& velocity, float smoothTime, float frameTime,
                   float maximumSpeed = kNoLimit);

constexpr Quaternion operator*(const Quaternion& a, const Quaternion& b) {
  return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
          a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}
constexpr Vector3 operator*(const Quaternion& q, const Vector3& v) {
  const Vector3 axis{q.x, q.y, q.z};
  const Vector3 turned = Cross(axis, v) * 2;
  return v + turned * q.w + Cross(axis, turned);
}
constexpr Quaternion Inverse(const Quaternion& q) { return {-q.x, -q.y, -q.z, q.w}; }

// x is the pitch, y the yaw, z the roll; applied in the order z, x, y. Read back from 0 to below 360.
Quaternion FromEuler(const Vector3& angles);
Vector3 ToEuler(const Quaternion& rotation);
Quaternion FromAngleAxis(float angle, const Vector3& axis);
// The shortest rotation that turns one direction onto the other; none for a zero vector.
Quaternion FromTo(const Vector3& from, const Vector3& to);
// Looks along `direction`; gives `keep` where that is no direction.
Quaternion LookRotation(const Vector3& direction, const Quaternion& keep, const Vector3& up = {0, 1, 0});

// The smaller angle between two directions, 0 to 180; to a zero vector it is 90.
float Angle(const Vector3& a, const Vector3& b);
float Angle(const Quaternion& a, const Quaternion& b);
// The angle from a to b, positive where it turns as a positive rotation about `axis` does.
float SignedAngle(const Vector3& a, const Vector3& b, const Vector3& axis);

// From 0 to below `length`, or to `length` and back again.
float Repeat(float value, float length);
float PingPong(float value, float length);
// The shorter way from one angle to another: above -180, up to 180.
float DeltaAngle(float from, float to);
float LerpAngle(float from, float to, float fraction);

// The generator that everything in the game draws from.
Random& SharedRandom();

// Evenly spread.
Vector2 PointInCircle(Random& random, float radius);
Vector3 PointInSphere(Random& random, float radius);

// Cut towards zero, held within the type's range, and 0 for what is not a number.
template <std::integral Whole>
constexpr Whole ToWhole(float value) {
  using Limits = std::numeric_limits<Whole>;
  if (value != value) return 0;
  if (value <= static_cast<float>(Limits::min())) return Limits::min();
  if (value >= static_cast<float>(Limits::max())) return Limits::max();
  return static_cast<Whole>(value);
}

}  // namespace Engine
