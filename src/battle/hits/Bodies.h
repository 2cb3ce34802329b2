#pragma once
#include "engine/SceneObject.h"
#include "engine/Task.h"
#include "engine/physics/Collider.h"

#include <string>

// What the hit volumes have in common.

// How a body moves by itself. A bullet sticks, freezes and bounces off; its next use starts from its template's way.
struct BodyMotion {
  bool useGravity = false, isKinematic = false;
  bool freezePositionX = false, freezePositionY = false, freezePositionZ = false, freezeRotation = false;

  static BodyMotion Of(const Rigidbody& body) {
    return {body.useGravity,      body.isKinematic,     body.freezePositionX,
            body.freezePositionY, body.freezePositionZ, body.freezeRotation};
  }
  void ApplyTo(Rigidbody& body) const {
    body.useGravity = useGravity;
    body.isKinematic = isKinematic;
    body.freezePositionX = freezePositionX;
    body.freezePositionY = freezePositionY;
    body.freezePositionZ = freezePositionZ;
    body.freezeRotation = freezeRotation;
  }
};

// It stays where its object is.
inline void Freeze(Rigidbody& body) { BodyMotion{false, body.isKinematic, true, true, true, true}.ApplyTo(body); }

inline void MakeSolid(const Ref<Collider>& collider) {
  if (!collider || !collider->isTrigger) return;
  collider->isTrigger = false;
  collider->Changed();
}

// Loads the template at `path` into a field of `user`, unless it is there, and makes its first pooled instances.
Task LoadPooled(Component& user, Ref<SceneObject>& into, const std::string& path);
// A pooled instance, or none for no template.
Ref<SceneObject> GetPooled(const Ref<SceneObject>& resource, const Vector3& position, const Quaternion& rotation = {});
// Gives it back to its pool, or destroys what has none.
void ReturnPooled(const Ref<SceneObject>& object);
// From its start, also when it still shows.
void PlayEffect(const Ref<SceneObject>& effect);
