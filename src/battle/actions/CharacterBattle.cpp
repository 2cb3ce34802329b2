#include "battle/actions/CharacterBattle.h"

#include "base/Random.h"
#include "battle/actions/Attack.h"
#include "battle/actions/Skill.h"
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

static constexpr Member anchorMembers[] = {MEMBER(EffectAnchorInfo, anchorType), MEMBER(EffectAnchorInfo, anchor)};
constinit const Type EffectAnchorInfo::type = StructType<EffectAnchorInfo>(anchorMembers);

static constexpr Member strikerMembers[] = {MEMBER(BareHandAttackColliderInfo, keyName),
                                            MEMBER(BareHandAttackColliderInfo, attackCollider)};
constinit const Type BareHandAttackColliderInfo::type = StructType<BareHandAttackColliderInfo>(strikerMembers);

static constexpr Member members[] = {MEMBER(CharacterBattle, partBodyColliders),
                                     MEMBER(CharacterBattle, effectAnchorInfos),
                                     MEMBER(CharacterBattle, bareHandAttackColliderInfos),
                                     MEMBER(CharacterBattle, transformForViewTarget),
                                     MEMBER(CharacterBattle, transformForAim),
                                     MEMBER(CharacterBattle, buffColliderLauncherInfos),
                                     MEMBER(CharacterBattle, deathEffect),
                                     MEMBER(CharacterBattle, reviveEffect),
                                     MEMBER(CharacterBattle, stunEffect),
                                     MEMBER(CharacterBattle, provokeEffect),
                                     MEMBER(CharacterBattle, skillUsingEffect)};
constinit const Type CharacterBattle::type = StructType<CharacterBattle>(members);

void CharacterBattle::Log(std::string_view action, std::string_view name, bool isWanted) const {
  if (!isWanted && !Owner()->useDebugLog) return;
  Global::LogManager()->AddLog(LOG_TYPE::CHARACTER,
                               fmt::format("Character[ {} ].{}( {} )", Host()->Name(), action, name));
}

// ---- What its state allows

bool CharacterBattle::CanStrike() const {
  return !IsDeathState && !IsMoribundState && !Owner()->Is(MotionCount::KnockBack);
}
bool CharacterBattle::IsFree(bool evenStunned) const {
  const Character& owner = *Owner();
  return CanStrike() && (!IsStunState || evenStunned) && !IsHitAttachedState && !owner.IsTimeStopState() &&
         !owner.Is(MotionCount::Down) && !owner.Is(MotionCount::StandUp);
}
bool CharacterBattle::IsActionEnableState() const {
  return IsFree() && !IsBlindState && !Owner()->Is(MotionCount::AttackDisable);
}
bool CharacterBattle::IsEnableAttack(const std::shared_ptr<Attack>& attack) const {
  const Character& owner = *Owner();
  return (!attack || attack->IsCoolTimeOver()) && IsFree() && !owner.Is(MotionCount::AttackDisable) &&
         !owner.Is(MotionCount::Skill) && !owner.Is(MotionCount::Attack) && !owner.Is(MotionCount::Reload);
}
bool CharacterBattle::MayMoveSkill(const std::shared_ptr<Skill>& skill) const {
  return IsFree(skill && skill->Info->isEnableOnStun) && !Owner()->Is(MotionCount::SkillDisable) &&
         (!Movement()->IsFlying() || (skill && skill->Info->isEnableOnFlying));
}
bool CharacterBattle::IsEnableUseSkill(const std::shared_ptr<Skill>& skill) const {
  if (!MayMoveSkill(skill) || Owner()->Is(MotionCount::Skill) || IsSilentState) return false;
  return !skill || (skill->IsCoolTimeOver() && skill->IsEnoughPointCost() && skill->IsValidSkillCount());
}
bool CharacterBattle::IsEnableKeepingSkill(const std::shared_ptr<Skill>& skill) const { return MayMoveSkill(skill); }
bool CharacterBattle::IsTargetDisableState() const {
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
void CharacterBattle::SetSkillPoint(int points) { skillPoint_ = Clamp(points, 0, maxSkillPoint_); }
void CharacterBattle::AddToSkillPoint(float points) {
  const float sum = points + skillPointFraction_;
  skillPointFraction_ = sum - std::trunc(sum);
  SetSkillPoint(skillPoint_ + ToWhole<int>(sum));
}
void CharacterBattle::RegenSkillPoint(float ratePerHit) {
  if (!Owner()->NewBuffManager->IsMetamorphosis) AddToSkillPoint(spRegen.PerHit * ratePerHit);
}
void CharacterBattle::SetMaxSkillPoint(int points) { maxSkillPoint_ = std::max(0, points); }
void CharacterBattle::SetMaxGroggyHealthPoint(int points) { maxGroggyHealthPoint_ = std::max(0, points); }

Ref<SceneObject> CharacterBattle::CenterTransform() const { return Host(); }

Ref<SceneObject> CharacterBattle::GetViewTargetTransform(CharacterClass viewer) const {
  const bool aims = viewer == CharacterClass::Range || viewer == CharacterClass::Supporter;
  const Ref<SceneObject>& chosen = aims ? transformForAim : transformForViewTarget;
  return chosen ? chosen : Host();
}

Ref<SceneObject> CharacterBattle::FindEffectAnchor(EffectAnchorType wanted) const {
  for (const EffectAnchorInfo& info : effectAnchorInfos) {
    if (info.anchorType == wanted && info.anchor) return info.anchor;
  }
  return Host();
}

// An immune character loses nothing, but shows that it was hit.
void CharacterBattle::Damage(const Ref<Character>& attacker, float damage, float, const Vector3&, bool,
                             bool useHitMotion, bool) {
  const bool isImmune = Owner()->NewBuffManager->IsDamageImmune() || Owner()->Is(MotionCount::DamageImmune);
  if (IsDeathState || (!isImmune && !(damage >= 0))) return;
  if (Owner()->AiController) Owner()->AiController->NotifyTakenDamage(attacker, damage);
  if (!isImmune) SetHealthPoint(HealthPoint() - ToWhole<int>(damage));
  Part()->ActivateDamageEffect();
  if (HealthPoint() < 1) return Die();
  const bool isCalm = !Owner()->Is(MotionCount::KnockBack) && !Owner()->Is(MotionCount::Groggy) && !IsMoribundState;
  if (useHitMotion && isCalm && !isHitMotionImmune) Owner()->Animation->SetAnimatorTrigger(NameHash("Hit"), true);
}
void CharacterBattle::Heal(const Ref<Character>&, int heal, bool) {
  if (!IsDeathState && !Owner()->NewBuffManager->IsBlockHeal()) SetHealthPoint(HealthPoint() + heal);
}
void CharacterBattle::Revive(int HP) {
  Owner()->InitializeForIngame();
  IsDeathState = false;
  SetHealthPoint(HP);
}

Ref<AttackCollider> CharacterBattle::FindBareHandAttackCollider(std::string_view keyName) const {
  for (const BareHandAttackColliderInfo& info : bareHandAttackColliderInfos) {
    if (info.keyName == keyName) return info.attackCollider;
  }
  return nullptr;
}

// A new life: also for a body that died in an earlier battle.
void CharacterBattle::InitializeForIngame() {
  IsDeathState = IsMoribundState = IsStunState = IsSilentState = IsBlindState = IsBerserkState = IsWeakPointState =
      false;
  IsHitAttachedState = IsAutoReviveState = IsSelectedAsAutoReviveTarget = false;
  RemainTargetFixTime = 0;
  KnockBackVelocity = {};
  DeathElapsedTime = DeathFallElapsedTime = 0;
  ImmediatelyRelease = false;
  DeathStateChangeFlag = true;
  const bool isBlue = Owner()->characterTeam == CharacterTeam::BlueTeam;
  Host()->SetTag(isBlue ? "FriendCharacter" : "EnemyCharacter");
  Host()->SetLayer(LayerNumber(isBlue ? "Friend" : "Enemy"));
  bodyColliderInfos = Host()->GetAllBelow<BodyCollider>(Visit::All);
  for (const auto& body : bodyColliderInfos) {
    body->OwnerCharacter = Owner();
    body->InitializeForIngame();
  }
  for (const auto& piece : Host()->GetAllBelow<DestructableBody>(Visit::All)) piece->SetOwnerCharacter(Owner());
  for (const auto& info : bareHandAttackColliderInfos) {
    if (!info.attackCollider) continue;
    info.attackCollider->SetOwnerCharacter(Owner());
    info.attackCollider->Initialize();
  }
  for (const auto& weapon : UsingWeaponInfos) {  // it may fight for the other side now
    if (weapon && weapon->WeaponAttackCollider) weapon->WeaponAttackCollider->Initialize();
  }
  for (const auto& body : Host()->GetAllBelow<RepulsiveBodyCollider>(Visit::All)) body->InitializeForIngame();
  for (const auto& attack : Attacks) attack->ApplyActionTask(Owner());
  ShowPersistentEffects(false);
  if (Owner()->IsRanger()) {
    const auto shots = UIExtension::Table::GlobalWeight::Function::GetGlobalWeightTableWithTag("Range_FireNumber");
    if (shots) maxBulletCount_ = ToWhole<int>(shots->value);
    currentBulletCount_ = 0;
  }
  for (const auto& skill : std::vector(EquipmentItemSkills)) skill->StartPassiveSkill();
}

void CharacterBattle::InitializeBattleState() {
  constexpr int kFirstMana = 60;
  SetMana(kFirstMana);
  SetSkillPoint(0);
  for (const auto& skill : Skills) skill->ApplyActionTask(Owner());
  for (const auto& skill : EquipmentItemSkills) skill->ApplyActionTask(Owner());
}

void CharacterBattle::Die() {
  if (IsDeathState) return;
  Owner()->InvokeDisableCharacter();
  // The other body dies with the buff that made it.
  if (Owner()->NewBuffManager->IsMetamorphosis) return Owner()->NewBuffManager->DieEvent();
  IsDeathState = DeathStateChangeFlag = true;
  SetHealthPoint(0);
  SetMana(0);
  StopAllActions();
  Owner()->Movement->StopMoving();
  Owner()->NewBuffManager->DieEvent();
  CharacterAnimation& animation = *Owner()->Animation;
  if (GetBool(animation.BaseAnimator, NameHash("IsDeathState"))) return;
  animation.SetAnimatorTrigger(NameHash("Die"), true);
  animation.SetAnimatorBool(NameHash("IsDeathState"), true, false);
}

void CharacterBattle::Update(float delta) {
  if (Owner()->IsTimeStopState()) return;
  float& turning = Movement()->ForceRotatingToTargetRemainTime;
  turning = std::max(0.0f, turning - delta);
  for (const auto& attack : std::vector(Attacks)) attack->Update(delta);
  UpdateSkills(delta);
  LastAttackHitElapsedTime += delta;
  UpdateCharge(delta);
  if (ProvokeRemainTime > 0) {
    ProvokeRemainTime = std::max(0.f, ProvokeRemainTime - delta);
    SetActive(provokeEffect, IsProvokedState());
  }
  for (float* remaining : {&ProvokeRotatingRemainTime, &RemainTargetFixTime}) {
    *remaining = std::max(0.f, *remaining - delta);
  }
  if (DetectedFractureObject && (FractureDetectRemainTime -= delta) <= 0) DetectedFractureObject = nullptr;
  if (isNeedAttackDirecting_) UpdateAttackDirection(0);
}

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
  Animation()->SetAnimatorTrigger(NameHash("Idle"), true);
}

bool CharacterBattle::IsEnableRevive() const {
  return !IsRevivingState() && !Owner()->Movement->IsFlying() && IsActionEnableState() &&
         !Owner()->Is(MotionCount::KnockBack) && !Owner()->Is(MotionCount::Skill);
}

// Only the push yet.
void CharacterBattle::KnockBack(const Vector3& force, float powerTime, float damping, KnockBackMotionType, float,
                                const Ref<Character>&, bool) {
  if (Owner()->Movement->IsFixture || isKnockBackImmune) return;
  KnockBackVelocity = force / std::max(0.001f, Owner()->Movement->mass);
  KnockBackPowerTimeRemain = powerTime;
  KnockBackDamping = damping;
}

bool CharacterBattle::IsKnockBackImmune() const {
  return isKnockBackImmune || Owner()->NewBuffManager->IsReactionImmune();
}

Vector3 CharacterBattle::GetKnockBackForce(const AttackCollider& attackCollider) const {
  const AttackInfo& info = *attackCollider.CurrentAttack()->Info;
  const Character& attacker = *attackCollider.OwnerCharacter();
  const auto& volume = attackCollider.Collider();
  const Vector3 place = Host()->Position(), fromAttacker = place - attacker.Host()->Position();
  const Vector3 fromVolume = place - (volume ? volume->WorldBounds().Center() : attackCollider.Host()->Position());
  const auto along = [](const Vector3& velocity, const Vector3& otherwise) {
    const Vector3 direction = Flat(Normalize(velocity));
    return Length(direction) < 0.5f ? otherwise : direction;
  };
  Vector3 direction;
  switch (info.knockBackDirectionType) {
    case KnockBackDirectionType::AttackColliderRadiation:
      direction = fromVolume;
      break;
    case KnockBackDirectionType::CharacterRadiation:
      direction = fromAttacker;
      break;
    case KnockBackDirectionType::CharacterVelocity:
      direction = along(attacker.Movement->Velocity, fromAttacker);
      break;
    default:
      direction = along(attackCollider.Velocity(), fromVolume);
  }
  Vector3 force = FlatDirection(direction) * info.knockBackPower;
  force.y = info.knockBackUpPower;
  return force;
}

Ref<SceneObject> CharacterBattle::GetGuidedRangeAttackTarget() const {
  return transformForAim ? transformForAim : Host();
}

void CharacterBattle::OnAttackEquipmentItemSkills(const Ref<Character>& victim, bool isCritical) {
  for (const auto& skill : std::vector(EquipmentItemSkills)) {
    skill->OnAttack(victim);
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
  if (std::exchange(hasAttackHitSucceeded_, hasSucceeded) == hasSucceeded) return;
  Animation()->SetAnimatorBool(NameHash("HasAttackHitSucceeded"), hasSucceeded, false);
}

void CharacterBattle::ShowPersistentEffects(bool show) {
  for (const auto& effect : {deathEffect, reviveEffect, stunEffect, provokeEffect, skillUsingEffect}) {
    SetActive(effect, show);
  }
}

// It has no eye for anybody else.
void CharacterBattle::Provoke(const Ref<Character>& provokerCharacter, float sustainTime) {
  if (IsDeathState || IsMoribundState || !provokerCharacter) return;
  if (Owner()->AiController) Owner()->AiController->OnTaunted(provokerCharacter, 1, sustainTime);
  Owner()->SetTargetCharacter(provokerCharacter);
  Owner()->SetCameraTargetCharacter(provokerCharacter);
  if (sustainTime > 0) ProvokeRemainTime = sustainTime;
  SetActive(provokeEffect, IsProvokedState());
}

Ref<GuidedProjectileLauncher> CharacterBattle::FindGuidedProjectileLauncher(std::string_view keyName) const {
  if (keyName.empty()) return nullptr;
  for (const auto& launcher : Host()->GetAllBelow<GuidedProjectileLauncher>(Visit::All)) {
    if (launcher->keyName == keyName) return launcher;
  }
  return nullptr;
}
Ref<Tolvane::NewBuff::BuffColliderLauncher> CharacterBattle::FindBuffColliderLauncher(std::string_view keyName) const {
  for (const BuffColliderLauncherInfo& info : buffColliderLauncherInfos) {
    if (!keyName.empty() && info.keyName == keyName) return info.buffColliderLauncher;
  }
  return nullptr;
}

// Not yet.
void CharacterBattle::HitAttach(AttackCollider&) {}
void CharacterBattle::ActivateTrail(std::string_view, float) {}
bool CharacterBattle::Groggy(float, float, const std::string&, int) { return false; }
