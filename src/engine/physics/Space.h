#pragma once
#include "engine/physics/Physics.h"

#include <btBulletCollisionCommon.h>

#include <map>
#include <unordered_map>

// What the physics keeps for Bullet. Bullet only finds overlaps and sweeps; who moves where is decided by us.
namespace Engine {

inline btVector3 ToBullet(const Vector3& v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(const Quaternion& q) { return {q.x, q.y, q.z, q.w}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }

struct PhysicsWorld::Space {
  struct Body {
    Collider* collider = nullptr;
    SceneObject* host = nullptr;
    Rigidbody* rigidbody = nullptr;
    std::unique_ptr<btCollisionShape> shape;
    std::unique_ptr<btCollisionObject> own;
    btCollisionObject* object = nullptr;  // its own, or a character's
    Vector3 scale;
    int layer = -1;
  };
  enum class Phase : std::uint8_t { Enter, Stay, Exit };
  struct Touching {
    Ref<Collider> a, b;
    bool isTrigger = false;
    Phase phase = Phase::Enter;
    std::uint32_t step = 0;
    Vector3 point, normal;  // the normal points to a
  };

  Space();
  ~Space();
  void Add(Collider& collider, const Layers& layers);
  void Remove(Collider& collider);
  const Body* Find(const Collider& collider) const;
  const Body* SolidOf(const Rigidbody& rigidbody) const;
  // Brings the colliders of everything that has moved to its place.
  void Follow(const Layers& layers);
  // These two touch in the coming look for contacts, also where one has bounced off by then. The normal points to a.
  void Touch(Collider& a, Collider& b, const Vector3& point, const Vector3& normal);
  // Fills `changes` with all that touch, and those that no longer do.
  void FindContacts();

  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  btCollisionWorld world{&dispatcher, &broadphase, &configuration};
  std::vector<Ref<SceneObject>> moved;
  std::vector<Touching> changes;

 private:
  void Place(Body& body, const Layers& layers);
  void FollowBelow(SceneObject& object, const Layers& layers);

  std::unordered_map<const Collider*, std::unique_ptr<Body>> bodies_;
  std::unordered_multimap<const SceneObject*, Body*> byHost_;
  std::map<std::pair<ObjectId, ObjectId>, Touching> touching_;
  std::uint32_t step_ = 0;
};

// The first thing on the way that stops somebody of this layer.
struct FirstSolid : btCollisionWorld::ClosestConvexResultCallback {
  const btCollisionObject& self;
  FirstSolid(const btCollisionObject& self, int layer, std::uint32_t meets)
      : ClosestConvexResultCallback({0, 0, 0}, {0, 0, 0}), self(self) {
    m_collisionFilterGroup = static_cast<int>(1u << layer);
    m_collisionFilterMask = static_cast<int>(meets);
  }
  bool needsCollision(btBroadphaseProxy* proxy) const override {
    const auto* other = static_cast<btCollisionObject*>(proxy->m_clientObject);
    return other != &self && other->hasContactResponse() && !IsSameFamily(*other, self) &&
           ClosestConvexResultCallback::needsCollision(proxy);
  }
  // Colliders below one character leave each other alone.
  static bool IsSameFamily(const btCollisionObject& a, const btCollisionObject& b) {
    return a.getUserIndex() != -1 && a.getUserIndex() == b.getUserIndex();
  }
};

}  // namespace Engine
