#pragma once
#include "engine/physics/Collider.h"
#include "engine/physics/Layers.h"

#include <optional>
#include <vector>

namespace Engine {

struct CastHit {
  Ref<Collider> collider;
  Vector3 point, normal;  // mean nothing for what a thick cast overlaps at its start
  float distance = 0;
};

// What a cast meets, the nearest first. They see every collider, triggers too, where its object is now. A length of 0
// or less finds nothing. Thick casts include what they overlap at the start.
std::optional<CastHit> RayCast(const Vector3& from, const Vector3& direction, float length,
                               std::uint32_t layers = kAllLayers);
std::vector<CastHit> RayCastAll(const Vector3& from, const Vector3& direction, float length,
                                std::uint32_t layers = kAllLayers);
std::optional<CastHit> SphereCast(const Vector3& from, float radius, const Vector3& direction, float length,
                                  std::uint32_t layers = kAllLayers);
std::vector<CastHit> SphereCastAll(const Vector3& from, float radius, const Vector3& direction, float length,
                                   std::uint32_t layers = kAllLayers);
// The capsule between the middles of its two ends.
std::optional<CastHit> CapsuleCast(const Vector3& a, const Vector3& b, float radius, const Vector3& direction,
                                   float length, std::uint32_t layers = kAllLayers);
std::vector<CastHit> CapsuleCastAll(const Vector3& a, const Vector3& b, float radius, const Vector3& direction,
                                    float length, std::uint32_t layers = kAllLayers);
std::vector<Ref<Collider>> OverlapSphere(const Vector3& middle, float radius, std::uint32_t layers = kAllLayers);

// All colliders of a world. Only the engine speaks with it.
class PhysicsWorld {
 public:
  explicit PhysicsWorld(Layers layers);
  ~PhysicsWorld();

  Layers layers;
  Vector3 gravity{0, -9.81f, 0};

  void Add(Collider& collider);
  void Remove(Collider& collider);
  void Add(Rigidbody& body) { bodies_.push_back(&body); }
  void Remove(Rigidbody& body) { std::erase(bodies_, &body); }
  void Forget(Collider& collider);  // destroyed, and gone for everybody at once
  void Moved(SceneObject& object);  // or changed its layer or size
  void Step(float seconds);
  Bounds BoundsOf(const Collider& collider);

  struct Space;
  Space& Ready();  // with every collider at its place

 private:
  friend class CharacterController;
  void MoveBody(Rigidbody& body, float seconds);
  void TellContacts();

  std::unique_ptr<Space> space_;
  std::vector<Rigidbody*> bodies_;
};

}  // namespace Engine
