#pragma once
#include "engine/ComponentType.h"
#include "engine/Math.h"

#include <memory>
#include <vector>

class btCollisionShape;

namespace Engine {

class Collider;
class CharacterController;

// What a body feels of another one. The point and the direction are those of the deepest contact; the normal points to
// the one who hears of it.
struct Contact {
  Ref<Collider> other;
  Vector3 point, normal;
};

// What stopped a character controller, or what it slid along.
struct ControllerHit {
  Ref<CharacterController> controller;
  Ref<Collider> collider;
  Vector3 point, normal;
  Vector3 moveDirection;
  float moveLength = 0;
};

// For components that react to touches of the colliders on their object, or of those of the body on their object. At
// least one of the two must belong to a Rigidbody or be a character's. `other` reads as none where it was destroyed.
class ContactHandler {
 public:
  virtual ~ContactHandler() = default;
  virtual void OnTriggerEnter(const Ref<Collider>& /*other*/) {}
  virtual void OnTriggerStay(const Ref<Collider>& /*other*/) {}  // in every fixed step
  virtual void OnTriggerExit(const Ref<Collider>& /*other*/) {}
  virtual void OnCollisionEnter(const Contact& /*contact*/) {}
  virtual void OnCollisionStay(const Contact& /*contact*/) {}
  virtual void OnCollisionExit(const Ref<Collider>& /*other*/) {}
  // Inside the controller's Move. It may move other characters or switch colliders off.
  virtual void OnControllerColliderHit(const ControllerHit& /*hit*/) {}
};

// A volume that others meet as the table of layers says. It follows its object at once, whoever moves that.
class Collider : public Component {
 public:
  bool isTrigger = false;  // lets everything through, and tells of it
  Vector3 center;

  Bounds WorldBounds() const;
  // After a change of its fields.
  void Changed();

  void OnEnabled() override;
  void OnDisabled() override;
  static ComponentParts Parts();

 protected:
  friend class PhysicsWorld;
  virtual std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale) const = 0;
};

class BoxCollider : public Collider {
 public:
  Vector3 size{1, 1, 1};
  static ComponentParts Parts();

 protected:
  std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale) const override;
};

class SphereCollider : public Collider {
 public:
  float radius = 0.5f;
  static ComponentParts Parts();

 protected:
  std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale) const override;
};

class CapsuleCollider : public Collider {
 public:
  float radius = 0.5f, height = 2;  // with both ends
  int direction = 1;                // the axis along which it lies: x, y, z
  static ComponentParts Parts();

 protected:
  std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale) const override;
};

// Triangles, each by three corners. It only stops others; two meshes never meet.
class MeshCollider : public Collider {
 public:
  std::vector<Vector3> vertices;
  std::vector<std::uint32_t> indices;
  static ComponentParts Parts();

 protected:
  std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale) const override;
};

// Makes the colliders on and below its object one body, which moves by its velocity unless it is kinematic.
class Rigidbody : public Component {
 public:
  bool isKinematic = false;
  bool useGravity = true;
  float drag = 0;
  bool freezePositionX = false, freezePositionY = false, freezePositionZ = false;
  bool freezeRotation = false;
  Vector3 velocity;
  Vector3 angularVelocity;  // degrees a second about each axis of the world

  void OnEnabled() override;
  void OnDisabled() override;
  static ComponentParts Parts();
};

}  // namespace Engine
