/*
 * Starts, carries out and ends a character's attacks, and keeps what they are aimed at. RunAttack
 * begins the motion through animator triggers and starts the cool time; ActivateAttack, called by
 * trigger name, makes the blow take effect, unless Reload uses the call up, and adds a jump or
 * dash. StopAttack asks for the end of the motion, while CancelComboAttack forgets the running
 * combo. The direction methods turn steering or the current target into the AttackDirection that
 * Dash then reads from the movement.
 */
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/character/Character.h"
#include "battle/control/PlayerController.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"

#include <algorithm>
#include <limits>

template <class Test>
static std::shared_ptr<Attack> Find(const std::vector<std::shared_ptr<Attack>>& attacks, const Test& test) {
  // Info is read without a test, so each attack in the list must have one. The first match wins.
  const auto found = std::ranges::find_if(attacks, [&](const auto& attack) { return test(*attack->Info); });
  return found == attacks.end() ? nullptr : *found;
}
std::shared_ptr<Attack> CharacterBattle::FindAttack(std::string_view triggerName) const {
  // An empty name finds nothing, even if some attack has no trigger name itself.
  return Find(Attacks,
              [&](const AttackInfo& info) { return !triggerName.empty() && info.Trigger.name == triggerName; });
}
std::shared_ptr<Attack> CharacterBattle::FindAttack(int tableIDX) const {
  return Find(Attacks, [&](const AttackInfo& info) { return info.TableIDX == tableIDX; });
}

// During an attack the same order asks for the next one of its combo.
void CharacterBattle::RunAttack(const std::shared_ptr<Attack>& attack, bool forceExcute) {
  if (!attack) return;
  const AttackInfo& info = *attack->Info;
  CharacterAnimation& animation = *Animation();
  const Ref<AttackCollider> weapon = info.isNeedWeaponMotion ? attack->GetAttackCollider() : nullptr;
  if (!forceExcute && !IsEnableAttack(attack)) {
    // A hash of 0 means that the attack has no follow-up, and the refused order is dropped.
    if (info.ExtraTrigger.hash == 0) return;
    animation.SetAnimatorTrigger(info.ExtraTrigger.hash, true);
    if (weapon) weapon->SetAnimatorTrigger(info.ExtraTrigger.hash);
    return;
  }
  ForgetSkillEnd();
  Log("Attack", info.Trigger.name, info.useDebugLog);
  attack->FindAttackTargets();
  SetHasAttackHitSucceeded(true);
  attack->RemainCoolTime = info.coolTime;
  const auto setBool = [&](std::int32_t hash, bool value) {
    if (hash != 0) animation.SetAnimatorBool(hash, value, false);
  };
  // The animator is told to skip the dash when the target cannot be reached by one within the
  // valid distance.
  if (info.isDashAttack) setBool(AnimatorHash::IsDashSkip, !Movement()->IsTargetDashEnable(info.validMaxDistance()));
  setBool(WallActionTrigger.hash, false);
  if (info.isAttackTrigger) {
    setBool(NameHash("SkillEnd"), false);
    // A player's sword goes out with the next report: its combos would flood the others.
    animation.SetAnimatorTrigger(info.Trigger.hash, !(Owner()->IsPlayer() && Owner()->IsMelee()));
    // An end left over from the last attack would otherwise cut this one short.
    setBool(info.EndTrigger.hash, false);
    if (weapon) {
      weapon->SetAnimatorBool(info.Trigger.hash, true, true);
      weapon->SetAnimatorBool(info.EndTrigger.hash, false, true);
    }
  }
  // Puts the end as far off as a float can; ResetRemainEndTriggerTime brings it down to 0.
  attack->RemainEndTriggerTime = std::numeric_limits<float>::max();
  OnStartAttack();
}

void CharacterBattle::ActivateAttack(std::string_view triggerName, const std::shared_ptr<Skill>& skill) {
  Log("ActivateAttack", triggerName);
  const std::shared_ptr<Attack> attack = CanStrike() ? FindAttack(triggerName) : nullptr;
  // Reload must come before Activate: when the magazine is empty, this call starts the reloading
  // instead of a shot.
  if (!attack || Reload(*attack)) return;
  attack->Activate(skill);
  const AttackInfo& info = *attack->Info;
  if (info.isJumpAttack) Movement()->Velocity.y = info.attackJumpSpeed;
  if (info.isDashAttack && !IsSilentState) Dash(info);
  if (info.isComboAttack) {
    // A combo attack is remembered so that StopAllActions can cancel it. Others just have their
    // trigger taken back.
    currentComboAttack_ = attack;
  } else if (info.isAttackTrigger) {
    Animation()->SetAnimatorBool(info.Trigger.hash, false, false);
  }
}

bool CharacterBattle::Reload(const Attack& attack) {
  const std::string& name = attack.Info->Trigger.name;
  if (!Owner()->IsRanger() || maxBulletCount_ <= 0 || (name != "RangeAttack1" && name != "RangeAttack2")) return false;
  // The count is of bullets spent, not left. With a maximum of 3, three shots show 2, 1 and 0 and
  // return false; the fourth call finds 3 spent, sets the count to 0, reloads and returns true.
  const bool isEmpty = currentBulletCount_ >= maxBulletCount_;
  currentBulletCount_ = isEmpty ? 0 : currentBulletCount_ + 1;
  const Ref<ReloadDisplay> display = IsPlayersOwn() ? CurrentIngameSetting().ReloadUI : nullptr;
  if (display) display->UpdateBulletCount(isEmpty ? 0 : maxBulletCount_ - currentBulletCount_);
  if (!isEmpty) return false;
  if (display) display->ActiveReload();
  Animation()->SetAnimatorTrigger(NameHash("Reload"), true);
  if (const Ref<AttackCollider> weapon = attack.GetAttackCollider()) {
    weapon->SetAnimatorBool(NameHash("RangeAttack"), false, true);
    weapon->SetAnimatorBool(NameHash("RangeAttackEnd"), true, true);
  }
  return true;
}

void CharacterBattle::Dash(const AttackInfo& info) {
  CharacterMovement& movement = *Movement();
  if (info.isTargetDash) return movement.TargetDash(info.dashSpeed, info.dashTime);
  const bool isSteered = !movement.IsDodgeState() && IsPlayersOwn();
  // Has to run before AttackDirection is read below, since it writes it. The 0 asks for the
  // default turning speed.
  if (isSteered) UpdateAttackDirection(0);
  movement.Dash(isSteered ? movement.AttackDirection : Host()->Forward(), info.dashSpeed, info.dashTime);
}

void CharacterBattle::StopAttack(const std::shared_ptr<Attack>& attack) {
  if (!attack || !attack->Info->isAttackTrigger || !Animation()->BaseAnimator) return;
  attack->SetEndTrigger(true);
}

void CharacterBattle::StopAllAttacks() {
  // Walks over a copy, so the loop holds even if stopping an attack changes the list.
  for (const auto& attack : std::vector(Attacks)) StopAttack(attack);
}

void CharacterBattle::ResetRemainEndTriggerTime(std::string_view triggerName) {
  if (const auto attack = FindAttack(triggerName)) attack->RemainEndTriggerTime = 0;
}

void CharacterBattle::CancelComboAttack(const std::shared_ptr<Attack>& attack) {
  if (!attack) return;
  // The argument can be a reference to currentComboAttack_ itself, as from StopAllActions.
  // Clearing the member would then empty it too, so a copy keeps the attack alive to the end.
  const std::shared_ptr<Attack> kept = attack;
  if (kept->Info->ComboTriggerNameHash != 0) {
    Animation()->SetAnimatorBool(kept->Info->ComboTriggerNameHash, false, false);
  }
  if (kept == currentComboAttack_) currentComboAttack_ = nullptr;
}

// Blows of those who fight close by are felt: once in an attack, time almost stands still.
void CharacterBattle::OnStartAttack() {
  const CharacterClass own = Owner()->characterClass;
  const bool isClose = own == CharacterClass::Tanker || own == CharacterClass::Melee;
  // Starting from 0 gives each attack its own slowdown. The end of an attack comes through here as
  // well, so nothing is carried over.
  hitStiffenCount = 0;
  hitStiffenTime = isClose ? 0.13f : 0;
  stiffenAniSpeedRatio = isClose ? 0.01f : 1;
}

void CharacterBattle::OnEndAttack() {
  // The next attack has to look for its targets anew.
  for (const auto& attack : Attacks) attack->HasFindAttackTargets = false;
  StopAttackDirecting();
  OnStartAttack();
}

// ---- Its target

// Where the player steers, else to what it aims at.
void CharacterBattle::UpdateAttackDirection(float angleSpeed) {
  const Ref<PlayerController> controller = IsPlayersOwn() ? Level::IngameManager()->PlayerController : nullptr;
  const Ref<Character>& target = Owner()->TargetCharacter();
  const Vector3 center = CenterTransform()->Position();
  // A marked body may have no collider; the target character's center then serves instead.
  const Ref<Collider> body = TargetBodyCollider ? TargetBodyCollider->Collider() : nullptr;
  Vector3 direction = Host()->Forward();
  if (controller && controller->IsPressingMovingInput()) {
    direction = controller->GetAttackDirection();
  } else if (body) {
    direction = body->WorldBounds().Center() - center;
  } else if (target) {
    direction = target->Battle->CenterTransform()->Position() - center;
  }
  CharacterMovement& movement = *Movement();
  movement.AttackDirection = FlatDirection(direction);
  movement.AttackDirectingAngleSpeed =
      angleSpeed > 0 ? angleSpeed : CharacterMovement::DefaultAttackDirectingAngleSpeed;
}

void CharacterBattle::SetTargetBodyCollider(const Ref<BodyCollider>& body) {
  // The early return keeps the counts right. Each body counts those who aim at it: with two on it,
  // one turning away leaves 1, and the new body gains 1.
  if (body == TargetBodyCollider) return;
  if (TargetBodyCollider) TargetBodyCollider->SetTargetOverlapCount(TargetBodyCollider->TargetOverlapCount() - 1);
  TargetBodyCollider = body;
  if (body) body->SetTargetOverlapCount(body->TargetOverlapCount() + 1);
}

// It has no eye for anybody else.
void CharacterBattle::Provoke(const Ref<Character>& provokerCharacter, float sustainTime) {
  if (IsDeathState || IsMoribundState || !provokerCharacter) return;
  if (Owner()->AiController) Owner()->AiController->OnTaunted(provokerCharacter, 1, sustainTime);
  Owner()->SetCameraTargetCharacter(provokerCharacter);
  Owner()->SetTargetCharacter(provokerCharacter);
  // A time of 0 or less still changes the target but leaves the remaining time of an earlier
  // provocation as it was.
  if (sustainTime > 0) ProvokeRemainTime = sustainTime;
  SetActive(provokeEffect, IsProvokedState());
}

float CharacterBattle::GetRangeAttackDamageRatio(float targetDistance) const {
  // With a proper distance of 10 and an attenuation of 0.05, a target at 14 takes 1 - 0.05 * 4 =
  // 0.8 of the damage. Up to 10 the ratio is 1.
  return 1 - rangeAttackAttenuation * std::max(0.f, targetDistance - rangeAttackProperDistance);
}

RangeAttackDistanceState CharacterBattle::CheckDistance(std::string_view triggerName) const {
  const auto attack = FindAttack(triggerName);
  if (!attack) return RangeAttackDistanceState::None;
  // Both limits belong to the valid range: a target exactly at the greatest or the least distance
  // is Valid.
  if (TargetDistance > attack->Info->validMaxDistance()) return RangeAttackDistanceState::TooFar;
  return TargetDistance < attack->Info->validMinDistance ? RangeAttackDistanceState::TooNear
                                                         : RangeAttackDistanceState::Valid;
}
