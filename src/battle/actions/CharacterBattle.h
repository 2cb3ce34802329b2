#pragma once
#include "battle/animation/AnimatorHash.h"
#include "battle/appearance/EffectInfo.h"
#include "battle/character/CharacterModule.h"
#include "battle/character/CharacterTypes.h"
#include "engine/Math.h"

#include <array>
#include <limits>
#include <memory>
#include <string>
#include <vector>

enum class SkillPointType : std::int32_t { None = 0, Rage = 1, Point = 2 };

struct EffectAnchorInfo {
  EffectAnchorType anchorType{};
  Ref<SceneObject> anchor;
  static const Type type;
};

// What strikes for attacks without a weapon, by the name that their rows give it.
struct BareHandAttackColliderInfo {
  std::string keyName;
  Ref<AttackCollider> attackCollider;
  static const Type type;
};

// What a character does and suffers in a fight.
class CharacterBattle : public CharacterModule {
 public:
  // From the tables.
  float groggyHpRegenDelayByHit = 3, groggyHpRegenPerCycle = 0, groggyHpRegenCycleTime = 1;
  float reviveDistance = 2, reviveCastingTime = 1;
  float aggroGainAmount = 0, aggroGainCycleTime = 0;
  ::SkillPointType skillPointType = ::SkillPointType::None;
  struct Regeneration {
    float PerHpLossPct = 0, PerHit = 0, PerCycle = 0, CycleTime = 1;
  } spRegen, epRegen;
  bool isEnableFractureAction = false, useKnockBackRotating = false;
  bool isKnockBackImmune = false, isHitMotionImmune = false;
  TriggerData FractureActionTrigger, WallActionTrigger;
  ::MonsterType MonsterType{};
  bool IsVoidCharacter = false, KillSummonsWhenDie = false;
  std::string MeleeAttackTriggerName, RangeAttackTriggerName;

  // What it can do. The order of the skills is their address between players.
  std::vector<std::shared_ptr<Skill>> Skills, EquipmentItemSkills;
  std::vector<std::shared_ptr<Attack>> Attacks;
  std::vector<std::shared_ptr<UseItem>> useItems;
  std::array<std::shared_ptr<WeaponInfo>, 3> UsingWeaponInfos;  // by WeaponType

  // Its body, by template.
  std::vector<Ref<BodyCollider>> partBodyColliders;
  std::vector<EffectAnchorInfo> effectAnchorInfos;
  std::vector<BareHandAttackColliderInfo> bareHandAttackColliderInfos;
  Ref<SceneObject> transformForViewTarget, transformForAim, reviveEffect;
  static const Type type;

  // State.
  bool IsDeathState = false, IsMoribundState = false, IsStunState = false, IsSilentState = false;
  bool IsBlindState = false, IsBerserkState = false, IsWeakPointState = false;
  bool IsHitAttachedState = false, IsAutoReviveState = false, IsSelectedAsAutoReviveTarget = false;
  float RemainTargetFixTime = 0;  // seconds during which its target can't change
  bool IsActionEnableState() const;
  bool IsTargetDisableState() const;

  int HealthPoint() const;
  void SetHealthPoint(int hp);
  int MaxHealthPoint() const;
  int Mana() const;
  void SetMana(int mana);
  int SkillPoint() const { return skillPoint_; }
  void SetSkillPoint(int points);
  int MaxSkillPoint() const { return maxSkillPoint_; }
  void SetMaxSkillPoint(int points);
  int MaxGroggyHealthPoint() const { return maxGroggyHealthPoint_; }
  void SetMaxGroggyHealthPoint(int points);

  Ref<SceneObject> CenterTransform() const;
  Ref<SceneObject> GetViewTargetTransform(CharacterClass viewer) const;
  Ref<SceneObject> FindEffectAnchor(EffectAnchorType type) const;
  Ref<AttackCollider> FindBareHandAttackCollider(std::string_view keyName) const;
  std::shared_ptr<Attack> FindAttack(std::string_view triggerName) const;
  std::shared_ptr<Skill> FindSkill(std::string_view triggerName) const;

  void RunAttack(std::string_view triggerName, bool forceExcute);
  void StopAttack(std::string_view triggerName);
  void StopAllActions(const std::shared_ptr<Skill>& currentSkill = {});
  void ShowPersistentEffects(bool show);
  // Keeps the trail of the attack's weapon for so long.
  void ActivateTrail(std::string_view attackTriggerName, float seconds);
  bool Groggy(float sustainTime, float releaseDamageHpRatio, const std::string& groggyTrigger, int groggyLevel);
  // Changes the health; either side may be none.
  void Damage(const Ref<Character>& attacker, float damage, float elementalDamage, const Vector3& hitPosition,
              bool isCritical, bool useHitMotion, bool applyReflectDamage);
  void Heal(const Ref<Character>& healer, int heal, bool isCritical);
  void Revive(int HP);
  void Moribund() {}
  void Die();

  void InitializeForIngame() override;

 private:
  int skillPoint_ = 0, maxSkillPoint_ = 100, maxGroggyHealthPoint_ = 100;
};
