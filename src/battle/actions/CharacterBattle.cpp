#include "battle/actions/CharacterBattle.h"

#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/stats/StatusManager.h"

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

bool CharacterBattle::IsActionEnableState() const {
  return !IsDeathState && !IsMoribundState && !IsStunState && !Owner()->IsTimeStopState();
}
bool CharacterBattle::IsTargetDisableState() const { return Owner()->Is(MotionCount::TargetDisable); }

int CharacterBattle::HealthPoint() const { return Owner()->StatusManager->HP(); }
void CharacterBattle::SetHealthPoint(int hp) { Owner()->StatusManager->SetHP(hp); }
int CharacterBattle::MaxHealthPoint() const { return Owner()->StatusManager->MaxHP(); }
int CharacterBattle::Mana() const { return Owner()->StatusManager->Mana(); }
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

// Only the health changes yet.
void CharacterBattle::Damage(const Ref<Character>&, float damage, float, const Vector3&, bool, bool, bool) {
  if (IsDeathState || damage < 0 || Owner()->NewBuffManager->IsDamageImmune()) return;
  SetHealthPoint(HealthPoint() - ToWhole<int>(damage));
  if (HealthPoint() < 1) Die();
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
}

void CharacterBattle::Die() {
  if (IsDeathState) return;
  Owner()->InvokeDisableCharacter();
  // The other body dies with the buff that made it.
  if (Owner()->NewBuffManager->IsMetamorphosis) return Owner()->NewBuffManager->DieEvent();
  IsDeathState = true;
  SetHealthPoint(0);
  SetMana(0);
  StopAllActions();
  Owner()->NewBuffManager->DieEvent();
}

// Nobody acts yet.
std::shared_ptr<Attack> CharacterBattle::FindAttack(std::string_view) const { return nullptr; }
std::shared_ptr<Skill> CharacterBattle::FindSkill(std::string_view) const { return nullptr; }
void CharacterBattle::RunAttack(std::string_view, bool) {}
void CharacterBattle::StopAttack(std::string_view) {}
void CharacterBattle::StopAllActions(const std::shared_ptr<Skill>&) {}
void CharacterBattle::ShowPersistentEffects(bool) {}
void CharacterBattle::ActivateTrail(std::string_view, float) {}
bool CharacterBattle::Groggy(float, float, const std::string&, int) { return false; }
