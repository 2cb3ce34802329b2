/*
 * Keeps one Bullet object for each collider and remembers which pairs touch. Place brings an
 * object in line with its host, and Follow does so for the queued objects and all that hangs below
 * them. Touches come from the sweeps of moving bodies and from Bullet's own detection, and both
 * pass through Touch. FindContacts compares them with the step before, leaves the outcome in
 * changes for the caller to take, and opens the next step. It expects the places to be up to date,
 * as Ready leaves them.
 */
#include "engine/physics/Space.h"

#include "engine/SceneObject.h"
#include "engine/physics/CharacterController.h"

#include <algorithm>

namespace Engine {

namespace {

// In a collision object's second index: what decides whether a pair is of interest.
enum Role { kStill = 0, kBody = 1, kCharacter = 2, kTrigger = 4 };

struct WantedPairs : btOverlapFilterCallback {
  bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override {
    // Each layer must accept the other; one side alone isn't enough.
    if (!(a->m_collisionFilterGroup & b->m_collisionFilterMask) ||
        !(b->m_collisionFilterGroup & a->m_collisionFilterMask))
      return false;
    const auto& first = *static_cast<btCollisionObject*>(a->m_clientObject);
    const auto& second = *static_cast<btCollisionObject*>(b->m_clientObject);
    if (FirstSolid::IsSameFamily(first, second)) return false;
    const int roles = first.getUserIndex2() | second.getUserIndex2();
    // Wanted is whatever involves a body, and a character with a trigger (2 | 4 = 6). Two still
    // colliders give 0 and are left out, as is a character against a still wall, which gives 2.
    return (roles & kBody) || ((roles & kCharacter) && (roles & kTrigger));
  }
};

WantedPairs wantedPairs;

// A number for all colliders of a character, whose own capsule stands highest.
int FamilyOf(const SceneObject& host) {
  const Ref<CharacterController> character = host.GetAbove<CharacterController>();
  // Bullet's index is a signed int, so the top bit is cut off; that also keeps the number apart
  // from -1, which means no character.
  return character ? static_cast<int>(character.Id() & 0x7FFFFFFF) : -1;
}

}  // namespace

PhysicsWorld::Space::Space() {
  world.getPairCache()->setOverlapFilterCallback(&wantedPairs);
  // Bullet then doesn't renew the boxes of sleeping objects in every detection, which is why Place
  // renews the box of whatever moved.
  world.setForceUpdateAllAabbs(false);
}

PhysicsWorld::Space::~Space() {
  // The world holds plain pointers to these objects, so they leave it while bodies_ still owns
  // them.
  for (const auto& [collider, body] : bodies_) world.removeCollisionObject(body->object);
}

const PhysicsWorld::Space::Body* PhysicsWorld::Space::Find(const Collider& collider) const {
  const auto found = bodies_.find(&collider);
  return found == bodies_.end() ? nullptr : found->second.get();
}

const PhysicsWorld::Space::Body* PhysicsWorld::Space::SolidOf(const Rigidbody& rigidbody) const {
  const Body* solid = nullptr;
  for (const auto& [collider, body] : bodies_) {
    // Only a convex shape can be swept, and MoveBody casts the shape on the strength of this test.
    const bool fits =
        body->rigidbody == &rigidbody && !collider->isTrigger && body->object->getCollisionShape()->isConvex();
    // The lowest host id wins, so the choice doesn't hang on the order in which bodies_ is walked.
    if (fits && (!solid || collider->Host().Id() < solid->collider->Host().Id())) solid = body.get();
  }
  return solid;
}

void PhysicsWorld::Space::Add(Collider& collider, const Layers& layers) {
  Remove(collider);  // it is here already where it was changed between its creation and its enabled hook
  auto made = std::make_unique<Body>();
  Body& body = *made;
  body.collider = &collider;
  body.host = collider.Host().Get();
  bodies_[&collider] = std::move(made);
  // A plain pointer is enough: the Body lives on the heap and stays put while bodies_ grows.
  byHost_.emplace(body.host, &body);
  Place(body, layers);
}

void PhysicsWorld::Space::Remove(Collider& collider) {
  const auto found = bodies_.find(&collider);
  if (found == bodies_.end()) return;
  Body* body = found->second.get();
  // Bullet's world and byHost_ only point at the Body, so both let go before bodies_ deletes it.
  world.removeCollisionObject(body->object);
  const auto [from, to] = byHost_.equal_range(body->host);
  byHost_.erase(std::find_if(from, to, [body](const auto& entry) { return entry.second == body; }));
  bodies_.erase(found);
}

// Makes or renews what Bullet has of it: the shape follows its size, the group its layer.
void PhysicsWorld::Space::Place(Body& body, const Layers& layers) {
  SceneObject& host = *body.host;
  auto* character = dynamic_cast<CharacterController*>(body.collider);
  const Vector3 scale = host.Scale();
  const bool isNew = !body.object;
  // A shape is built only for a new object or another scale; moving and turning keep the old one.
  if (isNew || !(scale == body.scale)) {
    std::unique_ptr<btCollisionShape> shape = body.collider->MakeShape(scale);
    if (isNew) {
      body.own = std::make_unique<btCollisionObject>();
      body.object = body.own.get();
      body.object->setUserPointer(body.collider);
    }
    body.object->setCollisionShape(shape.get());
    // The object has its new shape by now, so the old one can be freed here without being in use.
    body.shape = std::move(shape);
    body.scale = scale;
  }
  btCollisionObject& object = *body.object;
  // A character's capsule stays upright however its host is turned.
  object.setWorldTransform(btTransform(character ? btQuaternion::getIdentity() : ToBullet(host.Rotation()),
                                       ToBullet(host.ToWorld(body.collider->center))));
  const Ref<Rigidbody> rigidbody = host.GetAbove<Rigidbody>();
  body.rigidbody = rigidbody && rigidbody->IsEnabled() ? rigidbody.Get() : nullptr;
  const int role = (body.rigidbody ? kBody : kStill) | (character ? kCharacter : kStill) |
                   (body.collider->isTrigger ? kTrigger : kStill);
  const int family = FamilyOf(host);
  // Layer, role and family decide which pairs Bullet forms, and it asks about a pair when it first
  // arises. So a change in one of them needs the object taken out and added again, while a mere
  // move needs only a new box.
  const bool isSame = body.layer == host.Layer() && object.getUserIndex2() == role && object.getUserIndex() == family;
  if (!isNew && isSame) return world.updateSingleAabb(&object);
  if (!isNew) world.removeCollisionObject(&object);
  body.layer = host.Layer();
  object.setUserIndex(family);
  object.setUserIndex2(role);
  object.setCollisionFlags(body.collider->isTrigger ? btCollisionObject::CF_NO_CONTACT_RESPONSE : 0);
  // Bullet skips pairs in which both objects sleep. Bodies and characters are kept awake so that
  // their touches are found even when they stand still.
  object.forceActivationState(role & (kBody | kCharacter) ? DISABLE_DEACTIVATION : ISLAND_SLEEPING);
  // A layer becomes a single bit, such as 8 for layer 3, and the mask holds the layers it meets.
  world.addCollisionObject(&object, static_cast<int>(1u << (body.layer & 31)),
                           static_cast<int>(layers.MetBy(body.layer)));
}

void PhysicsWorld::Space::Follow(const Layers& layers) {
  // The queue is emptied before the work, so whatever is queued meanwhile waits for the next call.
  for (const Ref<SceneObject>& object : std::exchange(moved, {})) {
    if (!object) continue;
    object->ForgetMove();
    FollowBelow(*object, layers);
  }
}

void PhysicsWorld::Space::FollowBelow(SceneObject& object, const Layers& layers) {
  const auto [from, to] = byHost_.equal_range(&object);
  for (auto entry = from; entry != to; ++entry) Place(*entry->second, layers);
  // What lies below moved along with its parent without being queued itself.
  for (SceneObject* child : object.ChildList()) {
    if (child->HasFollowers()) FollowBelow(*child, layers);
  }
}

void PhysicsWorld::Space::Touch(Collider& a, Collider& b, const Vector3& point, const Vector3& normal) {
  // The lower id always comes first, so both orders share one entry. The normal is turned with the
  // swap, to go on pointing to a.
  if (a.Id() > b.Id()) return Touch(b, a, point, -normal);
  Touching& pair = touching_[{a.Id(), b.Id()}];
  // The first report in a step stands: what a sweep noted isn't overwritten by the detection after
  // it.
  if (pair.a && pair.step == step_) return;
  // An entry just made has no collider yet, which marks a new touch. One touched in steps 7 and 8
  // but not in 9 gives Enter, Stay and Exit.
  pair.phase = pair.a ? Phase::Stay : Phase::Enter;
  pair.a = &a, pair.b = &b;
  pair.isTrigger = a.isTrigger || b.isTrigger;
  pair.step = step_;
  pair.point = point;
  pair.normal = normal;
}

void PhysicsWorld::Space::FindContacts() {
  world.performDiscreteCollisionDetection();
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    const btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
    const btManifoldPoint* deepest = nullptr;
    for (int k = 0; k < manifold.getNumContacts(); ++k) {
      const btManifoldPoint& point = manifold.getContactPoint(k);
      // Depth is a negative distance, so -0.02 beats -0.005. A pair with nothing but gaps is no
      // touch.
      if (point.getDistance() <= 0 && (!deepest || point.getDistance() < deepest->getDistance())) deepest = &point;
    }
    if (!deepest) continue;
    auto* a = static_cast<Collider*>(manifold.getBody0()->getUserPointer());
    auto* b = static_cast<Collider*>(manifold.getBody1()->getUserPointer());
    if (a && b) Touch(*a, *b, FromBullet(deepest->getPositionWorldOnB()), FromBullet(deepest->m_normalWorldOnB));
  }
  for (auto entry = touching_.begin(); entry != touching_.end();) {
    Touching& pair = entry->second;
    const bool isOver = pair.step != step_;
    if (isOver) pair.phase = Phase::Exit;
    changes.push_back(pair);
    // An ended pair is forgotten, so meeting again counts as a new Enter.
    entry = isOver ? touching_.erase(entry) : std::next(entry);
  }
  // Comes last, so that the sweeps of the next step already note their touches under the new
  // number.
  ++step_;
}

}  // namespace Engine
