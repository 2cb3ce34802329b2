#pragma once
#include "battle/animation/AnimatorHash.h"
#include "battle/appearance/EffectInfo.h"
#include "battle/buffs/BuffColliderLauncher.h"
#include "battle/character/CharacterModule.h"
#include "battle/character/CharacterTypes.h"
#include "engine/Math.h"

#include <array>
#include <limits>
#include <memory>
#include <string>
#include <vector>

class GuidedProjectileLauncher;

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

enum class KnockBackMotionType : std::int32_t {
  None = 0,
  KnockBack = 1,
  FlyBack = 2,
  UpBack = 3,
  DownBack = 4,
  KnockDown = 5
};
enum class RangeAttackDistanceState : std::int32_t { None = 0, Valid = 1, TooNear = 2, TooFar = 3 };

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
  std::vector<Ref<BodyCollider>> bodyColliderInfos;  // all that can be hit; found for each battle
  std::vector<EffectAnchorInfo> effectAnchorInfos;
  std::vector<BareHandAttackColliderInfo> bareHandAttackColliderInfos;
  std::vector<BuffColliderLauncherInfo> buffColliderLauncherInfos;
  Ref<SceneObject> transformForViewTarget, transformForAim;
  Ref<SceneObject> deathEffect, reviveEffect, stunEffect, provokeEffect, skillUsingEffect;
  static const Type type;

  // State.
  bool IsDeathState = false, IsMoribundState = false, IsStunState = false, IsSilentState = false;
  bool IsBlindState = false, IsBerserkState = false, IsWeakPointState = false;
  bool IsHitAttachedState = false, IsAutoReviveState = false, IsSelectedAsAutoReviveTarget = false;
  float RemainTargetFixTime = 0;      // seconds during which its target can't change
  bool DeathStateChangeFlag = false;  // raised at each death; the player's controller takes it
  bool IsRevivingState() const { return false; }
  bool IsTargetFixState() const { return RemainTargetFixTime > 0; }
  bool IsActionEnableState() const;
  bool IsTargetDisableState() const;

  // Whom it aims at. The AI keeps distance and direction up to date.
  Ref<BodyCollider> TargetBodyCollider;
  Vector3 TargetDirection{0, 0, 1};
  float TargetDistance = std::numeric_limits<float>::max();
  float TargetAngle = 0;                                             // positive to the right
  float TargetRadius = 1;                                            // of the body that it aims at
  std::vector<Ref<BodyCollider>> TargetEnableBodyColliders() const;  // those of its own that others may aim at
  Ref<Character> SkillTargetCharacter;
  bool IsRotatingToTargetBySkill = false;
  float ProvokeRemainTime = 0, ProvokeRotatingRemainTime = 0;
  bool IsProvokedState() const { return ProvokeRemainTime > 0; }
  bool IsProvokeRotatingState() const { return ProvokeRotatingRemainTime > 0; }
  void UpdateAttackDirection(float angleSpeed);
  void StartAttackDirecting() { isNeedAttackDirecting_ = true; }
  void StopAttackDirecting() { isNeedAttackDirecting_ = false; }
  void Provoke(const Ref<Character>& provokerCharacter, float sustainTime);

  // How it is thrown back; the movement module moves it and slows it down.
  Vector3 KnockBackVelocity;
  float KnockBackPowerTimeRemain = 0, KnockBackDamping = 100;
  bool IsKnockBackState() const { return SquaredLength(KnockBackVelocity) > 0; }
  void KnockBack(const Vector3& force, float powerTime, float damping, KnockBackMotionType motion, float downTime,
                 const Ref<Character>& attacker, bool sendToNetwork);

  // Its dead body, which glides to its place, sinks and goes.
  bool InterpolateTargetDeathPosition = true, ImmediatelyRelease = false, IsAutoDestroyAfterDeathFall = true;
  float deathFadeOutTime = 0, deathFallDelayTime = 0, deathFallSpeed = 1;
  float DeathElapsedTime = 0, DeathFallElapsedTime = 0;

  // What its own hits did.
  float hitStiffenTime = 0, stiffenAniSpeedRatio = 1;  // a hit of the player slows time down so much, for so long
  int hitStiffenCount = 0;                             // once in an attack
  float LastAttackHitElapsedTime = 0;
  bool HasAttackHitSucceeded() const { return hasAttackHitSucceeded_; }
  void SetHasAttackHitSucceeded(bool hasSucceeded);
  bool useKnockBackReaction = false;             // thrown back by what can't be
  Ref<SceneObject> TransformForHitSummonAnchor;  // where a bullet summons
  void RegenSkillPoint(float ratePerHit);
  void OnAttackEquipmentItemSkills(const Ref<Character>& victim, bool isCritical);

  // What hits do to it.
  bool IsKnockBackImmune() const;
  Vector3 GetKnockBackForce(const AttackCollider& attackCollider) const;
  void HitAttach(AttackCollider& attackCollider);
  void OnDamageEquipmentItemSkills(const Ref<Character>& attacker, bool isCritical);
  Ref<SceneObject> GetGuidedRangeAttackTarget() const;  // at which guided shots fly

  // Something breakable before it.
  Ref<SceneObject> DetectedFractureObject;
  float FractureDetectSustainTime = 2, FractureDetectRemainTime = 0;

  int HealthPoint() const;
  void SetHealthPoint(int hp);
  int MaxHealthPoint() const;
  int Mana() const;
  void SetMana(int mana);
  int MaxMana() const;
  int SkillPoint() const { return skillPoint_; }
  void SetSkillPoint(int points);
  void AddToSkillPoint(float points);  // keeps the fraction for the next time
  int MaxSkillPoint() const { return maxSkillPoint_; }
  void SetMaxSkillPoint(int points);
  int MaxGroggyHealthPoint() const { return maxGroggyHealthPoint_; }
  void SetMaxGroggyHealthPoint(int points);

  Ref<SceneObject> CenterTransform() const;
  Ref<SceneObject> GetViewTargetTransform(CharacterClass viewer) const;
  Ref<SceneObject> FindEffectAnchor(EffectAnchorType type) const;
  Ref<AttackCollider> FindBareHandAttackCollider(std::string_view keyName) const;
  Ref<::GuidedProjectileLauncher> FindGuidedProjectileLauncher(std::string_view keyName) const;
  Ref<Tolvane::NewBuff::BuffColliderLauncher> FindBuffColliderLauncher(std::string_view keyName) const;

  // Attacks and skills go by the name of the trigger that begins them. An order only asks the animator for the motion;
  // `Activate...`, which the motion calls at its time, makes it strike. `forceExcute` doesn't ask whether it may.
  std::shared_ptr<Attack> FindAttack(std::string_view triggerName) const;
  std::shared_ptr<Attack> FindAttack(int tableIDX) const;
  std::shared_ptr<Skill> FindSkill(std::string_view triggerName) const;

  void RunAttack(std::string_view triggerName, bool forceExcute) { RunAttack(FindAttack(triggerName), forceExcute); }
  void RunAttack(const std::shared_ptr<Attack>& attack, bool forceExcute);
  void ActivateAttack(std::string_view triggerName, const std::shared_ptr<Skill>& skill = {});
  void StopAttack(std::string_view triggerName) { StopAttack(FindAttack(triggerName)); }
  void StopAttack(const std::shared_ptr<Attack>& attack);
  void CancelComboAttack(std::string_view triggerName) { CancelComboAttack(FindAttack(triggerName)); }
  void CancelComboAttack(const std::shared_ptr<Attack>& attack);
  std::shared_ptr<Attack> CurrentComboAttack() const { return currentComboAttack_; }
  RangeAttackDistanceState CheckDistance(std::string_view triggerName) const;

  void UseSkill(const std::shared_ptr<Skill>& skill, const Vector3& direction, bool forceExcute);
  // Switches it on or off; whether it began.
  bool ToggleSkill(const std::shared_ptr<Skill>& skill, const Vector3& direction, bool forceExcute);
  void ActivateSkill(std::string_view triggerName, int attackIndex);
  void ActivateBuff(std::string_view triggerName);
  void StopSkill(const std::shared_ptr<Skill>& skill, bool removeFromCurrentUsingSkillInfos);
  void StopAllActions(const std::shared_ptr<Skill>& currentSkill = {});  // but this one
  bool IsSkillActivating(const std::shared_ptr<Skill>& skill) const;
  void ShowSkillNoticeMessageText(const std::shared_ptr<Skill>& skill);  // why it can't be used
  bool IsEnableItemSkill(int index) const;
  // `useCount`: how many uses are left then; -1 for one less.
  bool LocalUseItemSkill(int index, int useCount);

  // What its state allows. Without an action: whether any would do.
  bool CanStrike() const;
  bool IsEnableAttack(const std::shared_ptr<Attack>& attack = {}) const;
  bool IsEnableUseSkill(const std::shared_ptr<Skill>& skill) const;
  bool IsEnableKeepingSkill(const std::shared_ptr<Skill>& skill) const;

  // A skill whose button is held grows stronger.
  bool IsCharging() const { return isCharging_; }
  float ChargingTime() const { return currChargingTime_; }
  void EndCharge();  // it is let go

  // The motions of attacks and skills begin and end.
  void OnStartAttack();
  void OnEndAttack();
  void OnEndSkill() { currentSkill_ = nullptr; }

  bool IsGroggyLoopState() const { return false; }
  int CeremonyMotionCount = 5;
  void StartIdle();
  bool IsEnableRevive() const;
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

  void Update(float delta) override;
  void InitializeForIngame() override;
  void InitializeBattleState();  // full of energy, with all actions ready

 private:
  bool IsFree(bool evenStunned = false) const;  // master of its body
  bool MayMoveSkill(const std::shared_ptr<Skill>& skill) const;
  void Log(std::string_view action, std::string_view name, bool isWanted = false) const;
  bool IsPlayersOwn() const;  // the local player's own character, in a battle

  void AnnounceSkill(const SkillInfo& info) const;
  void DodgeBySkill(const SkillInfo& info, Vector3 direction);
  void TurnToSkillTarget();
  void StartCharge(const std::shared_ptr<SkillInfo>& info);
  void StartSkillMotion(const Skill& skill);
  void ExtraInputSkill(const std::shared_ptr<Skill>& skill);
  void SetWeaponTriggers(std::int32_t hash, bool isInit) const;
  void Dash(const AttackInfo& info);
  bool Reload(const Attack& attack);  // in place of the shot, when the magazine is empty
  void UpdateSkills(float delta);
  void UpdateCharge(float delta);

  std::vector<std::shared_ptr<Skill>> currentUsingSkills_;
  std::shared_ptr<Skill> currentSkill_;  // whose motion runs
  std::shared_ptr<Attack> currentComboAttack_;
  std::shared_ptr<SkillInfo> currentChargeSkillInfo_;
  bool isCharging_ = false, isUsingKnockBackImmuneSkill_ = false, isNeedAttackDirecting_ = false;
  bool hasAttackHitSucceeded_ = false;
  float currChargingTime_ = 0;
  int currentBulletCount_ = 0, maxBulletCount_ = 0;
  float skillPointFraction_ = 0;

  int skillPoint_ = 0, maxSkillPoint_ = 100, maxGroggyHealthPoint_ = 100;
};
