/*
 * Drives the particles, clips and animators below one object together and measures how long they
 * last. Enabling poses everything at second 0, takes the longest length as the lifetime, and then
 * plays or stops the parts. From then on Update counts the age, and once that passes the lifetime
 * the object goes back to its pool or is switched off. The parts are looked up anew at each call,
 * so those hung on later are included.
 */
#include "battle/appearance/FxRoot.h"

#include "battle/animation/BoneHelpers.h"
#include "battle/animation/Constraints.h"
#include "battle/animation/SplinePath.h"
#include "battle/appearance/Billboard.h"
#include "core/RecycleObject.h"
#include "engine/Time.h"
#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/graphics/ParticleSystem.h"

#include <algorithm>
#include <cmath>

ComponentParts FxRoot::Parts() {
  static constexpr Member fields[] =
      MEMBERS(FxRoot, playOnAwake, isInfiniteLoop, deactiveOnEnd, standStraight, useEffectLocalScale);
  return {fields};
}

void FxRoot::OnEnabled() {
  age_ = 0;
  // Simulate does two things here: it puts all parts at their beginning and gives the lifetime.
  lifeTime_ = Simulate(0);
  // With no length to wait for, the effect would otherwise end on the first frame that takes any
  // time. The flag stays set for later enablings.
  if (lifeTime_ == 0) isInfiniteLoop = true;
  playOnAwake ? Play() : Stop();
}

void FxRoot::Play() {
  for (const Ref<ParticleSystem>& particles : Host()->GetAllBelow<ParticleSystem>()) particles->Play();
  for (const auto& player : Host()->GetAllBelow<Engine::ClipPlayer>()) player->Play();
  for (const Ref<Animator>& animator : Host()->GetAllBelow<Animator>()) {
    // Stop leaves animators disabled, so they are enabled again before they play.
    SetEnabled(animator, true);
    if (animator->IsInitialized()) animator->Play(animator->CurrentState().path);
  }
}

void FxRoot::Stop() {
  for (const Ref<ParticleSystem>& particles : Host()->GetAllBelow<ParticleSystem>()) particles->Stop();
  for (const auto& player : Host()->GetAllBelow<Engine::ClipPlayer>()) player->Stop();
  for (const Ref<Animator>& animator : Host()->GetAllBelow<Animator>()) {
    if (!animator->IsInitialized()) continue;
    animator->Play(animator->CurrentState().path);
    // Advancing by 0 applies the first pose while the animator still runs; once disabled it would
    // keep the old one.
    animator->Advance(0);
    SetEnabled(animator, false);
  }
}

float FxRoot::Simulate(float seconds) {
  float life = 0;
  for (const Ref<ParticleSystem>& particles : Host()->GetAllBelow<ParticleSystem>()) {
    particles->Simulate(seconds);
    life = std::max(life, particles->duration);
  }
  for (const auto& player : Host()->GetAllBelow<Engine::ClipPlayer>()) {
    life = std::max(life, player->Length());
    player->Sample(seconds);
  }
  for (const Ref<Animator>& animator : Host()->GetAllBelow<Animator>()) {
    if (!animator->IsInitialized()) continue;
    const StateInfo state = animator->CurrentState();
    life = std::max(life, state.length);
    // Play takes the moment as a share of the state: 0.5 seconds into a state of 2 seconds gives
    // 0.25. A state without length gets the plain seconds, which avoids a division by zero.
    animator->Play(state.path, 0, state.length > 0 ? seconds / state.length : seconds);
    animator->Advance(0);
  }
  // Followers and constraints come after the animators, so they work from the poses just set. They
  // add nothing to the length.
  for (const auto& follower : Host()->GetAllBelow<SplinePathConstraint>()) follower->Simulate();
  for (const auto& follower : Host()->GetAllBelow<SimpleSplinePathConstraint>()) {
    follower->Restart();
    follower->Simulate(seconds);
  }
  for (const Ref<Billboard>& billboard : Host()->GetAllBelow<Billboard>()) billboard->Simulate(Camera::Main());
  for (const auto& constraint : Host()->GetAllBelow<DirectionConstraint>()) constraint->LateUpdate();
  return life;
}

void FxRoot::Update() {
  if (deactiveOnEnd) UpdateLifeTime();
  if (standStraight) StandStraight::Straighten(*Host());
}

void FxRoot::UpdateLifeTime() {
  if (isInfiniteLoop) return;
  age_ += Time().delta;
  if (age_ <= lifeTime_) return;
  // A pooled object has to go back through its pool; any other is only switched off and can be
  // enabled again.
  if (const Ref<RecycleObject> pooled = Host()->Get<RecycleObject>()) {
    pooled->Destroy();
  } else {
    SetActive(Host(), false);
  }
}
