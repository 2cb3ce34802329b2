#pragma once
#include "base/Members.h"
#include "engine/Forward.h"

#include <algorithm>
#include <cmath>
#include <limits>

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

constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
constexpr Vector2 operator*(Vector2 a, float by) { return {a.x * by, a.y * by}; }
constexpr Vector2 operator/(Vector2 a, float by) { return {a.x / by, a.y / by}; }
constexpr Vector2& operator+=(Vector2& a, Vector2 b) { return a = a + b; }
constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }

constexpr Vector3 operator+(const Vector3& a, const Vector3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vector3 operator-(const Vector3& a, const Vector3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vector3 operator-(const Vector3& a) { return {-a.x, -a.y, -a.z}; }
constexpr Vector3 operator*(const Vector3& a, float by) { return {a.x * by, a.y * by, a.z * by}; }
constexpr Vector3 operator*(float by, const Vector3& a) { return a * by; }
constexpr Vector3 operator/(const Vector3& a, float by) { return {a.x / by, a.y / by, a.z / by}; }
constexpr Vector3& operator+=(Vector3& a, const Vector3& b) { return a = a + b; }
constexpr Vector3& operator-=(Vector3& a, const Vector3& b) { return a = a - b; }
constexpr Vector3 Multiply(const Vector3& a, const Vector3& b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
constexpr float Dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vector3 Cross(const Vector3& a, const Vector3& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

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

// Interpolations hold their fraction between 0 and 1.
template <class T>
constexpr T Lerp(const T& a, const T& b, float fraction) {
  return a + (b - a) * std::clamp(fraction, 0.0f, 1.0f);
}
Quaternion Slerp(const Quaternion& a, const Quaternion& b, float fraction);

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
// Looks along `direction`; gives `keep` where that is no direction.
Quaternion LookRotation(const Vector3& direction, const Quaternion& keep, const Vector3& up = {0, 1, 0});

// The smaller angle between two directions, 0 to 180; to a zero vector it is 90.
float Angle(const Vector3& a, const Vector3& b);
float Angle(const Quaternion& a, const Quaternion& b);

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
