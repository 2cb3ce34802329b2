#pragma once
#include "battle/Forward.h"
#include "battle/ai/AITypes.h"
#include "battle/buffs/BuffInfo.h"
#include "engine/Object.h"

#include <memory>

enum class SkillType : std::int32_t {
  NormalSkill = 0,
  UltraSkill = 1,
  DodgeSkill = 2,
  PassiveSkill = 3,
  ConditionSkill = 4,
  ConsumeSkill = 5
};

// What a skill is.
struct SkillInfo {
  int TableIDX = 0;
  std::string triggerName;
  std::int32_t TriggerNameHash = 0;  // 0 is none
  SkillType skillType = SkillType::NormalSkill;
  bool isToggleSkill = false;        // on until it is used again
  bool stopOnReleaseButton = false;  // on as long as its button is held
  int spCost = 0, epCost = 0, hpCost = 0;
  float coolTime = 0, lifeTime = 0;  // seconds
  bool isChargeSkill = false;
  // For the AI: what it is good for, and from where.
  AI::AIUseSkillType aiUseSkillType = AI::AIUseSkillType::SkillNearAttack;
  AI::AIUseSkillType AIUseSkillType() const { return aiUseSkillType; }
  bool isOneTimeSkill = false;
  bool IsOneTimeSkill() const { return isOneTimeSkill; }
  bool noTracing = false;
  float validMinDistance = 0, validMaxDistance = 0, attackDirAngle = 0;
  int hitCeremonyAniID = -1;
  // Whom it summons.
  bool isSummonSkill = false;
  int summonCharacterId = 0, summonCharacterLevel = 1, summonOneTimeCount = 0;
  std::shared_ptr<Tolvane::NewBuff::BuffGroupInfo> BuffGroupInfo;
  Tolvane::NewBuff::BuffInfos buffInfosForAlly, buffInfosForEnemy;

  // What its guided projectiles bring, in how many cycles, how far and to how many.
  Tolvane::NewBuff::BuffInfos guidedProjectileBuffs;
  int guidedProjectileLaunchCycleCount = 0;
  float guidedProjectileLaunchCycleTime = 0, guidedProjectileMaxDistance = 0;
  int guidedProjectileLauncherMaxCount = 0;  // of those left in the world
  int guidedProjectileAllyTargetCount = 0, guidedProjectileEnemyTargetCount = 0;
};

// A skill that a character has.
class Skill {
 public:
  Ref<Character> Owner;
  std::shared_ptr<SkillInfo> Info;
  int SkillLevel = 0;
  float RemainCoolTime = 0;
  bool IsItemSkill = false;                     // of a battle item
  float ChargePowerRatio = 0, ChargePower = 0;  // of the stage to which it was charged
  // Whom it acts on, the best first.
  std::vector<std::pair<Ref<Character>, float>> AllyTargetScoreMap, EnemyTargetScoreMap;
  void CollectSkillTargetsByGuidedBuff() {}  // not yet
  bool IsEnable() const { return RemainCoolTime <= 0; }

  void ApplyActionTask(const Ref<Character>& owner, const std::shared_ptr<SkillInfo>& info) {
    Owner = owner;
    Info = info;
  }
};
