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
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "battle/movement/RepulsiveBodyCollider.h"
#include "battle/stats/StatusManager.h"
#include "engine/Math.h"
#include "engine/physics/Layers.h"

#include <algorithm>

static constexpr Member anchorMembers[] = {MEMBER(EffectAnchorInfo, anchorType), MEMBER(EffectAnchorInfo, anchor)};
constinit const Type EffectAnchorInfo::type = StructType<EffectAnchorInfo>(anchorMembers);

static constexpr Member strikerMembers[] = {MEMBER(BareHandAttackColliderInfo, keyName),
                                            MEMBER(BareHandAttackColliderInfo, attackCollider)};
constinit const Type BareHandAttackColliderInfo::type = StructType<BareHandAttackColliderInfo>(strikerMembers);

static constexpr Member members[] = {
    MEMBER(CharacterBattle, partBodyColliders), MEMBER(CharacterBattle, effectAnchorInfos),
    MEMBER(CharacterBattle, bareHandAttackColliderInfos), MEMBER(CharacterBattle, transformForViewTarget),
    MEMBER(CharacterBattle, transformForAim)};
constinit const Type CharacterBattle::type = StructType<CharacterBattle>(members);

bool CharacterBattle::IsFree() const {
  const Character& owner = *Owner();
  return !IsDeathState && !IsMoribundState && !IsStunState && !IsHitAttachedState && !owner.IsTimeStopState() &&
         !owner.Is(MotionCount::KnockBack) && !owner.Is(MotionCount::Down) && !owner.Is(MotionCount::StandUp);
}
bool CharacterBattle::IsActionEnableState() const {
  return IsFree() && !IsBlindState && !Owner()->Is(MotionCount::AttackDisable);
}
bool CharacterBattle::IsEnableAttack() const {
  const Character& owner = *Owner();
  return IsFree() && !owner.Is(MotionCount::AttackDisable) && !owner.Is(MotionCount::Skill) &&
         !owner.Is(MotionCount::Attack) && !owner.Is(MotionCount::Reload);
}
bool CharacterBattle::IsTargetDisableState() const { return Owner()->Is(MotionCount::TargetDisable); }

int CharacterBattle::HealthPoint() const { return Owner()->StatusManager->HP(); }
void CharacterBattle::SetHealthPoint(int hp) { Owner()->StatusManager->SetHP(hp); }
int CharacterBattle::MaxHealthPoint() const { return Owner()->StatusManager->MaxHP(); }
int CharacterBattle::Mana() const { return Owner()->StatusManager->Mana(); }
int CharacterBattle::MaxMana() const { return Owner()->StatusManager->MaxMana(); }
void CharacterBattle::SetMana(int mana) { Owner()->StatusManager->SetMana(mana); }
void CharacterBattle::SetSkillPoint(int points) { skillPoint_ = Clamp(points, 0, maxSkillPoint_); }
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
}

std::shared_ptr<Attack> CharacterBattle::FindAttack(std::string_view triggerName) const {
  const auto found = std::ranges::find_if(Attacks, [triggerName](const auto& attack) {
    return !triggerName.empty() && attack->Info->Trigger.name == triggerName;
  });
  return found == Attacks.end() ? nullptr : *found;
}

// Only asks the animator for it: the state that it leads to says when the blow falls. During an attack the same order
// asks for the next one of its combo.
void CharacterBattle::RunAttack(std::string_view triggerName, bool forceExcute) {
  const std::shared_ptr<Attack> attack = FindAttack(triggerName);
  if (!attack) return;
  const AttackInfo& info = *attack->Info;
  CharacterAnimation& animation = *Owner()->Animation;
  if (!forceExcute && !IsEnableAttack(attack)) {
    if (info.ExtraTrigger.hash != 0) animation.SetAnimatorTrigger(info.ExtraTrigger.hash, true);
    return;
  }
  attack->RemainCoolTime = info.coolTime;
  if (!info.isAttackTrigger) return;
  animation.SetAnimatorTrigger(info.Trigger.hash, true);
  if (info.EndTrigger.hash != 0) animation.SetAnimatorBool(info.EndTrigger.hash, false, false);
}

void CharacterBattle::ActivateAttack(std::string_view triggerName) {
  if (const std::shared_ptr<Attack> attack = FindAttack(triggerName)) attack->Activate();
}

void CharacterBattle::StopAttack(std::string_view triggerName) {
  const std::shared_ptr<Attack> attack = FindAttack(triggerName);
  if (!attack || !attack->Info->isAttackTrigger) return;
  CharacterAnimation& animation = *Owner()->Animation;
  animation.SetAnimatorBool(attack->Info->Trigger.hash, false, false);
  if (attack->Info->EndTrigger.hash != 0) animation.SetAnimatorBool(attack->Info->EndTrigger.hash, true, false);
}

void CharacterBattle::CancelComboAttack(std::string_view triggerName) {
  const std::shared_ptr<Attack> attack = FindAttack(triggerName);
  if (!attack || attack->Info->ComboTriggerNameHash == 0) return;
  Owner()->Animation->SetAnimatorBool(attack->Info->ComboTriggerNameHash, false, false);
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

bool CharacterBattle::IsEnableAttack(const std::shared_ptr<Attack>& attack) const {
  return attack && attack->IsCoolTimeOver() && IsEnableAttack();
}
bool CharacterBattle::IsEnableUseSkill(const std::shared_ptr<Skill>& skill) const {
  return skill && skill->IsEnable() && IsActionEnableState() && !Owner()->Is(MotionCount::Skill);
}

// Skills and battle items don't work yet.
std::shared_ptr<Skill> CharacterBattle::FindSkill(std::string_view) const { return nullptr; }
void CharacterBattle::ActivateSkill(std::string_view, int) {}
void CharacterBattle::UpdateAttackDirection(float) {}
RangeAttackDistanceState CharacterBattle::CheckDistance(std::string_view) const {
  return RangeAttackDistanceState::None;
}
bool CharacterBattle::UseSkill(const std::shared_ptr<Skill>&, const Vector3&, bool) { return false; }
bool CharacterBattle::ToggleSkill(const std::shared_ptr<Skill>&, const Vector3&, bool) { return false; }
void CharacterBattle::StopSkill(const std::shared_ptr<Skill>&, bool) {}
bool CharacterBattle::IsEnableItemSkill(int) const { return false; }
void CharacterBattle::LocalUseItemSkill(int, int) {}
void CharacterBattle::ShowSkillNoticeMessageText(const std::shared_ptr<Skill>&) {}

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

// Not yet.
void CharacterBattle::HitAttach(AttackCollider&) {}
void CharacterBattle::RegenSkillPoint(float) {}
void CharacterBattle::OnAttackEquipmentItemSkills(const Ref<Character>&, bool) {}
void CharacterBattle::OnDamageEquipmentItemSkills(const Ref<Character>&, bool) {}
void CharacterBattle::StopAllActions(const std::shared_ptr<Skill>&) {}
void CharacterBattle::ShowPersistentEffects(bool) {}
void CharacterBattle::ActivateTrail(std::string_view, float) {}
bool CharacterBattle::Groggy(float, float, const std::string&, int) { return false; }
