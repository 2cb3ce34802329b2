/*
 * Freezes an object's animator and body for a time and then restores the body's motion.
 * SetTimeStop begins or lengthens the stop, Update counts it down, and both leave the switching to
 * Stop.
 */
#include "battle/appearance/TimeStopObject.h"

#include "core/RecycleObject.h"
#include "engine/Time.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Collider.h"

#include <algorithm>

void TimeStopObject::SetTimeStop(float sustainTime) {
  // With 2 seconds left, a request for 3 gives 3 and one for 1 leaves 2.
  remaining_ = std::max(remaining_, sustainTime);
  Stop(remaining_ > 0);
}

void TimeStopObject::Update() {
  if (remaining_ <= 0) return;
  remaining_ = std::max(0.f, remaining_ - Time().delta);
  if (remaining_ == 0) Stop(false);
}

void TimeStopObject::Stop(bool isStopped) {
  // Only a real change goes on. A second stop would otherwise save the zero velocities of the
  // frozen body over the real ones.
  if (std::exchange(isStopped_, isStopped) == isStopped) return;
  if (const Ref<RecycleObject> pooled = Host()->Get<RecycleObject>()) pooled->IsPauseState = isStopped;
  if (const Ref<Animator> animator = Host()->Get<Animator>()) animator->speed = isStopped ? 0 : 1;
  const Ref<Rigidbody> body = Host()->Get<Rigidbody>();
  if (!body) return;
  if (isStopped) {
    wasKinematic_ = std::exchange(body->isKinematic, true);
    velocity_ = std::exchange(body->velocity, Vector3{});
    angularVelocity_ = std::exchange(body->angularVelocity, Vector3{});
  } else {
    body->isKinematic = wasKinematic_;
    body->velocity = velocity_;
    body->angularVelocity = angularVelocity_;
  }
}
