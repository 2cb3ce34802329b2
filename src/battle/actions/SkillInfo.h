#pragma once
#include "battle/ai/AITypes.h"
#include "battle/appearance/EffectInfo.h"
#include "battle/buffs/BuffInfo.h"
#include "engine/Task.h"

#include <memory>
#include <string>
#include <vector>

enum class SkillType : std::int32_t {
  NormalSkill = 0,
  UltraSkill = 1,
  DodgeSkill = 2,
  PassiveSkill = 3,
  ConditionSkill = 4,
  ConsumeSkill = 5
};
// What sets off a skill of an item that its owner wears.
enum class ConditionType : std::int32_t {
  None = 0,
  CriticalAttack = 1,
  CriticalDamaged = 2,
  RemainMyHp = 3,
  RemainEnemyHp = 4,
  UsingSkill = 5
};
// When something is due: as the skill is used, or as its animation makes it act.
enum class TimingType : std::int32_t { None = 0, OnUse = 1, OnActivate = 2, OnBoth = 3 };
constexpr bool IsOnUse(TimingType timing) { return timing == TimingType::OnUse || timing == TimingType::OnBoth; }
constexpr bool IsOnActivate(TimingType timing) {
  return timing == TimingType::OnActivate || timing == TimingType::OnBoth;
}
enum class BlinkType : std::int32_t { NoBlink = 0, BlinkToTarget = 1, BlinkToTargetBack = 2 };

enum class AllyTargetType : std::int32_t {
  None = 0,
  SelfCharacter = 1,
  AllAllies = 2,
  TankerAlly = 3,
  MeleeAlly = 4,
  RangeAlly = 5,
  SupporterAlly = 6,
  MonsterAlly = 7,
  OnlyBoss = 8,
  NearAlly = 11,
  FarAlly = 12,
  FrontAlly = 13,
  BackAlly = 14,
  MinHpAlly = 15,
  MaxHpAlly = 16,
  MinEpAlly = 17,
  MaxEpAlly = 18,
  MinSpAlly = 19,
  MaxSpAlly = 20,
  OnlyPlayer = 21
};
enum class EnemyTargetType : std::int32_t {
  None = 0,
  TargetCharacter = 1,
  AllEnemis = 2,
  TankerEnemy = 3,
  MeleeEnemy = 4,
  RangeEnemy = 5,
  SupporterEnemy = 6,
  MonsterEnemy = 7,
  MinAggroEnemy = 9,
  MaxAggroEnemy = 10,
  NearEnemy = 11,
  FarEnemy = 12,
  FrontEnemy = 13,
  BackEnemy = 14,
  MinHpEnemy = 15,
  MaxHpEnemy = 16,
  MinEpEnemy = 17,
  MaxEpEnemy = 18,
  MinSpEnemy = 19,
  MaxSpEnemy = 20,
  TargetPlayer = 21,
  TargetMonster = 22,
  TargetBossMonster = 23,
  TargetRaidBossMonster = 24
};
enum class SummonPositionType : std::int32_t {
  SelfCharacter = 1,
  TargetCharacter = 2,
  LevelCenter = 3,
  HitSummonAnchor = 4,
  AllEnemyCharacter = 5,
  SummonAnchor0 = 10,  // to 4
  LevelAnchor0 = 20    // to 9
};

// An attack that a skill has, and how it grows with each level of the skill.
struct AttackPowerInfo {
  int Ref_AttackID = 0;
  float attackPowerRatio_increase = 0, attackPower_increase = 0;
};

// The levels that a skill reaches while its button is held.
struct ChargeSkillInfo {
  int chargeSkill_Id = 0;
  std::vector<float> chargeTime;  // seconds; a level without is none
  std::vector<float> chargePowerRatio, chargePower;
  std::vector<std::shared_ptr<EffectInfo>> chargeEffects;
  float chargedTime = 0;  // of the last charge

  float GetChargeTime(int index) const;  // 0 beyond the levels
  float GetMaxChargeTime() const;
  // Of the level that was reached; 0 for none.
  float GetChargePowerRatio() const { return OfReachedLevel(chargePowerRatio); }
  float GetChargePower() const { return OfReachedLevel(chargePower); }
  std::shared_ptr<EffectInfo> GetChargeEffects(int index) const;

 private:
  float OfReachedLevel(const std::vector<float>& values) const;
};

// What a skill is: data from its row and the rows that this one names. Seconds, metres, degrees.
struct SkillInfo {
  int TableIDX = 0;
  Ref<Character> Owner;

  int skill_Id = 0;
  std::string desc = "Skill", skillIcon;  // its name, and the path of its picture
  int learn_CharLevel = 1;
  SkillType skillType = SkillType::NormalSkill;
  ConditionType skillConditionType = ConditionType::None;
  int conditioniParam = 0;
  bool isOneTimeSkill = false;
  AI::AIUseSkillType aiUseSkillType{};
  bool IsOneTimeSkill() const { return isOneTimeSkill; }
  AI::AIUseSkillType AIUseSkillType() const { return aiUseSkillType; }

  // What starts, continues and ends it in the animator. A hash of 0 is none.
  bool isSkillTrigger = true;
  std::string triggerName = "Skill", extraTriggerName, castingEndTriggerName, endTriggerName;
  std::int32_t TriggerNameHash = 0, ExtraTriggerNameHash = 0, CastingEndTriggerNameHash = 0, EndTriggerNameHash = 0;
  float endTriggerTime = 0;
  bool isNeedWeaponMotion = false;

  // When it can be used, and what ends it.
  bool isToggleSkill = false;        // on until it is used again
  bool stopOnReleaseButton = false;  // on as long as its button is held
  bool stopOnExtraTrigger = false;
  bool isEnableOnStun = false, isEnableOnFlying = false, isKnockBackImmune = false;
  bool activeOnUseSkill = false;  // acts at once, not when its animation says so
  float skillTime = 10, castingTime = 0, lifeTime = 0, timeStopTime = 0;
  TimingType coolTimeTimingType = TimingType::OnUse;
  float coolTime = 1;
  int maxUltraSkillCount = 0;  // uses in a battle; 0 is no limit

  // Its price. Health is only asked for, never paid.
  TimingType costPayTimingType = TimingType::None;
  int spCost = 0, epCost = 0, hpCost = 0;

  // How its user moves.
  float dodgeTime = 0;
  BlinkType blinkType = BlinkType::NoBlink;
  float blinkDelayTime = 0;
  bool isRotatingTarget = false, aimToFocusedTarget = false;
  bool isMoveToTargetSkill = false, isStopMovingSkill = false, isJumpSkill = false, isWeaponSheathPosition = false;
  float jumpForwardSpeed = 10, jumpUpSpeed = 22;
  EffectAnchorType cameraActionAnchorType = EffectAnchorType::HEAD;
  float cameraActionTime = 0;

  // Its attacks.
  std::vector<AttackPowerInfo> attackPowerInfo;
  bool activateAttackOnSkillActivation = true;
  bool isChargeSkill = false;
  std::shared_ptr<::ChargeSkillInfo> ChargeSkillInfo;

  // For the AI: from where it works.
  float validMinDistance = 0, validMaxDistance = 0, attackDirAngle = 0;
  bool noTracing = false;
  int hitCeremonyAniID = -1;

  // Whom it acts on, and what it does to them. A count of 0 is all.
  TimingType targetCheckTimingType = TimingType::OnUse;
  AllyTargetType allyTargetType = AllyTargetType::SelfCharacter;
  EnemyTargetType enemyTargetType = EnemyTargetType::TargetCharacter;
  int allyTargetCount = 1, enemyTargetCount = 1;
  int buffGroupID = 0;
  std::shared_ptr<Tolvane::NewBuff::BuffGroupInfo> BuffGroupInfo;
  Tolvane::NewBuff::BuffInfos buffInfosForAlly, buffInfosForEnemy;
  float provokeTime = 0;
  bool releaseStun = false;
  float hpRegenPctPerEpConvert = 0, aggroDecreaseRatio = 0;
  // Its user staggers afterwards.
  float skillEndGroggyMinTime = 0, skillEndGroggyMaxTime = 0, skillEndGroggyReleaseDamageHpRatio = 0.05f;

  // Zones that give its buffs.
  bool isBuffColliderLaunchSkill = false;
  std::string buffColliderLauncherKeyName;

  // Guided projectiles: what they bring, in how many cycles, how far and to whom.
  bool isGuidedProjectileSkill = false;
  std::string guidedProjectileLauncherKeyName;
  float guidedProjectileMaxDistance = 100, guidedProjectileMaxAngle = 360;
  int guidedProjectileLaunchCycleCount = 1, guidedProjectileMultiTargetCount = 1;
  float guidedProjectileLaunchCycleTime = 1;
  int guidedProjectileLauncherMaxCount = 1;  // of those left in the world
  AllyTargetType guidedProjectileAllyTargetType = AllyTargetType::None;
  EnemyTargetType guidedProjectileEnemyTargetType = EnemyTargetType::None;
  int guidedProjectileAllyTargetCount = 0, guidedProjectileEnemyTargetCount = 0;
  Tolvane::NewBuff::BuffInfos guidedProjectileBuffs;
  std::vector<int> guidedProjectileBuffIds;
  int buffTargetCountForGuidedProjectileLauncherOvercountDestroy = 1;

  // A chain that leaps from target to target.
  bool isChainSkill = false, useBodyColliderChain = false, useSameTarget = false;
  int chainForkCount = 1, chainLinkMaxCount = 3;
  float chainLinkMaxDistance = 10, chainLinkDelayTime = 0.5f;
  float chainSkillEffectDecreaseRatio = 0.2f, chainEffectLifeTime = 1;
  EffectInfo chainStartEffectInfo, chainCharacterEffectInfo, chainMonsterEffectInfo;

  // Whom it summons.
  bool isSummonSkill = false;
  int summonCharacterId = 0, summonCharacterLevel = 1, summonOneTimeCount = 0, summonMaxCount = 0;
  SummonPositionType summonPositionType = SummonPositionType::SelfCharacter;
  float summonRadius = 0;

  // What the player reads.
  int cutsceneMessageSequenceId = 0;
  std::string message;  // {0} is its user, {1} the target, {2} the skill
  float messageTime = 0, messageBlinkCycle = 0;
  bool useDebugLog = false;

  // Shows the effect of a charge level, beside those of the levels before.
  void CreateChargeEffects(int index);
  void DestroyChargeEffects();

 private:
  struct ChargeEffects;
  std::shared_ptr<ChargeEffects> chargeEffects_;
};

namespace SkillInfoHelper {
// Fills the record anew from its rows, for its owner.
void ApplySkillInfo(const Ref<Character>& owner, SkillInfo& info);
}  // namespace SkillInfoHelper
