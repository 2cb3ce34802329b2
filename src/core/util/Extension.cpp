/*
 * Copies colours and local placements into plain appearance records, keeps a sliding average of
 * points, and finds a character's animated object and its face in a subtree. The functions share
 * no state and work on what they are passed. They don't check object references for null, so
 * callers must pass existing objects.
 */
#include "core/util/Extension.h"

#include "core/util/Utility.h"
#include "engine/animation/Animator.h"

namespace Extension {

void Set(Custom::CustomColor& self, const Color& rhs) {
  self.r = rhs.r, self.g = rhs.g, self.b = rhs.b, self.a = rhs.a;
}

Color Get(const Custom::CustomColor& self) { return {self.r, self.g, self.b, self.a}; }

void Set(Custom::TransformData& self, const Ref<SceneObject>& obj) {
  const Vector3 position = obj->LocalPosition(), scale = obj->LocalScale(), angles = ToEuler(obj->LocalRotation());
  self.boneName = obj->Name();
  self.tag = obj->Tag();
  self.localPosX = position.x, self.localPosY = position.y, self.localPosZ = position.z;
  self.localScaleX = scale.x, self.localScaleY = scale.y, self.localScaleZ = scale.z;
  self.localEulerX = angles.x, self.localEulerY = angles.y, self.localEulerZ = angles.z;
}

void AddAverage(std::vector<Vector2>& self, Vector2 value, int max) {
  // The oldest sample is at the front. With a `max` of 3 the fourth value pushes out the first;
  // even with a `max` of 0 the newest one stays.
  if (!self.empty() && std::ssize(self) >= max) self.erase(self.begin());
  self.push_back(value);
}

Vector2 Average(const std::vector<Vector2>& self) {
  if (self.empty()) return {};
  Vector2 sum;
  for (const Vector2 value : self) sum += value;
  return sum / static_cast<float>(self.size());
}

bool IsAbleFloatBound(float self, float targetValue, float boundaryValue) {
  return targetValue - boundaryValue <= self && self <= targetValue + boundaryValue;
}

Ref<SceneObject> GetCustomRootBone(const Ref<SceneObject>& self) {
  const Ref<Animator> animator = self->GetBelow<Animator>();
  return animator ? animator->Host() : nullptr;
}

Ref<SceneObject> GetCustomFaceObject(const Ref<SceneObject>& self) {
  // Any name that contains this text matches. The top object is tested even if it is inactive,
  // while inactive children are skipped with all that lies below them; the first match in
  // depth-first order ends the search.
  if (self->Name().find("face_000") != std::string::npos) return self;
  for (const Ref<SceneObject>& child : self->Children()) {
    if (!child->IsActiveSelf()) continue;
    if (const Ref<SceneObject> face = GetCustomFaceObject(child)) return face;
  }
  return nullptr;
}

void InitializeTransform(const Ref<SceneObject>& self) { Utility::InitLocalTransform(self); }

}  // namespace Extension
