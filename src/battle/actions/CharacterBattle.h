#pragma once
#include "battle/animation/AnimatorHash.h"
#include "battle/appearance/EffectInfo.h"
#include "battle/buffs/BuffColliderLauncher.h"
#include "battle/character/CharacterModule.h"
#include "battle/character/CharacterTypes.h"
#include "engine/Math.h"
#include "engine/Task.h"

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
  float groggyMaxHealthIncreaseRatio = 0.1f;  // each time that it was groggy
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
  std::vector<std::string> groggyWeakPointBodyTypeNames;
  Ref<SceneObject> transformForViewTarget, transformForAim;
  Ref<SceneObject> transformForCameraAniAnchor;  // where the battle's camera hangs while a clip moves it
  std::vector<Ref<SceneObject>> transformForSummonAnchors;
  Ref<SceneObject> deathEffect, deathHideEffect, reviveEffect, stunEffect, provokeEffect, skillUsingEffect;
  float deathEffectDelayTime = 2, deathHideEffectDelayTime = 2;
  bool immediatelyReleaseDeath = false;  // its body goes at once, and this effect comes in its place
  std::string immediatelyDeathEffectPath;
  bool isKnockBackMotionImmune = false, hasNoHitMotion = false;
  bool isDisableSpRegen = false;  // its hits bring it no skill points
  static const Type type;

  // State.
  bool IsDeathState = false, IsMoribundState = false, IsSilentState = false, IsBlindState = false,
       IsBerserkState = false;
  bool IsAutoReviveState = false, IsSelectedAsAutoReviveTarget = false;
  bool IsUsingBloodEffect() const { return isUsingBloodEffect_; }
  void SetIsUsingBloodEffect(bool isUsing);  // its body is red with blood
  bool IsStunState() const { return isStunState_; }
  void SetIsStunState(bool isStunned);
  float RemainTargetFixTime = 0;      // seconds during which its target can't change
  bool DeathStateChangeFlag = false;  // raised with each new life; the player's controller takes it at the death
  bool IsRevivingState() const { return false; }
  bool IsTargetFixState() const { return RemainTargetFixTime > 0; }
  bool IsActionEnableState() const;
  bool IsTargetDisableState() const;

  // Whom it aims at. The AI keeps distance and direction up to date. Each body knows how many aim at it: only
  // `SetTargetBodyCollider` changes this one.
  Ref<BodyCollider> TargetBodyCollider;
  void SetTargetBodyCollider(const Ref<BodyCollider>& body);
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
  float rangeAttackProperDistance = 30, rangeAttackAttenuation = 0.014f;  // a metre beyond
  float GetRangeAttackDamageRatio(float targetDistance) const;
  void StartAttackDirecting() { isNeedAttackDirecting_ = true; }
  void StopAttackDirecting() { isNeedAttackDirecting_ = false; }
  void Provoke(const Ref<Character>& provokerCharacter, float sustainTime);

  // How it is thrown back; the movement module moves it and slows it down. The attacker's client decides about a
  // motion, and tells the others its velocity (`LocalKnockBack`); a mere push everybody works out alone.
  Vector3 KnockBackVelocity;
  float KnockBackPowerTimeRemain = 0, KnockBackDamping = 100;
  bool IsKnockBackState() const;
  void KnockBack(const Vector3& force, float powerTime, float damping, KnockBackMotionType motion, float downTime,
                 const Ref<Character>& attacker, bool sendToNetwork);
  void LocalKnockBack(const Vector3& velocity, float powerTime, float damping, KnockBackMotionType motion,
                      float downTime);
  void StartDownIdle();  // it lies, and gets up after a while

  // Some blows carry their victims along, hanging on the weapon, and throw them in the end.
  bool IsHitAttachedState() const { return hitAttachment_ != nullptr; }
  void HitAttach(AttackCollider& attackCollider);
  void StopHitAttach();
  void ClearHitAttachedCharacters();  // lets go whom it carries

  // Its dead body, which glides to its place, sinks and goes.
  bool InterpolateTargetDeathPosition = true, ImmediatelyRelease = false, IsAutoDestroyAfterDeathFall = true;
  float deathFadeOutTime = 0, deathFallDelayTime = 0, deathFallSpeed = 1;
  float DeathElapsedTime = 0, DeathFallElapsedTime = 0;

  // What its own hits did.
  float hitStiffenTime = 0, stiffenAniSpeedRatio = 1;  // a hit of the player slows time down so much, for so long
  int hitStiffenCount = 0;                             // once in an attack
  float LastAttackHitElapsedTime = 0;
  float attackHitThresholdTime = 1;  // for so long after a hit its animations show that it strikes something
  bool HasAttackHitSucceeded() const { return hasAttackHitSucceeded_; }
  void SetHasAttackHitSucceeded(bool hasSucceeded);
  bool useKnockBackReaction = false;             // thrown back by what can't be
  Ref<SceneObject> TransformForHitSummonAnchor;  // where a bullet summons
  void RegenSkillPoint(float ratePerHit);
  void OnAttackEquipmentItemSkills(const Ref<Character>& victim, bool isCritical);

  // What hits do to it.
  bool IsKnockBackImmune() const;
  Vector3 GetKnockBackForce(const AttackCollider& attackCollider) const;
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
  int GroggyHealthPoint() const { return groggyHealthPoint_; }
  void SetGroggyHealthPoint(int points);
  void AddToGroggyHealthPoint(float points);
  float GroggyHpRegenDelayRemainTime = 0;

  // After some skills it staggers for a while, or until it has lost enough health; parts of its body are weak then.
  bool IsGroggyLoopState() const { return groggyLoopRemainTime_ > 0; }
  int GroggyEndCount() const { return groggyEndCount_; }
  void SetSkillEndGroggyInfo(float sustainTime, float releaseDamageHpRatio);
  void ActivateSkillEndGroggy();
  void OnGroggyMotion(bool isOn);
  float TakeGroggyDamageIncreaseRatioByMotion = 0;  // how much more its present motion lets the groggy gauge lose

  // Bodies that take more from a blow, by the name of their type; some bear a mark.
  bool IsWeakPointState() const { return isWeakPointState_; }
  void SetIsWeakPointState(bool isWeak);  // all breakable parts
  const std::vector<Ref<BodyCollider>>& MarkedWeakPointBodyColliders() const { return markedWeakPoints_; }
  void SetWeakPoints(std::string_view bodyTypeName);
  void RandomWeakPoints();  // one type of the AI's phase
  void DisableWeakPoints();
  void SetGroggyWeakPoints(std::string_view bodyTypeName);
  void RandomGroggyWeakPoints();
  void DisableGroggyWeakPoints();

  Ref<SceneObject> CenterTransform() const;  // the middle of its body
  void SetCenterTransform(const Ref<SceneObject>& center) { centerTransform_ = center; }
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
  void StopAllAttacks();
  void ResetRemainEndTriggerTime(std::string_view triggerName);  // its end is no longer due
  std::shared_ptr<Attack> CurrentComboAttack() const { return currentComboAttack_; }
  RangeAttackDistanceState CheckDistance(std::string_view triggerName) const;

  void UseSkill(const std::shared_ptr<Skill>& skill, const Vector3& direction, bool forceExcute);
  // Switches it on or off; whether it began.
  bool ToggleSkill(const std::shared_ptr<Skill>& skill, const Vector3& direction, bool forceExcute);
  void ActivateSkill(std::string_view triggerName, int attackIndex);
  void ActivateBuff(std::string_view triggerName);
  void ActivateBuff(std::string_view refSkillTriggerName, std::string_view triggerName);  // at the level of the first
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
  bool IsCharging() const { return charge_ != nullptr; }
  float ChargingTime() const;
  void EndCharge();  // it is let go

  // The motions of attacks and skills begin and end.
  void OnStartAttack();
  void OnEndAttack();
  void OnEndSkill() { currentSkill_ = nullptr; }

  void UpdatePartBodyBroken();  // tells the animator which parts of the body are broken

  std::vector<std::string> IntroSkillTriggerNames;  // skills that open a battle
  int CeremonyMotionCount = 5;
  void StartIdle();
  void OnVictory();
  bool IsEnableRevive() const;
  void ShowPersistentEffects(bool show);
  // Keeps the trail of the attack's weapon for so long.
  void ActivateTrail(std::string_view attackTriggerName, float seconds);
  bool Groggy(float sustainTime, float releaseDamageHpRatio, const std::string& groggyTrigger, int groggyLevel);

  // Changes of its health. In a battle of several players one client decides each and tells the others, who apply it
  // with the local operation. `damage` is the whole of it, the elemental part only tells how it is shown. The other
  // side may be none.
  void Damage(const Ref<Character>& attacker, float damage, float elementalDamage, const Vector3& hitPosition,
              bool isCritical, bool useHitMotion, bool applyReflectDamage);
  void LocalDamage(const Ref<Character>& attacker, int damage, int elementalDamage, const Vector3& hitPosition,
                   bool isCritical, bool useHitMotion);
  void Heal(const Ref<Character>& healer, int heal, bool isCritical);
  void LocalHeal(const Ref<Character>& healer, int heal);
  void Revive(int HP);
  void LocalRevive(int HP, int MaxHP);  // a maximum of 0 keeps that which it had
  void Moribund() {}
  void Die();
  void KillAllSummons();
  TriggerData AlternativeHitMotion;  // in place of the next flinch

  void Update(float delta) override;
  void LateUpdate(float delta) override;
  void OnCreated() override { InitializeForOutgame(); }
  void OnDisabled() override;
  void InitializeForOutgame() override { ShowPersistentEffects(false); }
  void InitializeForIngame() override;
  void FinalizeForGameOver() override;
  void FinalizeForIngame() override;
  void InitializeBattleState();  // full of energy, with all actions ready

 private:
  bool IsFree(bool evenStunned = false) const;  // master of its body
  void Log(std::string_view action, std::string_view name, bool isWanted = false) const;
  bool IsPlayersOwn() const;  // the local player's own character, in a battle

  void ForgetSkillEnd();
  void AnnounceSkill(const SkillInfo& info) const;
  void DodgeBySkill(const SkillInfo& info, Vector3 direction);
  void AimAtWeakPoint();
  void TurnToSkillTarget();
  void StartCharge(const std::shared_ptr<SkillInfo>& info);
  void StartSkillMotion(const Skill& skill);
  void ExtraInputSkill(const std::shared_ptr<Skill>& skill);
  void SetWeaponTriggers(std::int32_t hash, bool isInit) const;
  void Dash(const AttackInfo& info);
  bool Reload(const Attack& attack);  // in place of the shot, when the magazine is empty
  void UpdateSkills(float delta);
  void UpdateCharge(float delta);
  void UpdateGroggyGauge(float delta);
  void UpdateGroggyLoop(float delta);
  void UpdateBlindness(float delta);
  void UpdateAggroGain(float delta);
  void UpdateHitAttach(float delta);

  bool LoseHealth(const Ref<Character>& attacker, int damage);
  void ShowHitMotion();
  void ShowDamage(const Ref<Character>& attacker, int damage, int elementalDamage, const Vector3& position,
                  bool isCritical) const;
  void ShowHeal(const Ref<Character>& healer, int heal) const;
  void LieDown();
  void LeaveBattle();
  void SetActivePartBodies(bool isActive) const;
  Task ShowLater(Ref<SceneObject> effect, float delayTime, bool isShown);
  Task PlayDeathCutscene();
  Task ImmediatelyReleaseProcess(Vector3 position);

  std::shared_ptr<Attack> LetGo();
  void Throw(const Vector3& velocity, float powerTime, float damping, KnockBackMotionType motion, float downTime);
  void InitializeTagAndLayer();
  void InitializeBodies();

  std::vector<std::shared_ptr<Skill>> currentUsingSkills_;
  std::shared_ptr<Skill> currentSkill_;  // whose motion runs
  std::shared_ptr<Attack> currentComboAttack_;
  struct Charge;
  std::shared_ptr<Charge> charge_;  // while it charges
  bool isUsingKnockBackImmuneSkill_ = false, isNeedAttackDirecting_ = false;
  bool hasAttackHitSucceeded_ = false;
  int currentBulletCount_ = 0, maxBulletCount_ = 0;
  float skillPointFraction_ = 0;

  int skillPoint_ = 0, maxSkillPoint_ = 100;

  int maxGroggyHealthPoint_ = 100, originalMaxGroggyHealthPoint_ = 1000, groggyHealthPoint_ = 100, groggyEndCount_ = 0;
  float groggyHealthPointFraction_ = 0, groggyHpRegenRemainTime_ = 0;
  float groggyLoopRemainTime_ = 0, groggyReleaseHpRatio_ = 0.05f;
  float skillEndGroggyLoopTime_ = 0, skillEndGroggyReleaseHpRatio_ = 0.05f;

  bool isStunState_ = false, isWeakPointState_ = false, isUsingBloodEffect_ = false;
  std::vector<Ref<BodyCollider>> markedWeakPoints_;
  float blindPowerRatio_ = 0, aggroGainRemainTime_ = 0;
  float downIdleTime_ = 1, downIdleRemainTime_ = 0;

  std::vector<Ref<Character>> hitAttachedCharacters_;
  struct HitAttachment;
  std::shared_ptr<HitAttachment> hitAttachment_;  // while it hangs on a weapon

  Ref<SceneObject> centerTransform_;
  std::vector<Task> dying_;  // what its death still brings
};
