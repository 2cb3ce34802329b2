/*
 * Passes animator parameters to a character's body animator and its part animators, and switches
 * the look-ats, foot locks and IK that correct the pose. A write first passes an authority check,
 * then the list of hashes that CharacterRoot keeps for the present controller, and then goes to
 * the animators here and, where asked, to the NetworkSceneAnimator. The counts of the owner's
 * motion states decide which corrections run. Parameters reach nobody until the animator is
 * initialized and CharacterRoot has filled its list, after which that list's coroutine calls
 * InitializeAnimator again.
 */
#include "battle/animation/CharacterAnimation.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/animation/BoneHelpers.h"
#include "battle/animation/CharacterBaseAnimator.h"
#include "battle/animation/CharacterRoot.h"
#include "battle/animation/HeadLook.h"
#include "battle/animation/Limbs.h"
#include "battle/animation/SimpleLookAt.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/hits/AttackCollider.h"
#include "battle/level/IngameSetting.h"
#include "core/Global.h"

#include <algorithm>

constinit const Type CharacterAnimation::type = StructType<CharacterAnimation>({});

void CharacterAnimation::OnCreated() {
  CharacterRoot = Host()->Get<::CharacterRoot>();
  restorers_ = Host()->GetAllBelow<LocalTransformRestorer>();
}

void CharacterAnimation::OnStarted() {
  simpleIks_ = Host()->GetAllBelow<SimpleIK>(Visit::All);
  InitializeBaseAnimator();
}

void CharacterAnimation::InitializeBaseAnimator() {
  // An animator that was set beforehand is kept. The component added to its host carries root
  // motion and clip events back to the owner, and GetOrAdd keeps a second call from adding
  // another.
  if (!BaseAnimator) BaseAnimator = Host()->GetBelow<Animator>(Visit::All);
  if (BaseAnimator) BaseAnimator->Host()->GetOrAdd<CharacterBaseAnimator>()->Owner = Owner();
}

void CharacterAnimation::InitializeForOutgame() {
  InitializeAnimator(false);
  FindLookAts();
  for (const auto& look : simpleLookAts_) look->SetIsIngameState(false);
  for (const Ref<LockFoot>& foot : lockFoots_) SetEnabled(foot, false);  // screens may show it at any height
}

void CharacterAnimation::InitializeForIngame() {
  FindLookAts();
  for (const auto& look : simpleLookAts_) look->SetIsIngameState(true);
  // Forced, because the stored state may already equal the wanted one while the look-ats just
  // found have never been told.
  UpdateLookAtEnableState(true);
  lockFoots_ = Host()->GetAllBelow<LockFoot>();
  UpdateLockFoots();
  if (CharacterRoot) CharacterRoot->IsHitting = false;
  InitializeAnimator(true);
}

void CharacterAnimation::Update(float) {
  // Two counts work apart here: SimpleIkDisable switches the components off altogether, while
  // IkEnable only moves the ratio between 0 and 1 on those that run.
  const bool isOn = !Owner()->Is(MotionCount::SimpleIkDisable);
  for (const Ref<SimpleIK>& ik : simpleIks_) {
    if (!ik) continue;
    ik->FKIKRatio = Owner()->Is(MotionCount::IkEnable) ? 1 : 0;
    if (ik->IsEnabled() != isOn) SetEnabled(ik, isOn);
  }
}

// ---- Parameters

template <class Write>
bool CharacterAnimation::WriteAll(std::int32_t hash, const Write& write) {
  // True means that the body's animator took the write, and Replicate and SetAnimatorTrigger send
  // nothing without it. An empty hash list refuses everything, which holds writes back while a new
  // controller's parameters are being listed. Without a CharacterRoot there is no such filter.
  // Parts are written without a check of their own.
  if (!BaseAnimator || !BaseAnimator->IsInitialized()) return false;
  if (CharacterRoot && !std::ranges::count(CharacterRoot->AnimatorParamNameHashes, hash)) return false;
  write(*BaseAnimator);
  for (const Ref<Animator>& part : characterPartAnimators) {
    if (part) write(*part);
  }
  return true;
}

static Ref<NetworkSceneAnimator> AnimatorOf(const Ref<NetworkSceneObject>& object) {
  return object ? object->NetworkSceneAnimator() : nullptr;
}

namespace {

// The unnamed last parameter only picks the overload, so that Replicate can read with the type of
// the value it is about to write.
bool Read(const Animator& animator, std::int32_t hash, bool) { return animator.GetBool(hash); }
float Read(const Animator& animator, std::int32_t hash, float) { return animator.GetFloat(hash); }
std::int32_t Read(const Animator& animator, std::int32_t hash, std::int32_t) { return animator.GetInteger(hash); }

template <class To>
void Write(To& to, std::int32_t hash, bool value) {
  to.SetBool(hash, value);
}
template <class To>
void Write(To& to, std::int32_t hash, float value) {
  to.SetFloat(hash, value);
}
template <class To>
void Write(To& to, std::int32_t hash, std::int32_t value) {
  to.SetInteger(hash, value);
}

}  // namespace

// Only changes are sent.
template <class Value>
void CharacterAnimation::Replicate(std::int32_t hash, Value value, bool isSent) {
  // InitializeAnimator sets isInitializing_ so that players without authority can still put their
  // own copy into its starting pose.
  if (!isInitializing_ && !Owner()->HasAuthority()) return;
  // Must be read before WriteAll, since afterwards the animator already holds the value and
  // nothing would count as new. Going from 0 to 1 is sent once; setting 1 again is written here
  // but not sent.
  const bool isNew = isSent && BaseAnimator && Read(*BaseAnimator, hash, value) != value;
  if (!WriteAll(hash, [=](Animator& animator) { Write(animator, hash, value); }) || !isNew) return;
  if (const Ref<NetworkSceneAnimator> others = AnimatorOf(Owner()->NetworkSceneObject)) Write(*others, hash, value);
}

void CharacterAnimation::SetAnimatorBool(std::int32_t hash, bool value, bool send) { Replicate(hash, value, send); }
void CharacterAnimation::SetAnimatorFloat(std::int32_t hash, float value, bool send) { Replicate(hash, value, send); }
void CharacterAnimation::SetAnimatorInteger(std::int32_t hash, std::int32_t value, bool send) {
  Replicate(hash, value, send);
}

// Everybody cheers by himself.
void CharacterAnimation::SetAnimatorTrigger(std::int32_t hash, bool sendToNetworkImmediately) {
  // Without authority Victory alone gets through, and only on this machine. The two attack flags
  // are cleared first, on the body's animator directly, so neither is still set when the trigger
  // arrives.
  if (!isInitializing_ && !Owner()->HasAuthority()) {
    if (hash != AnimatorHash::Victory || !BaseAnimator) return;
    for (const char* attack : {"MeleeAttack", "RangeAttack"}) BaseAnimator->SetBool(NameHash(attack), false);
    return SetLocalAnimatorTrigger(hash);
  }
  // A trigger has no earlier value to compare with, so each accepted call that asks for sending is
  // sent, repeats included.
  if (!WriteAll(hash, [hash](Animator& animator) { animator.SetTrigger(hash); }) || !sendToNetworkImmediately) return;
  if (const Ref<NetworkSceneAnimator> others = AnimatorOf(Owner()->NetworkSceneObject)) others->SetTrigger(hash);
}

// Goes past the authority check and the network; a hash that the controller lacks is dropped
// silently by WriteAll.
void CharacterAnimation::SetLocalAnimatorTrigger(std::int32_t hash) {
  WriteAll(hash, [hash](Animator& animator) { animator.SetTrigger(hash); });
}
void CharacterAnimation::SetLocalAnimatorBool(std::int32_t hash, bool value) {
  WriteAll(hash, [=](Animator& animator) { animator.SetBool(hash, value); });
}
void CharacterAnimation::SetLocalAnimatorFloat(std::int32_t hash, float value) {
  WriteAll(hash, [=](Animator& animator) { animator.SetFloat(hash, value); });
}

void CharacterAnimation::InitializeAnimator(bool isIngame) {
  using namespace AnimatorHash;
  if (!BaseAnimator) return;
  SetEnabled(BaseAnimator, true);
  // Lets the setters below pass without authority. It has to be cleared again before returning, or
  // later writes from players who don't decide would get through as well. None of these values is
  // sent, as each machine sets its own.
  isInitializing_ = true;
  for (const std::int32_t flag : {IsDeathState, IsMoribundState, IsMoving, KnockBack, IsKnockBackState, FlyBack, UpBack,
                                  DownBack, DownIdleEnd, Victory, SkipCutScene}) {
    SetAnimatorBool(flag, false, false);
  }
  for (const std::int32_t speed : {ForwardSpeed, RightwardSpeed, UpVelocity}) SetAnimatorFloat(speed, 0, false);
  SetAnimatorBool(IsOnGround, true, false);
  // Set only for characters other than monsters, in a battle whose setting is a multiplayer game;
  // on screens it is false.
  SetAnimatorBool(NoCutScene, isIngame && !Owner()->IsMonster() && CurrentIngameSetting().IsMultiPlayerGame(), false);
  SetAnimatorBool(PeaceIdle, !isIngame, false);
  SetAnimatorBool(BattleIdle, isIngame, false);
  isInitializing_ = false;
  // Advancing by 0 has the animator take in the new parameters at once, without moving on in time.
  BaseAnimator->Advance(0);
}

// ---- What corrects the pose

void CharacterAnimation::FindLookAts() {
  // Searches only for what is still missing, so both initializers may call it. The stored target
  // is handed out again at the end because look-ats found just now haven't received it.
  if (!headLook_) headLook_ = Host()->Get<HeadLook>();
  if (!headLookMonster_) headLookMonster_ = Host()->Get<HeadLookMonster>();
  if (simpleLookAts_.empty()) simpleLookAts_ = Host()->GetAllBelow<SimpleLookAt>();
  SetLookAtTarget(lookAtTarget_);
}

void CharacterAnimation::SetLookAtTarget(const Ref<SceneObject>& target) {
  lookAtTarget_ = target;
  if (headLook_) headLook_->target = target;
  // Without a target the monster's head look keeps its former one, while the others are given
  // none.
  if (headLookMonster_ && target) headLookMonster_->target = target;
  for (const Ref<SimpleLookAt>& look : simpleLookAts_) {
    if (look) look->SetLookAtTarget(target);
  }
}

void CharacterAnimation::SetLookAtPauseState(bool isPauseState) {
  if (headLook_) headLook_->IsPauseState = isPauseState;
  if (headLookMonster_) headLookMonster_->IsPauseState = isPauseState;
  for (const Ref<SimpleLookAt>& look : simpleLookAts_) {
    if (look) look->SetPauseState(isPauseState);
  }
}

// People look at somebody on screens, monsters in battles.
void CharacterAnimation::UpdateLookAtEnableState(bool forceUpdate) {
  // A hit overrides the permission to look, so heads stop following for as long as the Hit count
  // holds.
  const bool isOn = Owner()->Is(MotionCount::LookAtEnable) && !Owner()->Is(MotionCount::Hit);
  // The new state is stored even when nothing else happens. Skipping equal states keeps
  // EnableHeadLook from being called again and again.
  if (std::exchange(isLookAtEnable_, isOn) == isOn && !forceUpdate) return;
  if (headLook_) {
    // Being enabled isn't enough to leave it alone: a head look that is about to be disabled has
    // to be enabled afresh, or it would still go out.
    if (!isOn || Global::IsInGame()) {
      headLook_->DisableHeadLook();
    } else if (!headLook_->IsEnabled() || headLook_->WillbeDisabled()) {
      headLook_->EnableHeadLook(false);
    }
  }
  if (headLookMonster_)
    isOn&& Global::IsInGame() ? headLookMonster_ -> EnableHeadLook() : headLookMonster_->DisableHeadLook();
  for (const Ref<SimpleLookAt>& look : simpleLookAts_) {
    if (look) look->SetEnableLookAtTarget(isOn);
  }
}

void CharacterAnimation::EnableHeadLook(bool reset) {
  if (headLook_) headLook_->EnableHeadLook(reset);
}
void CharacterAnimation::DiableHeadLook(bool) {
  if (headLook_) headLook_->DisableHeadLook();
}
void CharacterAnimation::EnableHeadLookMonster(bool) {
  if (headLookMonster_) headLookMonster_->EnableHeadLook();
}
void CharacterAnimation::DiableHeadLookMonster(bool) {
  if (headLookMonster_) headLookMonster_->DisableHeadLook();
}

void CharacterAnimation::ActivateLocalTransformRestorers() {
  for (const Ref<LocalTransformRestorer>& restorer : restorers_) {
    if (restorer) restorer->RestoreLocalTransform();
  }
}

void CharacterAnimation::UpdateLockFoots() {
  for (const Ref<LockFoot>& foot : lockFoots_) SetEnabled(foot, !Owner()->Is(MotionCount::LockFootDisable));
}

// The first weapon that has the handle gives it.
void CharacterAnimation::UpdateWeaponIKHandleInfos() {
  for (const Ref<SimpleIK>& ik : simpleIks_) {
    if (!ik || ik->IKHandleName.empty()) continue;
    for (const auto& weapon : Owner()->Battle->UsingWeaponInfos) {
      if (!weapon || !weapon->WeaponAttackCollider) continue;
      // A weapon without the handle writes null and the search goes on, so null remains if none
      // has it. With no weapon that has a collider, the former handle stays.
      ik->IKHandle = weapon->WeaponAttackCollider->GetIKHandleTransform(ik->IKHandleName);
      if (ik->IKHandle) break;
    }
  }
}
