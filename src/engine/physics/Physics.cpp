/*
 * Answers casts and overlap questions, moves the bodies and tells components of their touches.
 * Whatever needs the places of colliders goes through Ready, which first brings moved ones up to
 * date. Casts collect every hit through Bullet's callbacks, then sort them and keep one for each
 * collider; the single casts take the first of these. A step moves the bodies by their velocities,
 * with a sweep to find what stops them, and only then looks for contacts and calls the hooks.
 * Bullet finds the hits, but the motion is worked out here.
 */
#include "engine/physics/Physics.h"

#include "engine/World.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Space.h"

#include <algorithm>

namespace Engine {

namespace {

// How fast a body that has hit something comes back, and goes on along it.
constexpr float kBounce = 0.3f, kSlide = 0.85f, kRest = 0.6f;

using Found = std::vector<CastHit>;

Ref<Collider> ColliderOf(const btCollisionObject* object) {
  return Ref<Collider>(static_cast<Collider*>(object->getUserPointer()));
}

struct AllRayHits : btCollisionWorld::RayResultCallback {
  Found found;
  float length;
  std::uint32_t layers;

  AllRayHits(float length, std::uint32_t layers) : length(length), layers(layers) {}
  // Only the collider's own layer counts here; the table of who meets whom plays no part in casts.
  bool needsCollision(btBroadphaseProxy* proxy) const override {
    return (static_cast<std::uint32_t>(proxy->m_collisionFilterGroup) & layers) != 0;
  }
  btScalar addSingleResult(btCollisionWorld::LocalRayResult& ray, bool isInWorld) override {
    // Bullet may give the normal in the space of the object it hit, and then it must be turned
    // into the world's.
    const btVector3 normal =
        isInWorld ? ray.m_hitNormalLocal : ray.m_collisionObject->getWorldTransform().getBasis() * ray.m_hitNormalLocal;
    // The point stays empty until RayCastAll fills it in. Bullet's fraction is a share of the way:
    // 0.25 of a length of 8 is a distance of 2.
    found.push_back({ColliderOf(ray.m_collisionObject), {}, FromBullet(normal), ray.m_hitFraction * length});
    return m_closestHitFraction;  // goes on behind it
  }
};

struct AllSweepHits : btCollisionWorld::ConvexResultCallback {
  Found found;
  float length;
  std::uint32_t layers;

  AllSweepHits(float length, std::uint32_t layers) : length(length), layers(layers) {}
  bool needsCollision(btBroadphaseProxy* proxy) const override {
    return (static_cast<std::uint32_t>(proxy->m_collisionFilterGroup) & layers) != 0;
  }
  btScalar addSingleResult(btCollisionWorld::LocalConvexResult& hit, bool isInWorld) override {
    const btVector3 normal = isInWorld
                                 ? hit.m_hitNormalLocal
                                 : hit.m_hitCollisionObject->getWorldTransform().getBasis() * hit.m_hitNormalLocal;
    found.push_back({ColliderOf(hit.m_hitCollisionObject), FromBullet(hit.m_hitPointLocal), FromBullet(normal),
                     hit.m_hitFraction * length});
    // 1 stands for the whole way, so a near hit doesn't cut off those behind it.
    return 1;
  }
};

struct Overlaps : btCollisionWorld::ContactResultCallback {
  std::vector<Ref<Collider>> found;
  const btCollisionObject* self;
  std::uint32_t layers;

  Overlaps(const btCollisionObject* self, std::uint32_t layers) : self(self), layers(layers) {}
  bool needsCollision(btBroadphaseProxy* proxy) const override {
    return (static_cast<std::uint32_t>(proxy->m_collisionFilterGroup) & layers) != 0;
  }
  btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int,
                           const btCollisionObjectWrapper* b, int, int) override {
    // Bullet also reports points that are close but still apart; those have a distance above 0 and
    // are no overlap.
    if (point.getDistance() > 0) return 0;
    // The probe can be on either side of the pair, so the collider is whichever object is not the
    // probe.
    const auto* other = a->getCollisionObject() == self ? b->getCollisionObject() : a->getCollisionObject();
    const Ref<Collider> collider = ColliderOf(other);
    // One collider can report several points, such as one for each triangle of a mesh, but is
    // listed once.
    if (std::ranges::find(found, collider) == found.end()) found.push_back(collider);
    return 0;
  }
};

std::vector<Ref<Collider>> OverlapsOf(btConvexShape& shape, const btTransform& place, std::uint32_t layers) {
  // It lives for this one question and is never added to the world, so no other query can meet it.
  btCollisionObject probe;
  probe.setCollisionShape(&shape);
  probe.setWorldTransform(place);
  Overlaps overlaps(&probe, layers);
  World::Current().Physics().Ready().world.contactTest(&probe, overlaps);
  return std::move(overlaps.found);
}

// By distance, one hit for each collider.
Found Sorted(Found found) {
  // Stable, so that among hits at distance 0 the overlaps which Sweep put in first stay ahead of
  // what the sweep itself found.
  std::ranges::stable_sort(found, {}, &CastHit::distance);
  Found once;
  for (CastHit& hit : found) {
    // The list is sorted by now, so the first hit of a collider is its nearest: of a mesh hit at 2
    // and at 5, the one at 2 stays.
    if (std::ranges::find(once, hit.collider, &CastHit::collider) == once.end()) once.push_back(std::move(hit));
  }
  return once;
}

std::optional<CastHit> First(Found found) {
  if (found.empty()) return std::nullopt;
  return std::move(found.front());
}

Found Sweep(btConvexShape& shape, const btTransform& from, const Vector3& direction, float length,
            std::uint32_t layers) {
  // Only length decides how far it goes: direction (0, 0, 5) with length 2 reaches 2.
  const Vector3 way = Normalize(direction);
  if (length <= 0 || SquaredLength(way) == 0) return {};
  AllSweepHits hits(length, layers);
  for (const Ref<Collider>& collider : OverlapsOf(shape, from, layers)) hits.found.push_back({collider, {}, {}, 0});
  btTransform to = from;
  to.setOrigin(from.getOrigin() + ToBullet(way * length));
  World::Current().Physics().Ready().world.convexSweepTest(&shape, from, to, hits);
  return Sorted(std::move(hits.found));
}

}  // namespace

std::vector<CastHit> RayCastAll(const Vector3& from, const Vector3& direction, float length, std::uint32_t layers) {
  const Vector3 way = Normalize(direction);
  if (length <= 0 || SquaredLength(way) == 0) return {};
  AllRayHits hits(length, layers);
  World::Current().Physics().Ready().world.rayTest(ToBullet(from), ToBullet(from + way * length), hits);
  for (CastHit& hit : hits.found) hit.point = from + way * hit.distance;
  return Sorted(std::move(hits.found));
}

std::optional<CastHit> RayCast(const Vector3& from, const Vector3& direction, float length, std::uint32_t layers) {
  return First(RayCastAll(from, direction, length, layers));
}

std::vector<CastHit> SphereCastAll(const Vector3& from, float radius, const Vector3& direction, float length,
                                   std::uint32_t layers) {
  btSphereShape shape(radius);
  return Sweep(shape, btTransform(btQuaternion::getIdentity(), ToBullet(from)), direction, length, layers);
}

std::optional<CastHit> SphereCast(const Vector3& from, float radius, const Vector3& direction, float length,
                                  std::uint32_t layers) {
  return First(SphereCastAll(from, radius, direction, length, layers));
}

std::vector<CastHit> CapsuleCastAll(const Vector3& a, const Vector3& b, float radius, const Vector3& direction,
                                    float length, std::uint32_t layers) {
  // Bullet's capsule stands along y around its middle, and its height is that of the straight
  // part. So it is turned from up to the line from a to b and put halfway: (0, 0, 0) and (0, 0, 2)
  // give a straight part of 2 around (0, 0, 1).
  btCapsuleShape shape(radius, Distance(a, b));
  const btTransform from(ToBullet(FromTo({0, 1, 0}, b - a)), ToBullet((a + b) * 0.5f));
  return Sweep(shape, from, direction, length, layers);
}

std::optional<CastHit> CapsuleCast(const Vector3& a, const Vector3& b, float radius, const Vector3& direction,
                                   float length, std::uint32_t layers) {
  return First(CapsuleCastAll(a, b, radius, direction, length, layers));
}

std::vector<Ref<Collider>> OverlapSphere(const Vector3& middle, float radius, std::uint32_t layers) {
  if (radius <= 0) return {};
  btSphereShape shape(radius);
  return OverlapsOf(shape, btTransform(btQuaternion::getIdentity(), ToBullet(middle)), layers);
}

PhysicsWorld::PhysicsWorld(Layers layers) : layers(std::move(layers)), space_(std::make_unique<Space>()) {}
PhysicsWorld::~PhysicsWorld() = default;

void PhysicsWorld::Add(Collider& collider) {
  space_->Add(collider, layers);
  // FollowBelow passes over children without followers, so this count must be right for a moved
  // parent to take its colliders along. Remove takes it back.
  collider.Host()->AddFollowers(1);
}

void PhysicsWorld::Remove(Collider& collider) {
  space_->Remove(collider);
  collider.Host()->AddFollowers(-1);
}

// Unlike Remove, it leaves the count of followers on the host alone.
void PhysicsWorld::Forget(Collider& collider) { space_->Remove(collider); }

// Only queues the object. The work waits for the next Ready, so moving is cheap while nobody asks.
void PhysicsWorld::Moved(SceneObject& object) { space_->moved.emplace_back(&object); }

Bounds PhysicsWorld::BoundsOf(const Collider& collider) {
  const Space::Body* body = Ready().Find(collider);
  // A collider that isn't in the space, such as one switched off, has empty bounds.
  if (!body) return {};
  btVector3 low, high;
  body->object->getCollisionShape()->getAabb(body->object->getWorldTransform(), low, high);
  return {FromBullet(low), FromBullet(high)};
}

PhysicsWorld::Space& PhysicsWorld::Ready() {
  if (!space_->moved.empty()) space_->Follow(layers);
  return *space_;
}

void PhysicsWorld::Step(float seconds) {
  // Goes through a copy, so that bodies may come and go meanwhile; one that has left the list
  // since is passed over. Contacts are told after the loop, when all bodies have moved.
  for (Rigidbody* body : std::vector(bodies_)) {
    if (body->Exists() && std::ranges::find(bodies_, body) != bodies_.end() && !body->isKinematic)
      MoveBody(*body, seconds);
  }
  TellContacts();
}

// A body without solid colliders flies through everything. One that has any moves with the first of them.
void PhysicsWorld::MoveBody(Rigidbody& body, float seconds) {
  const Ref<SceneObject> host = body.Host();
  if (body.useGravity) body.velocity += gravity * seconds;
  // Drag 2 in a step of 0.02 keeps 0.96 of the speed. The floor of 0 makes a very strong drag stop
  // the body, not turn it back.
  body.velocity *= std::max(0.f, 1 - body.drag * seconds);
  // This comes after gravity, so a body frozen along y gathers no speed of falling.
  if (body.freezePositionX) body.velocity.x = 0;
  if (body.freezePositionY) body.velocity.y = 0;
  if (body.freezePositionZ) body.velocity.z = 0;
  const Vector3 turn = body.freezeRotation ? Vector3() : body.angularVelocity * seconds;
  // The length of turn is the angle in degrees and its direction the axis: 90 a second about y
  // makes 1.8 in a step of 0.02. Multiplying from the left turns it about the world's axes, not
  // its own.
  if (const float angle = Length(turn); angle > 0) host->SetRotation(FromAngleAxis(angle, turn) * host->Rotation());
  Vector3 way = body.velocity * seconds;
  if (SquaredLength(way) == 0) return;
  // Asked for only after the turn, so that the sweep starts from the collider as it stands now.
  Space& space = Ready();
  if (const Space::Body* solid = space.SolidOf(body)) {
    btTransform from = solid->object->getWorldTransform(), to = from;
    to.setOrigin(from.getOrigin() + ToBullet(way));
    FirstSolid first(*solid->object, solid->layer, layers.MetBy(solid->layer));
    space.world.convexSweepTest(static_cast<btConvexShape*>(solid->object->getCollisionShape()), from, to, first);
    if (first.hasHit()) {
      const Vector3 normal = FromBullet(first.m_hitNormalWorld);
      // Noted right away, because the body halts just short of the other and the later search for
      // contacts may find a gap.
      if (auto* other = static_cast<Collider*>(first.m_hitCollisionObject->getUserPointer()))
        space.Touch(*solid->collider, *other, FromBullet(first.m_hitPointWorld), normal);
      // Stops a hundredth of the way early, never going backwards, and stands off a little along
      // the normal. Falling by 1 with a hit at 0.5 gives -0.49 + 0.001 = -0.489. The rest of the
      // way is lost for this step.
      way = way * std::max(0.f, first.m_closestHitFraction - 0.01f) + normal * 0.001f;
      // Splits the velocity into the part along the normal, which is turned round and weakened,
      // and the part along the surface, which is slowed. On level ground (2, -4, 0) becomes (1.7,
      // 1.2, 0).
      const Vector3 into = normal * Dot(body.velocity, normal);
      body.velocity = (body.velocity - into) * kSlide - into * kBounce;
      body.angularVelocity *= kSlide;
      // On ground no steeper than about 45 degrees a slow body comes to rest, or else gravity
      // would keep it in tiny bounces.
      if (normal.y > 0.7f && SquaredLength(body.velocity) < kRest * kRest) body.velocity = body.angularVelocity = {};
    }
  }
  // The host moves by the way of its collider, which may sit on an object below it.
  host->SetPosition(host->Position() + way);
}

void PhysicsWorld::TellContacts() {
  Space& space = Ready();
  space.FindContacts();
  // Takes the list out of the space first, so hooks can't disturb the one being walked.
  for (const Space::Touching& pair : std::exchange(space.changes, {})) {
    const auto tell = [&pair](const Ref<Collider>& self, const Ref<Collider>& other, float side) {
      if (!self) return;
      const bool isExit = pair.phase == Space::Phase::Exit;
      // An end is told even if the other was destroyed or switched off, so that a handler can undo
      // what it began on entering. The other phases need both to be active.
      if (!isExit && (!other || !other->IsActiveAndEnabled() || !self->IsActiveAndEnabled())) return;
      std::vector<Ref<ContactHandler>> handlers = self->Host()->GetAll<ContactHandler>();
      const Ref<Rigidbody> body = self->Host()->GetAbove<Rigidbody>();
      // Handlers on the body's object hear of touches of the colliders below it. Where the
      // collider sits on that same object they are in the list already and must not hear twice.
      if (body && body->Host() != self->Host()) {
        for (auto& handler : body->Host()->GetAll<ContactHandler>()) handlers.push_back(std::move(handler));
      }
      const Contact contact{other, pair.point, pair.normal * side};
      for (const Ref<ContactHandler>& handler : handlers) {
        // A hook called just before may have destroyed this one.
        if (!handler) continue;
        RunHook(*handler, pair.isTrigger ? "a trigger's hook" : "a contact's hook", [&] {
          switch (pair.phase) {
            case Space::Phase::Enter:
              return pair.isTrigger ? handler->OnTriggerEnter(other) : handler->OnCollisionEnter(contact);
            case Space::Phase::Stay:
              return pair.isTrigger ? handler->OnTriggerStay(other) : handler->OnCollisionStay(contact);
            case Space::Phase::Exit:
              return pair.isTrigger ? handler->OnTriggerExit(other) : handler->OnCollisionExit(other);
          }
        });
      }
    };
    // The pair's normal points to a, so b gets it turned round.
    tell(pair.a, pair.b, 1);
    tell(pair.b, pair.a, -1);
  }
}

}  // namespace Engine
