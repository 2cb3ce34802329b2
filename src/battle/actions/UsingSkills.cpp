/*
 * Takes a character's skills from the press to their end. UseSkill checks, reports and starts one:
 * it stops other actions, sets the timers, begins the motion and, for some skills, brings the
 * effect at once. For the rest, ActivateSkill and ActivateBuff bring it later by trigger name.
 * StopSkill and StopAllActions end skills, and UpdateSkills moves them on each frame. They share
 * currentSkill_, the one whose motion counts, and currentUsingSkills_, those to be stopped before
 * the next begins; charge_ holds the running charge.
 */
#include "base/Random.h"
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/character/NoticeText.h"
#include "battle/control/PlayerController.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "core/Global.h"
#include "core/util/Utility.h"

#include <algorithm>

std::shared_ptr<Skill> CharacterBattle::FindSkill(std::string_view triggerName) const {
  // Empty places in the list are passed over, and the first skill of that name wins.
  const auto found = std::ranges::find_if(
      Skills, [triggerName](const auto& skill) { return skill && skill->Info->triggerName == triggerName; });
  return found == Skills.end() ? nullptr : *found;
}

bool CharacterBattle::IsPlayersOwn() const {
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  return battle && battle->PlayerCharacter == Ref<Character>(Owner());
}

// ---- Using a skill

// Monsters are told to end a charge; that must not end what they begin now.
void CharacterBattle::ForgetSkillEnd() {
  constexpr std::int32_t kSkillEnd = NameHash("SkillEnd");
  // The flag is read first, so that a message goes out only when there is something to take back.
  const bool isTold =
      Owner()->characterClass == CharacterClass::Monster && GetBool(Animation()->BaseAnimator, kSkillEnd);
  if (isTold) Animation()->SetAnimatorBool(kSkillEnd, false, true);
}

void CharacterBattle::UseSkill(const std::shared_ptr<Skill>& skill, const Vector3& direction, bool forceExcute) {
  if (!skill) return;
  Character& owner = *Owner();
  const SkillInfo& info = *skill->Info;
  Log("UseSkill", info.triggerName, info.useDebugLog);
  ForgetSkillEnd();
  // Another client has already decided whether its character may.
  if (owner.HasAuthority() && !forceExcute && !IsEnableUseSkill(skill)) {
    // A refused press may still mean something to a skill that is running, so it is passed on. In
    // the combo state no notice is shown, as the press is part of the play.
    ExtraInputSkill(skill);
    if (!skill->IsSkillComboState()) ShowSkillNoticeMessageText(skill);
    return;
  }
  if (const auto sender = owner.Sender()) {
    // A skill is reported by its place in Skills, so the order must be the same on all clients.
    // One that is not in that list, such as from an item, is not reported here.
    const auto place = std::ranges::find(Skills, skill);
    if (place != Skills.end()) sender->SendCharacterUseSkill(static_cast<int>(place - Skills.begin()));
  }
  AnnounceSkill(info);
  SetHasAttackHitSucceeded(false);
  // Must come before currentSkill_ is set, since stopping the old skill can call OnEndSkill for
  // it. The new skill is passed along so that using it again does not stop it.
  StopAllActions(skill);
  if (skillUsingEffect) Utility::ResetActiveSelfDelay(skillUsingEffect);
  if (info.blinkType != BlinkType::NoBlink) skill->Blink();
  if (info.dodgeTime > 0) DodgeBySkill(info, direction);
  isUsingKnockBackImmuneSkill_ = info.isKnockBackImmune;
  if (info.coolTimeTimingType == TimingType::OnUse) skill->RemainCoolTime = info.coolTime;
  if (info.isChargeSkill) StartCharge(skill->Info);
  if (info.aimToFocusedTarget) AimAtWeakPoint();
  if (info.skillEndGroggyMinTime > 0) {
    SetSkillEndGroggyInfo(SharedRandom().Between(info.skillEndGroggyMinTime, info.skillEndGroggyMaxTime),
                          info.skillEndGroggyReleaseDamageHpRatio);
  }
  currentSkill_ = skill;
  // A skill that lasts is turned towards its target by the flag that UpdateSkills sets; one
  // without a duration also turns at once.
  if (info.skillTime > 0) {
    skill->RemainSkillTime = info.skillTime;
    skill->RemainSkillComboStateThresholdTime = 0.5f;
  } else if (info.isRotatingTarget) {
    TurnToSkillTarget();
  }
  // StartSkillMotion reads RemainCastingTime as the last use left it, so it has to run before the
  // new value is set further down.
  StartSkillMotion(*skill);
  currentUsingSkills_.push_back(skill);
  // Targets are collected before the effect, which may follow at once in the next step.
  if (IsOnUse(info.targetCheckTimingType)) skill->CollectSkillTargets();
  // Skills without this flag get their effect later, through ActivateSkill and ActivateBuff.
  if (info.activeOnUseSkill) {
    if (info.buffGroupID > 0) skill->ActivateBuff();
    skill->ActivateSkill(false, 0);
  }
  if (info.isJumpSkill) {
    info.isSkillTrigger ? Movement()->TakeOff(info.jumpForwardSpeed, info.jumpUpSpeed)
                        : Movement()->Jump(info.jumpForwardSpeed, info.jumpUpSpeed);
  }
  // While the end of its last use is still due, it is cast for a moment at least.
  skill->RemainCastingTime = std::max(info.castingTime, skill->RemainEndTriggerTime > 0 ? 0.01f : 0);
  // The line above needs the old value, so this one must stay below it. With a castingTime of 0
  // and 0.4 left until the last end, casting takes 0.01; with nothing left it takes 0.
  skill->RemainEndTriggerTime = info.endTriggerTime;
  if (IsOnUse(info.costPayTimingType)) skill->PayCost();
  // Stopping time for the others is kept to games with a single player.
  if (info.timeStopTime > 0 && !CurrentIngameSetting().IsMultiPlayerGame()) owner.SetTimeStopOthers(info.timeStopTime);
  skill->RemainUltraSkillCount = std::max(0, skill->RemainUltraSkillCount - 1);
  OnStartAttack();
  owner.NewBuffManager->ActivateSkillEvent(info);
  // Goes over a copy, so that an item's skill may change the list while it answers.
  for (const auto& worn : std::vector(EquipmentItemSkills)) worn->OnActivateSkill(info);
}

void CharacterBattle::AnnounceSkill(const SkillInfo& info) const {
  Character& owner = *Owner();
  if (!info.message.empty() && info.messageTime > 0) {
    const Ref<Character>& target = owner.TargetCharacter();
    owner.AddNoticeMessageText(
        NoticeText(info.message, {owner.displayName, target ? target->displayName : "?", info.desc}));
  }
  const auto& page = CurrentIngameSetting().IngameBattlePage;
  // Of all characters in a battle, only the player's own and bosses may fill the screen with a
  // cutscene message.
  if (page && info.cutsceneMessageSequenceId > 0 && (IsPlayersOwn() || owner.IsBoss())) {
    page->PlayCutsceneMessageSequenceAsync(info.cutsceneMessageSequenceId);
  }
}

// Where the player steers; else to the side of a target that looks at it; else as ordered.
void CharacterBattle::DodgeBySkill(const SkillInfo& info, Vector3 direction) {
  Movement()->RemainDodgeTime = info.dodgeTime;
  const Ref<Character>& target = Owner()->TargetCharacter();
  // TargetDirection leads from here to the target, so a negative product means that the target
  // looks this way.
  if (target && Dot(target->Host()->Forward(), TargetDirection) < 0) {
    // The target's right axis chooses between the two sides; a product of exactly 0 gives -90.
    const float side = Dot(target->Host()->Right(), TargetDirection) > 0 ? 90.f : -90.f;
    direction = FromAngleAxis(side, {0, 1, 0}) * TargetDirection;
  }
  const Ref<PlayerController> controller = IsPlayersOwn() ? Level::IngameManager()->PlayerController : nullptr;
  // Steering comes last because it overrules both the side step and the direction ordered.
  if (controller && controller->IsPressingMovingInput()) direction = Movement()->MovingDirection();
  Host()->SetRotation(LookRotation(direction, Host()->Rotation()));
}

void CharacterBattle::AimAtWeakPoint() {
  const Ref<Character>& target = Owner()->TargetCharacter();
  if (!target) return;
  const auto& weak = target->Battle->MarkedWeakPointBodyColliders();
  if (!weak.empty()) SetTargetBodyCollider(weak.front());
  const Ref<Crosshair> crosshair = IsPlayersOwn() ? CurrentIngameSetting().Crosshair : nullptr;
  // Runs even when there was no weak point, so the crosshair then locks onto the body aimed at
  // before.
  if (crosshair) crosshair->SetLockonBodyCollider(TargetBodyCollider);
}

void CharacterBattle::TurnToSkillTarget() {
  const Ref<Character>& target = Owner()->TargetCharacter();
  if (!TargetBodyCollider && !target) return;
  // A body part is preferred to the character's own position. The height difference is dropped
  // below, so the character turns without tilting.
  const Vector3 place = TargetBodyCollider ? TargetBodyCollider->Host()->Position() : target->Host()->Position();
  Host()->SetRotation(LookRotation(FlatDirection(place - Host()->Position()), Host()->Rotation()));
}

void CharacterBattle::SetWeaponTriggers(std::int32_t hash, bool isInit) const {
  for (const auto& weapon : UsingWeaponInfos) {
    if (!weapon || !weapon->WeaponAttackCollider) continue;
    // With isInit the parameter is put back to false; without it, the motion is triggered.
    isInit ? weapon->WeaponAttackCollider->SetAnimatorBool(hash, false, true)
           : weapon->WeaponAttackCollider->SetAnimatorTrigger(hash);
  }
}

void CharacterBattle::StartSkillMotion(const Skill& skill) {
  const SkillInfo& info = *skill.Info;
  CharacterAnimation& animation = *Animation();
  const auto setBool = [&](std::int32_t hash, bool value, bool send) {
    if (hash != 0) animation.SetAnimatorBool(hash, value, send);
  };
  const auto clear = [&](std::int32_t hash) {
    if (hash == 0) return;
    setBool(hash, false, true);
    if (info.isNeedWeaponMotion) SetWeaponTriggers(hash, true);
  };
  setBool(WallActionTrigger.hash, false, false);
  // Without a trigger only a toggle skill has something to show: its parameter stays true while it
  // is on, and IsSkillActivating reads it back.
  if (!info.isSkillTrigger) {
    if (!info.isToggleSkill) return;
    setBool(info.TriggerNameHash, true, false);
    const Ref<AttackCollider> weapon =
        info.isNeedWeaponMotion && skill.Attack ? skill.Attack->GetAttackCollider() : nullptr;
    if (weapon) weapon->SetAnimatorBool(info.TriggerNameHash, true, false);
    return;
  }
  if (info.cameraActionTime > 0 && Global::IsInGame()) {
    Level::IngameManager()->SetPlayerCameraViewTarget(FindEffectAnchor(info.cameraActionAnchorType),
                                                      info.cameraActionTime);
  }
  // Leftovers of an earlier use are cleared before the trigger is set, or the new motion could
  // jump straight to its follow-up or its end.
  clear(info.ExtraTriggerNameHash);
  clear(info.EndTriggerNameHash);
  // While an earlier cast is still running, its parameters are left alone.
  if (info.CastingEndTriggerNameHash != 0 && skill.RemainCastingTime <= 0) {
    const bool isInstant = info.castingTime <= 0;
    animation.SetAnimatorFloat(NameHash("CastingLoopTime"), info.castingTime, true);
    // A castingTime of 0 sets this to true at once, so that the motion need not wait in its loop;
    // with 1.5 it starts as false.
    setBool(info.CastingEndTriggerNameHash, isInstant, true);
    if (info.isNeedWeaponMotion) SetWeaponTriggers(info.CastingEndTriggerNameHash, isInstant);
  }
  animation.SetAnimatorTrigger(info.TriggerNameHash, true);
  if (info.isNeedWeaponMotion) SetWeaponTriggers(info.TriggerNameHash, false);
}

void CharacterBattle::ActivateSkill(std::string_view triggerName, int attackIndex) {
  Log("ActivateSkill", triggerName);
  // Calls by name can come after the character has fallen or while it revives, and then have no
  // effect.
  if (!CanStrike() || IsAutoReviveState) return;
  if (const auto skill = FindSkill(triggerName)) skill->ActivateSkill(false, attackIndex);
}
void CharacterBattle::ActivateBuff(std::string_view triggerName) {
  if (!CanStrike() || IsAutoReviveState) return;
  if (const auto skill = FindSkill(triggerName)) skill->ActivateBuff();
}
void CharacterBattle::ActivateBuff(std::string_view refSkillTriggerName, std::string_view triggerName) {
  const auto reference = FindSkill(refSkillTriggerName), skill = FindSkill(triggerName);
  if (!CanStrike() || IsAutoReviveState || !reference || !skill) return;
  // The level is written into the skill itself and stays there after the buff has been given.
  skill->SkillLevel = reference->SkillLevel;
  skill->ActivateBuff();
}

// ---- Going on, and the end

bool CharacterBattle::IsSkillActivating(const std::shared_ptr<Skill>& skill) const {
  if (!skill) return false;
  // A toggle skill has no running time; the animator's parameter is its only state, set by
  // StartSkillMotion and cleared by StopSkill.
  return skill->Info->isToggleSkill ? GetBool(Animation()->BaseAnimator, skill->Info->TriggerNameHash)
                                    : skill->IsSkillTimeActive();
}

bool CharacterBattle::ToggleSkill(const std::shared_ptr<Skill>& skill, const Vector3& direction, bool forceExcute) {
  if (!skill || !skill->Info->isToggleSkill) return false;
  // Has to be read before either call, as both change the answer. The result tells which way was
  // taken, not whether UseSkill agreed to it.
  const bool begins = !IsSkillActivating(skill);
  begins ? UseSkill(skill, direction, forceExcute) : StopSkill(skill, true);
  return begins;
}

// A second press on a skill that runs.
void CharacterBattle::ExtraInputSkill(const std::shared_ptr<Skill>& skill) {
  const SkillInfo& info = *skill->Info;
  Log("ExtraInputSkill", info.triggerName, info.useDebugLog);
  if (info.ExtraTriggerNameHash != 0) {
    Animation()->SetAnimatorTrigger(info.ExtraTriggerNameHash, true);
    const Ref<AttackCollider> weapon =
        info.isNeedWeaponMotion && skill->Attack ? skill->Attack->GetAttackCollider() : nullptr;
    if (weapon) weapon->SetAnimatorTrigger(info.ExtraTriggerNameHash);
  }
  // The follow-up trigger is set before the stop, so a skill can have a closing motion and end
  // with the same press.
  if (info.stopOnExtraTrigger) StopSkill(skill, true);
}

void CharacterBattle::StopSkill(const std::shared_ptr<Skill>& skill, bool removeFromCurrentUsingSkillInfos) {
  if (!skill) return;
  const std::shared_ptr<Skill> kept = skill;  // the list may hold the caller's
  const SkillInfo& info = *kept->Info;
  Log("StopSkill", info.triggerName, info.useDebugLog);
  if (info.isSkillTrigger || info.isToggleSkill) {
    Animation()->SetAnimatorBool(info.TriggerNameHash, false, false);
    const Ref<AttackCollider> weapon =
        info.isNeedWeaponMotion && kept->Attack ? kept->Attack->GetAttackCollider() : nullptr;
    if (weapon) weapon->SetAnimatorBool(info.TriggerNameHash, false, false);
  }
  // Stopped before its motion began, it has no motion whose end would end it.
  if (kept == currentSkill_ && !Owner()->Is(MotionCount::Skill)) OnEndSkill();
  // StopAllActions passes false, because it has already taken the whole list away.
  if (removeFromCurrentUsingSkillInfos) std::erase(currentUsingSkills_, kept);
  kept->DeactivateSkill();
}

void CharacterBattle::StopAllActions(const std::shared_ptr<Skill>& currentSkill) {
  // The list is emptied first, so stopping a skill cannot disturb the loop. The skill about to be
  // used leaves the list too, and UseSkill adds it again, so it is there only once.
  for (const auto& skill : std::exchange(currentUsingSkills_, {})) {
    if (skill != currentSkill) StopSkill(skill, false);
  }
  StopAttack(MeleeAttackTriggerName);
  StopAttack(RangeAttackTriggerName);
  CancelComboAttack(currentComboAttack_);
  ClearHitAttachedCharacters();
}

void CharacterBattle::ShowSkillNoticeMessageText(const std::shared_ptr<Skill>& skill) {
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  if (!skill || !battle) return;
  const SkillInfo& info = *skill->Info;
  // The first reason that fits is shown. Missing SP is named even during the cool time, but
  // missing EP only once that is over; whatever else led to the refusal gets the cool time
  // message.
  const std::string& text = !skill->IsValidSkillCount()                       ? battle->ExceededSkillCountMessage
                            : SkillPoint() < info.spCost                      ? battle->NotEnoughSpMessage
                            : skill->IsCoolTimeOver() && Mana() < info.epCost ? battle->NotEnoughEpMessage
                                                                              : battle->CoolTimeMessage;
  Owner()->AddNoticeMessageText(text);
}

// ---- Charging

struct CharacterBattle::Charge {
  // Shared, so the effects can still be removed at the end of the charge.
  std::shared_ptr<SkillInfo> skill;
  float time = 0;  // so far
};

float CharacterBattle::ChargingTime() const { return charge_ ? charge_->time : 0; }

void CharacterBattle::StartCharge(const std::shared_ptr<SkillInfo>& info) {
  // Only charge_ knows whose effects are showing, so they must go before it is replaced.
  if (charge_) charge_->skill->DestroyChargeEffects();
  charge_ = std::make_shared<Charge>(Charge{info});
  // Level 0 appears here, which is why UpdateCharge begins at 1.
  info->CreateChargeEffects(0);
  Animation()->SetAnimatorBool(NameHash("IsMaxCharge"), false, false);
}

void CharacterBattle::EndCharge() {
  // Taking the charge away first makes a second call do nothing.
  const auto charge = std::exchange(charge_, nullptr);
  if (!charge) return;
  if (const auto& levels = charge->skill->ChargeSkillInfo) {
    // The time reached is left in the skill's own charge data, where it outlives the charge.
    // Reaching the longest time exactly already counts as full.
    levels->chargedTime = charge->time;
    if (levels->GetMaxChargeTime() <= charge->time) Animation()->SetAnimatorBool(NameHash("IsMaxCharge"), true, false);
  }
  charge->skill->DestroyChargeEffects();
}

void CharacterBattle::UpdateCharge(float delta) {
  if (!charge_) return;
  const float before = charge_->time;
  charge_->time += delta;
  const auto levels = charge_->skill->ChargeSkillInfo;
  for (int i = 1; levels && i < std::ssize(levels->chargeTime); ++i) {
    const float at = levels->GetChargeTime(i);
    // Each level comes up once, in the frame that passes its time. With a level at 1.0, going from
    // 0.9 to 1.1 shows it, and the next frame starts from 1.1 and does not. A long frame can pass
    // several levels.
    if (at > before && at <= charge_->time) charge_->skill->CreateChargeEffects(i);
  }
}

// ---- Each frame

void CharacterBattle::UpdateSkills(float delta) {
  SkillTargetCharacter = nullptr;
  // Both flags are worked out anew from currentSkill_ each frame, so they end with the skill and
  // need no clearing elsewhere.
  IsRotatingToTargetBySkill = currentSkill_ && currentSkill_->Info->isRotatingTarget;
  isUsingKnockBackImmuneSkill_ = currentSkill_ && currentSkill_->Info->isKnockBackImmune;
  if (IsRotatingToTargetBySkill) {
    const auto& enemies = currentSkill_->EnemyTargetScoreMap;
    // Allies are looked at only when the skill has found no enemy; the front entry is then the one
    // to face.
    const auto& targets = enemies.empty() ? currentSkill_->AllyTargetScoreMap : enemies;
    if (!targets.empty()) SkillTargetCharacter = targets.front().first;
  }
  // An update can end a skill or start another, so both loops go over copies.
  for (const auto& skill : std::vector(Skills)) skill->Update(delta);
  for (const auto& skill : std::vector(EquipmentItemSkills)) skill->Update(delta);
}
