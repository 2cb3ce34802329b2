/*
 * Holds the state of one fighter: what he may do now, his points, his bodies and anchors, and how
 * he enters and leaves a battle. The permission checks build on each other, from CanStrike over
 * IsFree to those for attacks and skills. InitializeForIngame clears a former life and sets up the
 * bodies, InitializeBattleState fills the points and binds the skills and items, and
 * FinalizeForIngame undoes both at the end. Changes to the skill and groggy points go through
 * setters that keep them between 0 and their maximum.
 */
#include "battle/actions/CharacterBattle.h"

#include "base/Random.h"
#include "battle/actions/Attack.h"
#include "battle/actions/Skill.h"
#include "battle/actions/UseItem.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/hits/DestructableBody.h"
#include "battle/hits/GuidedProjectile.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "battle/movement/RepulsiveBodyCollider.h"
#include "battle/stats/StatusManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Math.h"
#include "engine/physics/Layers.h"
#include "tables/Lookups.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

static constexpr Member anchorMembers[] = MEMBERS(EffectAnchorInfo, anchorType, anchor);
// Being constinit, the type is ready before any dynamic initialization runs, so start-up code
// elsewhere can rely on it.
constinit const Type EffectAnchorInfo::type = StructType<EffectAnchorInfo>(anchorMembers);

static constexpr Member strikerMembers[] = MEMBERS(BareHandAttackColliderInfo, keyName, attackCollider);
constinit const Type BareHandAttackColliderInfo::type = StructType<BareHandAttackColliderInfo>(strikerMembers);

static constexpr Member members[] = MEMBERS(
    CharacterBattle, partBodyColliders, effectAnchorInfos, bareHandAttackColliderInfos, transformForViewTarget,
    transformForAim, transformForCameraAniAnchor, buffColliderLauncherInfos, groggyWeakPointBodyTypeNames,
    attackHitThresholdTime, transformForSummonAnchors, isKnockBackMotionImmune, hasNoHitMotion, useKnockBackReaction,
    isDisableSpRegen, immediatelyReleaseDeath, immediatelyDeathEffectPath, InterpolateTargetDeathPosition,
    deathFadeOutTime, deathFallDelayTime, deathFallSpeed, deathEffectDelayTime, deathHideEffectDelayTime,
    deathHideEffect, deathEffect, reviveEffect, stunEffect, provokeEffect, skillUsingEffect);
constinit const Type CharacterBattle::type = StructType<CharacterBattle>(members);

void CharacterBattle::Log(std::string_view action, std::string_view name, bool isWanted) const {
  // Leaves before the text is put together, so unwanted entries cost no formatting.
  if (!isWanted && !Owner()->useDebugLog) return;
  Global::LogManager()->AddLog(LOG_TYPE::CHARACTER,
                               fmt::format("Character[ {} ].{}( {} )", Host()->Name(), action, name));
}

// ---- What its state allows

bool CharacterBattle::CanStrike() const {
  return !IsDeathState && !IsMoribundState && !Owner()->Is(MotionCount::KnockBack);
}
// The exception lifts the stun alone; death, being knocked back, lying down, standing up, being
// attached or stopped time still forbid the action.
bool CharacterBattle::IsFree(bool evenStunned) const {
  const Character& owner = *Owner();
  return CanStrike() && (!isStunState_ || evenStunned) && !IsHitAttachedState() && !owner.IsTimeStopState() &&
         !owner.Is(MotionCount::Down) && !owner.Is(MotionCount::StandUp);
}
bool CharacterBattle::IsActionEnableState() const {
  return IsFree() && !IsBlindState && !Owner()->Is(MotionCount::AttackDisable);
}
bool CharacterBattle::IsEnableAttack(const std::shared_ptr<Attack>& attack) const {
  const Character& owner = *Owner();
  // Without an attack only the state is asked, not a cooldown. A running skill, attack or reload
  // forbids a new attack, but blindness does not, unlike in IsActionEnableState.
  return (!attack || attack->IsCoolTimeOver()) && IsFree() && !owner.Is(MotionCount::AttackDisable) &&
         !owner.Is(MotionCount::Skill) && !owner.Is(MotionCount::Attack) && !owner.Is(MotionCount::Reload);
}
bool CharacterBattle::IsEnableKeepingSkill(const std::shared_ptr<Skill>& skill) const {
  // Without a skill there is no exception for the stun.
  return IsFree(skill && skill->Info->isEnableOnStun) && !Owner()->Is(MotionCount::SkillDisable);
}
bool CharacterBattle::IsEnableUseSkill(const std::shared_ptr<Skill>& skill) const {
  // To start a skill takes more than to keep one going: a silenced fighter or one already using a
  // skill cannot start another, though silence does not count in IsEnableKeepingSkill.
  if (!IsEnableKeepingSkill(skill) || Owner()->Is(MotionCount::Skill) || IsSilentState) return false;
  if (Movement()->IsFlying() && !(skill && skill->Info->isEnableOnFlying)) return false;
  return !skill || (skill->IsCoolTimeOver() && skill->IsEnoughPointCost() && skill->IsValidSkillCount());
}
bool CharacterBattle::IsTargetDisableState() const {
  // Either the current phase of the AI or a motion can forbid targeting; without an AI only the
  // motion counts.
  const auto phase = Owner()->AiController ? Owner()->AiController->CurrentBattlePhase : nullptr;
  return (phase && phase->isTargetDisable) || Owner()->Is(MotionCount::TargetDisable);
}

// ---- Its points

int CharacterBattle::HealthPoint() const { return Owner()->StatusManager->HP(); }
void CharacterBattle::SetHealthPoint(int hp) { Owner()->StatusManager->SetHP(hp); }
int CharacterBattle::MaxHealthPoint() const { return Owner()->StatusManager->MaxHP(); }
int CharacterBattle::Mana() const { return Owner()->StatusManager->Mana(); }
int CharacterBattle::MaxMana() const { return Owner()->StatusManager->MaxMana(); }
void CharacterBattle::SetMana(int mana) { Owner()->StatusManager->SetMana(mana); }
// The maximum must be set before the points, or they are cut to the old one.
void CharacterBattle::SetSkillPoint(int points) { skillPoint_ = Clamp(points, 0, maxSkillPoint_); }

// The whole part of a change; the rest waits for the next one.
static int TakeWhole(float change, float& fraction) {
  // A change of 2.7 with 0.5 left over gives 2 and a rest of 1.2, so 3 is returned and 0.2 is
  // kept. Truncation goes towards zero, so losses work alike: -0.4 with 0.1 left gives 0 and keeps
  // -0.3.
  const float whole = std::trunc(change), rest = change - whole + fraction;
  fraction = rest - std::trunc(rest);
  return ToWhole<int>(whole + std::trunc(rest));
}
void CharacterBattle::AddToSkillPoint(float points) {
  // The skill points and the groggy points each keep their own fraction; a shared one would let
  // small changes of one leak into the other.
  SetSkillPoint(skillPoint_ + TakeWhole(points, skillPointFraction_));
}
void CharacterBattle::RegenSkillPoint(float ratePerHit) {
  // The amount may be less than one point, since AddToSkillPoint saves up the fractions over
  // several hits.
  if (!isDisableSpRegen && !Owner()->NewBuffManager->IsMetamorphosis) AddToSkillPoint(spRegen.PerHit * ratePerHit);
}
void CharacterBattle::SetMaxSkillPoint(int points) { maxSkillPoint_ = std::max(0, points); }
void CharacterBattle::SetMaxGroggyHealthPoint(int points) { maxGroggyHealthPoint_ = std::max(0, points); }
void CharacterBattle::SetGroggyHealthPoint(int points) { groggyHealthPoint_ = Clamp(points, 0, maxGroggyHealthPoint_); }
void CharacterBattle::AddToGroggyHealthPoint(float points) {
  SetGroggyHealthPoint(groggyHealthPoint_ + TakeWhole(points, groggyHealthPointFraction_));
}

// Falls back on the host, so whoever measures from the middle gets a place even when none was set.
Ref<SceneObject> CharacterBattle::CenterTransform() const { return centerTransform_ ? centerTransform_ : Host(); }

Ref<SceneObject> CharacterBattle::GetViewTargetTransform(CharacterClass viewer) const {
  // Ranged viewers look at the point for aiming, the others at the point for viewing. If the one
  // chosen is unset the host is used, not the other point.
  const bool aims = viewer == CharacterClass::Range || viewer == CharacterClass::Supporter;
  const Ref<SceneObject>& chosen = aims ? transformForAim : transformForViewTarget;
  return chosen ? chosen : Host();
}

Ref<SceneObject> CharacterBattle::FindEffectAnchor(EffectAnchorType wanted) const {
  for (const EffectAnchorInfo& info : effectAnchorInfos) {
    // An entry of the right type without an anchor is passed over, so a later one can still serve.
    if (info.anchorType == wanted && info.anchor) return info.anchor;
  }
  return Host();
}

Ref<AttackCollider> CharacterBattle::FindBareHandAttackCollider(std::string_view keyName) const {
  for (const BareHandAttackColliderInfo& info : bareHandAttackColliderInfos) {
    // The first entry with the name decides, even if its collider is empty.
    if (info.keyName == keyName) return info.attackCollider;
  }
  return nullptr;
}

// ---- Its life in a battle

void CharacterBattle::InitializeTagAndLayer() {
  // Goes by the team alone, not by who is looking: whoever is not on the blue team is tagged and
  // layered as an enemy.
  const bool isBlue = Owner()->characterTeam == CharacterTeam::BlueTeam;
  Host()->SetTag(isBlue ? "FriendCharacter" : "EnemyCharacter");
  Host()->SetLayer(LayerNumber(isBlue ? "Friend" : "Enemy"));
}

void CharacterBattle::InitializeBodies() {
  for (const auto& info : bareHandAttackColliderInfos) {
    if (!info.attackCollider) continue;
    // The owner is set before Initialize, so that it is already known while the collider sets
    // itself up.
    info.attackCollider->SetOwnerCharacter(Owner());
    info.attackCollider->Initialize();
  }
  // Replaces the list rather than adding to it, so a second life does not count its bodies twice.
  // TargetEnableBodyColliders reads from it, and finds nothing new until this has run.
  bodyColliderInfos = Host()->GetAllBelow<BodyCollider>(Visit::All);
  for (const auto& body : bodyColliderInfos) {
    body->OwnerCharacter = Owner();
    body->InitializeForIngame();
  }
  for (const auto& body : Host()->GetAllBelow<RepulsiveBodyCollider>(Visit::All)) body->InitializeForIngame();
  for (const auto& piece : Host()->GetAllBelow<DestructableBody>(Visit::All)) piece->SetOwnerCharacter(Owner());
}

// A new life: also for a body that died before.
void CharacterBattle::InitializeForIngame() {
  // Stops what is left of the last death before the state is reset, or those tasks could go on
  // working on the living body. The list is emptied first, so the loop runs over its own copy.
  for (const Task& task : std::exchange(dying_, {})) task.Stop();
  IsDeathState = IsMoribundState = IsSilentState = IsBlindState = IsBerserkState = false;
  IsAutoReviveState = IsSelectedAsAutoReviveTarget = false;
  DeathStateChangeFlag = true;
  ImmediatelyRelease = false;
  DeathElapsedTime = DeathFallElapsedTime = RemainTargetFixTime = 0;
  KnockBackVelocity = {};
  Animation()->SetAnimatorBool(AnimatorHash::IsDeathState, false, false);
  SetActive(deathHideEffect, true);
  ClearHitAttachedCharacters();
  StopHitAttach();
  InitializeTagAndLayer();
  InitializeBodies();
  for (const auto& attack : Attacks) attack->ApplyActionTask(Owner());
  SetIsStunState(false);
  SetIsWeakPointState(false);
  TransformForHitSummonAnchor = nullptr;
  InitializeForOutgame();
  if (Owner()->IsRanger()) {
    const auto shots = UIExtension::Table::GlobalWeight::Function::GetGlobalWeightTableWithTag("Range_FireNumber");
    // Without the table entry the former maximum stays. The current count starts at 0 either way.
    if (shots) maxBulletCount_ = ToWhole<int>(shots->value);
    currentBulletCount_ = 0;
  }
  // A passive skill may change the list when it starts, so a copy is gone through.
  for (const auto& skill : std::vector(EquipmentItemSkills)) skill->StartPassiveSkill();
  SetActivePartBodies(true);
}

void CharacterBattle::InitializeBattleState() {
  constexpr int kFirstMana = 60;
  // Kept so that FinalizeForIngame can take back what the battle has done to the maximum.
  originalMaxGroggyHealthPoint_ = maxGroggyHealthPoint_;
  groggyEndCount_ = 0;
  // The gauge starts full, and with both times at 0 there is no delay before it may refill.
  SetGroggyHealthPoint(maxGroggyHealthPoint_);
  GroggyHpRegenDelayRemainTime = groggyHpRegenRemainTime_ = 0;
  SetMana(kFirstMana);
  SetSkillPoint(0);
  for (const auto& skill : Skills) skill->ApplyActionTask(Owner());
  // This also refills the items, as UseItem::ApplyActionTask sets the remaining count to the
  // maximum again.
  for (const auto& item : useItems) item->ApplyActionTask(Owner());
  for (const auto& skill : EquipmentItemSkills) skill->ApplyActionTask(Owner());
}

void CharacterBattle::FinalizeForGameOver() {
  DisableGroggyWeakPoints();
  LeaveBattle();
}

void CharacterBattle::LeaveBattle() {
  // The actions end before the movement stops and the buffs are reset, so no attack or skill is
  // still running when its buffs go.
  StopAllActions();
  Movement()->StopMoving();
  TransformForHitSummonAnchor = nullptr;
  Owner()->NewBuffManager->Reset();
}

// What is pooled goes for good, and nothing dies of the end of a buff.
void CharacterBattle::FinalizeForIngame() {
  // The flag is global, so its former value is kept and put back below. A return in between would
  // leave it on for everybody.
  const bool before = std::exchange(Global::DestroyRecycleObjectImmediately, true);
  for (const auto& attack : Attacks) {
    // Done while the attacks still stand, before LeaveBattle stops all actions.
    if (const Ref<AttackCollider> collider = attack->GetAttackCollider()) collider->DisableFireEffects();
  }
  LeaveBattle();
  StopHitAttach();
  // Cleared after LeaveBattle has reset the buffs, so whatever their end has set is wiped as well.
  IsDeathState = IsMoribundState = IsBerserkState = false;
  DeathStateChangeFlag = true;
  Owner()->StatusManager->HPControl.SetDefaultMaxHP();
  SetMaxGroggyHealthPoint(originalMaxGroggyHealthPoint_);
  SetIsStunState(false);
  Global::DestroyRecycleObjectImmediately = before;
  InitializeForOutgame();
}

// Whoever it carries would go with it.
void CharacterBattle::OnDisabled() { ClearHitAttachedCharacters(); }

// Builds a new list on each call, so callers can hold it while bodies become targetable or cease
// to be. Bodies that are gone are passed over.
std::vector<Ref<BodyCollider>> CharacterBattle::TargetEnableBodyColliders() const {
  std::vector<Ref<BodyCollider>> bodies;
  for (const auto& body : bodyColliderInfos) {
    if (body && body->IsEnableTargeting()) bodies.push_back(body);
  }
  return bodies;
}

// Monsters have several ways to pass the time.
void CharacterBattle::StartIdle() {
  if (!Owner()->IsMonster()) return;
  constexpr int kIdleAnimations = 5;
  const int chosen = SharedRandom().Between(0, kIdleAnimations);
  Animation()->SetLocalAnimatorFloat(NameHash("HitCeremonyAniID"), static_cast<float>(chosen));
  // The trigger comes after the number, so the animator knows which idle to play when it fires.
  Animation()->SetAnimatorTrigger(NameHash("Idle"), true);
}

void CharacterBattle::OnVictory() {
  Animation()->SetAnimatorTrigger(AnimatorHash::Victory, true);
  Movement()->StopMoving();
  Movement()->Velocity = {};
  Animation()->SetAnimatorBool(AnimatorHash::IsMoving, false, false);
  // Velocity alone does not reach the animator here; without these zeros it would keep the last
  // speeds during the victory.
  for (const std::int32_t speed : {AnimatorHash::ForwardSpeed, AnimatorHash::RightwardSpeed, AnimatorHash::UpVelocity,
                                   AnimatorHash::KnockBackSpeed}) {
    Animation()->SetLocalAnimatorFloat(speed, 0);
  }
}

bool CharacterBattle::IsEnableRevive() const {
  // Looser than IsFree in some points: lying down, standing up or being attached does not matter.
  // It is stricter in others, as flying or using a skill forbids it.
  return !IsRevivingState() && !Movement()->IsFlying() && CanStrike() && !isStunState_ && !Owner()->IsTimeStopState() &&
         !Owner()->Is(MotionCount::Skill);
}

void CharacterBattle::OnAttackEquipmentItemSkills(const Ref<Character>& victim, bool isCritical) {
  for (const auto& skill : std::vector(EquipmentItemSkills)) {
    skill->OnAttack(victim);
    // A critical hit sets off both: first what answers any hit, then what answers critical ones.
    if (isCritical) skill->OnCriticalAttack(victim);
  }
}
void CharacterBattle::OnDamageEquipmentItemSkills(const Ref<Character>& attacker, bool isCritical) {
  for (const auto& skill : std::vector(EquipmentItemSkills)) {
    skill->OnDamaged(attacker);
    if (isCritical) skill->OnCriticalDamaged(attacker);
  }
}

void CharacterBattle::SetHasAttackHitSucceeded(bool hasSucceeded) {
  // The exchange returns the former value, so the animator hears of changes only and repeated hits
  // cost nothing.
  if (std::exchange(hasAttackHitSucceeded_, hasSucceeded) == hasSucceeded) return;
  Animation()->SetAnimatorBool(NameHash("HasAttackHitSucceeded"), hasSucceeded, false);
}

void CharacterBattle::ShowPersistentEffects(bool show) {
  for (const auto& effect : {deathEffect, reviveEffect, stunEffect, provokeEffect, skillUsingEffect}) {
    SetActive(effect, show);
  }
}

Ref<GuidedProjectileLauncher> CharacterBattle::FindGuidedProjectileLauncher(std::string_view keyName) const {
  // An empty name finds nothing, or it would match the first launcher that has no name.
  if (keyName.empty()) return nullptr;
  for (const auto& launcher : Host()->GetAllBelow<GuidedProjectileLauncher>(Visit::All)) {
    if (launcher->keyName == keyName) return launcher;
  }
  return nullptr;
}
Ref<Tolvane::NewBuff::BuffColliderLauncher> CharacterBattle::FindBuffColliderLauncher(std::string_view keyName) const {
  for (const BuffColliderLauncherInfo& info : buffColliderLauncherInfos) {
    // An empty key matches no entry here either, even one whose own name is empty.
    if (!keyName.empty() && info.keyName == keyName) return info.buffColliderLauncher;
  }
  return nullptr;
}

void CharacterBattle::UpdatePartBodyBroken() {
  for (std::size_t i = 0; i < partBodyColliders.size(); ++i) {
    if (!partBodyColliders[i]) continue;
    // The place in the list is part of the parameter's name: the first collider sets
    // IsPartBody0BrokenState. Empty places are skipped but still counted, so taking one out of the
    // list would shift the names of those after it.
    Animation()->SetAnimatorBool(NameHash(fmt::format("IsPartBody{}BrokenState", i)),
                                 partBodyColliders[i]->IsDestructionState(), false);
  }
}
