#include "engine/Math.h"

#include "base/Random.h"

#include <glm/gtc/quaternion.hpp>

namespace Engine {

static constexpr Member vector2Members[] = {MEMBER(Vector2, x), MEMBER(Vector2, y)};
static constexpr Member vector3Members[] = {MEMBER(Vector3, x), MEMBER(Vector3, y), MEMBER(Vector3, z)};
static constexpr Member quaternionMembers[] = {MEMBER(Quaternion, x), MEMBER(Quaternion, y), MEMBER(Quaternion, z),
                                               MEMBER(Quaternion, w)};
static constexpr Member colorMembers[] = {MEMBER(Color, r), MEMBER(Color, g), MEMBER(Color, b), MEMBER(Color, a)};
static constexpr Member rectMembers[] = {MEMBER(Rect, x), MEMBER(Rect, y), MEMBER(Rect, width), MEMBER(Rect, height)};

constinit const Type Vector2::type = StructType<Vector2>(vector2Members);
constinit const Type Vector3::type = StructType<Vector3>(vector3Members);
constinit const Type Quaternion::type = StructType<Quaternion>(quaternionMembers);
constinit const Type Color::type = StructType<Color>(colorMembers);
constinit const Type Rect::type = StructType<Rect>(rectMembers);

namespace {

glm::quat ToGlm(const Quaternion& q) { return {q.w, q.x, q.y, q.z}; }
Quaternion FromGlm(const glm::quat& q) { return {q.x, q.y, q.z, q.w}; }

float UnitDot(const Quaternion& a, const Quaternion& b) {
  return std::min(std::abs(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w), 1.0f);
}

float ToFullTurn(float degrees) {
  const float turned = std::fmod(degrees, 360.0f);
  const float positive = turned < 0 ? turned + 360 : turned;
  return positive < 360 ? positive : 0;
}

}  // namespace

Quaternion Slerp(const Quaternion& a, const Quaternion& b, float fraction) {
  return FromGlm(glm::slerp(ToGlm(a), ToGlm(b), std::clamp(fraction, 0.0f, 1.0f)));
}

Quaternion FromEuler(const Vector3& angles) {
  return FromAngleAxis(angles.y, {0, 1, 0}) * FromAngleAxis(angles.x, {1, 0, 0}) * FromAngleAxis(angles.z, {0, 0, 1});
}

Vector3 ToEuler(const Quaternion& rotation) {
  const Vector3 forward = rotation * Vector3{0, 0, 1};
  const Vector3 right = rotation * Vector3{1, 0, 0};
  const float ahead = Length(Vector2{forward.x, forward.z});
  const float pitch = std::atan2(-forward.y, ahead);
  float yaw = std::atan2(forward.x, forward.z);
  float roll = std::atan2(right.y, (rotation * Vector3{0, 1, 0}).y);
  if (ahead < 0.0001f) {  // straight up or down: yaw and roll turn the same way, so yaw takes it all
    yaw = std::atan2(-right.z, right.x);
    roll = 0;
  }
  return {ToFullTurn(glm::degrees(pitch)), ToFullTurn(glm::degrees(yaw)), ToFullTurn(glm::degrees(roll))};
}

Quaternion FromAngleAxis(float angle, const Vector3& axis) {
  const Vector3 unit = Normalize(axis);
  return FromGlm(glm::angleAxis(glm::radians(angle), glm::vec3(unit.x, unit.y, unit.z)));
}

Quaternion LookRotation(const Vector3& direction, const Quaternion& keep, const Vector3& up) {
  const Vector3 forward = Normalize(direction);
  if (SquaredLength(forward) == 0) return keep;
  Vector3 right = Normalize(Cross(up, forward));
  if (SquaredLength(right) == 0) {  // along `up`: any right angle will do, so the world's right where it is one
    right =
        Normalize(Cross(std::abs(forward.x) < 0.9f ? Vector3{0, forward.z, -forward.y} : Vector3{0, 1, 0}, forward));
  }
  const Vector3 above = Cross(forward, right);
  return FromGlm(
      glm::quat_cast(glm::mat3(right.x, right.y, right.z, above.x, above.y, above.z, forward.x, forward.y, forward.z)));
}

float Angle(const Vector3& a, const Vector3& b) {
  const float lengths = std::sqrt(SquaredLength(a) * SquaredLength(b));
  return lengths < 1e-15f ? 90 : glm::degrees(std::acos(std::clamp(Dot(a, b) / lengths, -1.0f, 1.0f)));
}

float Angle(const Quaternion& a, const Quaternion& b) { return glm::degrees(2 * std::acos(UnitDot(a, b))); }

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
