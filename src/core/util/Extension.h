#pragma once
#include "engine/SceneObject.h"
#include "protocol/Appearance.h"

#include <iterator>
#include <vector>

// Small operations on appearance records, samples, lists and subtrees.
namespace Extension {

void Set(Custom::CustomColor& self, const Color& rhs);
Color Get(const Custom::CustomColor& self);
// Takes down the object's name, tag and local placement.
void Set(Custom::TransformData& self, const Ref<SceneObject>& obj);

// A running average: keeps the last `max` samples. Each call drops one at most.
void AddAverage(std::vector<Vector2>& self, Vector2 value, int max);
Vector2 Average(const std::vector<Vector2>& self);  // zero without samples

template <class List>
bool IsAbleListBounds(const List& self, int index) {
  return index >= 0 && index < std::ssize(self);
}
template <class Array>
bool IsAbleArrayBounds(const Array& self, int index) {
  return IsAbleListBounds(self, index);
}
// Both ends of the range are in it.
bool IsAbleFloatBound(float self, float targetValue, float boundaryValue);

// The first in the active part of the subtree, `self` first, or none: the one that is animated, and the face's mesh.
Ref<SceneObject> GetCustomRootBone(const Ref<SceneObject>& self);
Ref<SceneObject> GetCustomFaceObject(const Ref<SceneObject>& self);

// Puts it at its parent's place, unturned and in its own size.
void InitializeTransform(const Ref<SceneObject>& self);

}  // namespace Extension
