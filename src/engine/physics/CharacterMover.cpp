/*
 * Moves a capsule through a Bullet world by sweeping it rather than by forces. `Move` first leaves
 * overlaps, then goes up, across and down by `Slide`, which stops a skin's width before an
 * obstacle and turns the rest of the way along it. `position` leads during a move; `body` follows
 * through `Place`, which must come before contact tests and handlers. `sides` gathers what was
 * touched, and its value from before the call tells whether the capsule stood.
 */
#include "engine/physics/CharacterMover.h"

#include <algorithm>

namespace Engine {
namespace {

const btVector3 kUp(0, 1, 0);

bool IsPassed(const btCollisionObject& other, int family) { return family != -1 && other.getUserIndex() == family; }

struct Nearest : btCollisionWorld::ClosestConvexResultCallback {
  const btCollisionObject* self;
  int family = -1;
  bool onlyMeshes = false;
  btVector3 by;
  Nearest(const btVector3& from, const btVector3& to, const btCollisionObject* self, int group, int mask)
      : ClosestConvexResultCallback(from, to), self(self), by(to - from) {
    m_collisionFilterGroup = group;
    m_collisionFilterMask = mask;
  }
  // Asked before the dear part: a sweep against the capsule itself alone costs 50 microseconds. Triggers stop nobody.
  bool needsCollision(btBroadphaseProxy* proxy) const override {
    auto* other = static_cast<btCollisionObject*>(proxy->m_clientObject);
    return other != self && other->hasContactResponse() && !IsPassed(*other, family) &&
           (!onlyMeshes || other->getCollisionShape()->isConcave()) &&
           ClosestConvexResultCallback::needsCollision(proxy);
  }
  btScalar addSingleResult(btCollisionWorld::LocalConvexResult& hit, bool inWorld) override {
    auto* other = hit.m_hitCollisionObject;
    btVector3 normal = inWorld ? hit.m_hitNormalLocal : other->getWorldTransform().getBasis() * hit.m_hitNormalLocal;
    // The closest fraction stays as it was, so a surface that blocks the way can still be found
    // behind this one. Without this, a capsule touching a wall couldn't walk away from it.
    if (normal.dot(by) >= -1e-6f) return 1;  // leaving it, or along it
    return ClosestConvexResultCallback::addSingleResult(hit, inWorld);
  }
};

struct Deepest : btCollisionWorld::ContactResultCallback {
  const btCollisionObject* self;
  bool alsoMeshes;
  int family = -1;
  bool needsCollision(btBroadphaseProxy* proxy) const override {
    const auto& other = *static_cast<btCollisionObject*>(proxy->m_clientObject);
    return &other != self && !IsPassed(other, family) && (alsoMeshes || !other.getCollisionShape()->isConcave()) &&
           ContactResultCallback::needsCollision(proxy);
  }
  btVector3 out{0, 0, 0};
  btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int,
                           const btCollisionObjectWrapper* b, int, int) override {
    bool first = a->getCollisionObject() == self;
    if (!(first ? b : a)->getCollisionObject()->hasContactResponse()) return 0;
    // Overlaps of up to a millimetre are left alone.
    if (point.getDistance() < -0.001f) {
      // Bullet's normal points from b to a, so it is turned round where the capsule is b. A
      // distance of -0.05 becomes a push of 0.05 out of the other.
      btVector3 push = point.m_normalWorldOnB * (first ? 1 : -1) * -point.getDistance();
      if (push.length2() > out.length2()) out = push;
    }
    return 0;
  }
};

}  // namespace

// The capsule's middle part is the height without both round ends, and 0 if they alone are higher.
CharacterMover::CharacterMover(btCollisionWorld& world, float radius, float height, int group, int mask)
    : world_(world), shape_(radius, std::max(0.f, height - 2 * radius)), group_(group), mask_(mask) {
  body.setCollisionShape(&shape_);
  body.setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT | btCollisionObject::CF_CHARACTER_OBJECT);
}

void CharacterMover::Place() { body.getWorldTransform().setOrigin(position); }

CharacterMover::Hit CharacterMover::Sweep(const btVector3& by, bool onlyMeshes) {
  btTransform from, to;
  from.setIdentity(), to.setIdentity();
  from.setOrigin(position), to.setOrigin(position + by);
  Nearest nearest(position, position + by, &body, group_, mask_);
  nearest.family = family;
  nearest.onlyMeshes = onlyMeshes;
  world_.convexSweepTest(&shape_, from, to, nearest, 0);
  if (!nearest.hasHit()) return {};
  return {nearest.m_hitCollisionObject, nearest.m_hitPointWorld, nearest.m_hitNormalWorld.normalized(),
          nearest.m_closestHitFraction};
}

void CharacterMover::Slide(btVector3 by, bool vertical, const Hit* known) {
  btVector3 wanted = by, first(0, 0, 0);
  for (int turn = 0; turn < 5 && by.length2() > 1e-10f; ++turn) {
    float length = by.length();
    btVector3 direction = by / length;
    // Looks a skin's width further than it goes, to keep that gap at the end too. A known hit
    // saves the first sweep, and must come from this same place and way.
    Hit hit = known ? *known : Sweep(direction * (length + skin));
    known = nullptr;
    if (!hit.other) {
      position += by;
      return;
    }
    // With a length of 1, a skin of 0.01 and a hit at half the sweep, 0.5 * 1.01 - 0.01 leaves
    // 0.495 to go. Nearer than the skin it is 0, so the capsule isn't drawn back.
    float free = std::clamp(hit.fraction * (length + skin) - skin, 0.f, length);
    position += direction * free;
    bool floor = hit.normal.y() >= steepest;
    sides |= hit.normal.y() < -steepest ? kAbove : floor ? kBelow : kSides;

    btVector3 before = position;
    if (onContact) {
      // The handler may look at the body, so it must stand where the capsule has come to.
      Place();
      onContact({hit.other, hit.point, hit.normal, direction, free});
      if (!(position == before)) return;  // moved elsewhere by the handler
    }
    if (vertical && floor) return;  // stands: no creeping down a gentle slope

    by = direction * (length - free);
    btVector3 normal = hit.normal;
    if (!vertical && !floor && normal.y() > 0)
      normal = (normal - kUp * normal.y()).normalized();  // no climbing of steep walls
    by -= normal * by.dot(normal);
    if (turn && by.dot(first) < 0) {  // between two walls: only along their edge
      // The edge is at right angles to both normals. Where these are nearly parallel there is no
      // edge to follow, and the capsule stops.
      btVector3 edge = first.cross(normal);
      by = edge.length2() > 1e-6f ? edge * (by.dot(edge) / edge.length2()) : btVector3(0, 0, 0);
    }
    // Never back against the wish, or it would tremble in a corner.
    if (by.dot(wanted) <= 0) return;
    // The next turn compares with this surface, the latest one.
    first = normal;
  }
}

// Up gentle slopes, but through no mesh, such as the level's edge: it wouldn't come back.
void CharacterMover::GiveWay(btVector3 by) {
  for (int turn = 0; turn < 2; ++turn) {
    const float length = by.length();
    if (length < 1e-5f) return;
    const btVector3 direction = by / length;
    const Hit mesh = Sweep(direction * (length + skin), true);
    const float free = mesh.other ? std::clamp(mesh.fraction * (length + skin) - skin, 0.f, length) : length;
    position += direction * free;
    // A gentle slope turns the rest of the push along itself for the second turn; a steep mesh
    // ends it.
    if (!mesh.other || mesh.normal.y() < steepest) return;
    by = direction * (length - free);
    by -= mesh.normal * by.dot(mesh.normal);
  }
}

// Others may have moved into the capsule. A mesh can't, and asking it is dear: only after the capsule was placed anew.
void CharacterMover::LeaveOverlaps() {
  // Compared before the first `Place`, which makes both the same.
  bool placed = !(position == body.getWorldTransform().getOrigin());
  // Each turn leaves the deepest overlap alone, as that may lead into another; after four the move
  // goes on regardless.
  for (int turn = 0; turn < 4; ++turn) {
    Place();
    Deepest deepest;
    deepest.self = &body;
    deepest.alsoMeshes = placed;
    deepest.family = family;
    deepest.m_collisionFilterGroup = group_;
    deepest.m_collisionFilterMask = mask_;
    world_.contactTest(&body, deepest);
    if (deepest.out.length2() == 0) return;
    GiveWay(deepest.out);
  }
}

int CharacterMover::Move(btVector3 by, float seconds) {
  // Read before `sides` is emptied for this move.
  bool stood = sides & kBelow;
  sides = kNone;
  LeaveOverlaps();
  // The start is taken after the overlaps are left, so being pushed out doesn't count as speed.
  btVector3 start = position, flat(by.x(), 0, by.z());
  if (by.y() > 0) Slide(kUp * by.y(), true);
  if (flat.length2() > 0) {
    // On the ground the capsule is lifted over small steps first and set down again.
    btVector3 low = position;
    float lift = 0;
    Hit ahead;
    const bool mayClimb = stood && by.y() <= 0 && stepHeight > 0;
    if (mayClimb) {
      ahead = Sweep(flat + flat.normalized() * skin);
      // Gentle slopes need no lift, since `Slide` leads up them.
      if (ahead.other && ahead.normal.y() < steepest) {
        // Rises as far as there is room: with a step of 0.3, a skin of 0.01 and a ceiling at half
        // the sweep, 0.5 * 0.31 - 0.01 gives 0.145.
        lift = std::clamp(Sweep(kUp * (stepHeight + skin)).fraction * (stepHeight + skin) - skin, 0.f, stepHeight);
        position += kUp * lift;
      }
    }
    // Without a lift the capsule still stands where `ahead` was swept, so that hit holds.
    Slide(flat, false, mayClimb && lift == 0 ? &ahead : nullptr);
    if (lift > 0) {
      float reach = lift + 2 * skin;
      Hit below = Sweep(kUp * -reach);
      if (below.other && below.normal.y() < steepest) {  // nothing to stand on up there
        // Takes back the lifted way and goes the same way again from below, where the obstacle
        // stops it.
        position = low;
        Slide(flat, false);
      } else {
        // Set down by no more than the lift; any real fall is left to the downward part.
        position -= kUp * std::clamp(below.fraction * reach - skin, 0.f, lift);
      }
    }
  }
  // On level ground this is what finds the floor, so a move without any fall ends as not standing
  // there.
  if (by.y() < 0) Slide(kUp * by.y(), true);
  Place();
  velocity = seconds > 0 ? (position - start) / seconds : btVector3(0, 0, 0);
  return sides;
}

}  // namespace Engine
