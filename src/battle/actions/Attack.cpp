/*
 * Runs an attack from activation to its end. Activate opens a time window and switches on the
 * collider; Update counts the window down, makes the pending hit check when it is due and calls
 * Deactivate at the end. Binding through ApplyActionTask has to come first, because the later
 * steps use Owner without testing it.
 */
#include "battle/actions/Attack.h"

#include "battle/actions/ActionHelpers.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/animation/Animator.h"

#include <fmt/format.h>

#include <algorithm>

void AttackInfoHelper::Create(Character& owner, std::span<const int> tableIDXs) {
  owner.Battle->Attacks.clear();
  for (const int id : tableIDXs) {
    auto info = Create(&owner, id);
    // An id without a row leaves no gap, so positions in Attacks can differ from those in
    // tableIDXs.
    if (!info) continue;
    const auto attack = std::make_shared<Attack>();
    attack->Info = std::move(info);
    attack->ApplyActionTask(&owner);
    owner.Battle->Attacks.push_back(attack);
  }
}

Ref<AttackCollider> Attack::GetAttackCollider() const {
  if (!Owner) return nullptr;
  const CharacterBattle& battle = *Owner->Battle;
  const auto type = static_cast<std::size_t>(Info->weaponType);
  if (type == 0) return battle.FindBareHandAttackCollider(Info->bareHandAttackColliderKeyName);
  // The type is the index of the weapon in use. A negative one becomes a huge number in the cast
  // and fails the range test.
  const auto& weapon = type < battle.UsingWeaponInfos.size() ? battle.UsingWeaponInfos[type] : nullptr;
  return weapon ? weapon->WeaponAttackCollider : nullptr;
}

void Attack::ApplyActionTask(const Ref<Character>& owner) {
  Owner = Info->Owner = owner;
  // Clears the animator's bool, so that one left set can't start the attack again.
  if (Info->isAttackTrigger && Info->Trigger.hash != 0) {
    Owner->Animation->SetAnimatorBool(Info->Trigger.hash, false, false);
  }
  RemainEndTriggerTime = remainColliderActiveTime_ = 0;
  RemainCoolTime = Info->startWithCooltime ? Info->coolTime : 0;
}

void Attack::Log(std::string_view event) const {
  if (!Info->useDebugLog) return;
  Global::LogManager()->AddLog(LOG_TYPE::CHARACTER, fmt::format("AttackInfo[ {} ] - {}", Info->Trigger.name, event));
}

void Attack::Activate(const std::shared_ptr<::Skill>& skill) {
  Log("Activated!");
  if (!Owner->Battle->CanStrike()) return;
  // A new activation during the old window makes the outstanding check first; the lines below
  // would overwrite its timing.
  if (isHitCheckPending_ && remainColliderActiveTime_ > 0) SimpleHitCheck(skill);
  isHitCheckPending_ = Info->useSimpleHitCheck;
  remainColliderActiveTime_ = Info->colliderActiveTime;
  if (Info->isRangeAttack) {  // the whole volley
    const float volley = static_cast<float>(Info->rangeAttackCycleCount) * Info->rangeAttackCycleTime;
    // Five cycles of 0.3 s keep the window open for 1.5 s even if colliderActiveTime is 0.5.
    remainColliderActiveTime_ = std::max(remainColliderActiveTime_, volley);
  }
  const Ref<AttackCollider> collider = GetAttackCollider();
  if (!collider) return;
  // Attack and collider are linked before the collider is switched on. shared_from_this requires
  // that a shared_ptr already owns this attack.
  collider->SetCurrentAttack(shared_from_this());
  collider->Activate(skill);
}

void Attack::SimpleHitCheck(const std::shared_ptr<::Skill>& skill) {
  // Cleared even if there is no collider, so an activation gets at most one check.
  isHitCheckPending_ = false;
  if (const Ref<AttackCollider> collider = GetAttackCollider()) collider->SimpleHitCheck(skill);
}

void Attack::Deactivate() {
  Log("Deactivated!");
  remainColliderActiveTime_ = 0;
  if (const Ref<AttackCollider> collider = GetAttackCollider()) collider->Deactivate();
  if (Info->isComboFinalAttack) Owner->Battle->CancelComboAttack(shared_from_this());
}

// The time of what strikes goes with the animation, which may be slowed.
void Attack::Update(float delta) {
  if (RemainCoolTime > 0) {
    // Stopping at exactly 0 makes the end show once: the next update no longer enters the block.
    // The end trigger below works the same way.
    RemainCoolTime = std::max(0.f, RemainCoolTime - delta);
    if (RemainCoolTime == 0) Log("CoolTime is Over!");
  }
  if (RemainEndTriggerTime > 0) {
    RemainEndTriggerTime = std::max(0.f, RemainEndTriggerTime - delta);
    if (RemainEndTriggerTime == 0 && Info->EndTrigger.hash != 0) {
      Log("EndTriggerTime is Over!");
      SetEndTrigger(false);
    }
  }
  if (remainColliderActiveTime_ <= 0) return;
  const Ref<Animator>& animator = Owner->Animation->BaseAnimator;
  // At an animator speed of 0.5, a delta of 0.1 s uses up 0.05 s of the window. The cooldown above
  // runs on the plain delta.
  remainColliderActiveTime_ -= delta * (animator ? animator->speed : 1);
  // Counted from the window's end: a ratio of 0.5 and 0.5 s of active time give 0.25, so the check
  // comes once less than 0.25 s remains.
  const float checkAt = (1 - Info->simpleHitCheckTimingRatio) * Info->colliderActiveTime;
  if (isHitCheckPending_ && remainColliderActiveTime_ < checkAt) SimpleHitCheck(Skill.lock());
  if (remainColliderActiveTime_ > 0) return;
  // With a ratio of 1, checkAt is 0, and a window that ends at exactly 0 isn't below it. The check
  // is made here, before the collider goes off.
  if (isHitCheckPending_) SimpleHitCheck(Skill.lock());
  Deactivate();
}

void Attack::SetEndTrigger(bool sendForWeapon) {
  const std::int32_t trigger = Info->Trigger.hash, end = Info->EndTrigger.hash;
  CharacterAnimation& animation = *Owner->Animation;
  animation.SetAnimatorBool(trigger, false, false);
  if (end != 0) animation.SetAnimatorBool(end, true, false);
  // Only the weapon's animator gets sendForWeapon; the character's own calls pass false.
  const Ref<AttackCollider> weapon = Info->isNeedWeaponMotion ? GetAttackCollider() : nullptr;
  if (!weapon) return;
  weapon->SetAnimatorBool(trigger, false, sendForWeapon);
  if (end != 0) weapon->SetAnimatorBool(end, true, sendForWeapon);
}
