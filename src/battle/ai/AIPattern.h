#pragma once
#include "battle/ai/AICondition.h"
#include "battle/ai/AITypes.h"

#include <string>
#include <vector>

namespace AI {

enum class AIPatternConditionType : std::int32_t {
  None = 0,
  TakenDamageRatio = 1,
  TracingTime = 2,
  AutoRevive = 3,
  TakenDamage = 4,  // and of each area, in the order of AIDamageArea
  TakenDamageInside = 5,
  TakenDamageBackFar = 13,
  TakenDamageRatioInside = 14,
  TakenDamageRatioBackFar = 22,
  ReactAgainstGroggy = 23,
  PlayTime = 24,
  NearTarget = 25,
  FarTarget = 26
};

// What must hold for a pattern to begin: something measured over the last `collectionTime` exceeds `referenceValue`.
struct AIPatternCondition {
  using CheckFuncDelegate = bool (*)(const AIController& controller, const AIPatternCondition& condition);

  CheckFuncDelegate CheckFunc = nullptr;
  AIPatternConditionType conditionType{};
  float collectionTime = 10;
  float referenceValue = 0;
};

// Null for a type that isn't checked.
AIPatternCondition::CheckFuncDelegate FindStartCheck(AIPatternConditionType type);

// How an AI fights for a while: what it likes to do, to whom, and short scripts at the events of its life.
struct AIPattern {
  int id = -1;
  int index = 0;  // in its phase
  std::string name;

  std::vector<float> SkillTypeWeights = std::vector<float>(kUseSkillTypes, 1.0f);  // by AIUseSkillType
  AIEnemyTargetArea EnemyTargetArea = AIEnemyTargetArea::All;
  AIAllyTargetSortingRule AllyTargetSortingRule = AIAllyTargetSortingRule::HealthPoint;
  AIEnemyTargetSortingRule EnemyTargetSortingRule = AIEnemyTargetSortingRule::Threat;
  bool InvAllyTargetSortingRule = true, InvEnemyTargetSortingRule = false;
  std::vector<float> TargetWeights{70, 15, 10, 5};  // by place in the sorted list
  std::vector<float> TargetBodyLocationTypeWeights = std::vector<float>(5, 0.0f);
  float TargetBodyOverlapCountWeight = 0;
  int FirstNavigationId = -1;
  bool NoTracing = false, RotationOnly = false, IgnoreTracingError = false;

  // "wait(2);attack(Attack1)": see AICommand.h.
  std::string OnStartPattern, OnEndPattern, OnStartUpdate, OnTracingError, OnBeforeSkill, OnAfterSkill;

  std::vector<AIPatternCondition> StartConditions;
  AIBattlePhasePatternTransition aiBattlePhasePatternTransition;

  // To be called once all of this is set.
  void BuildSeconaryInfo();
  AISkillTypeBitFlag SkillTypeBitFlags() const { return skillTypeBitFlags_; }
  // Never true without a start condition: such a pattern only comes first, or when it is named.
  bool EvaluateStartConditions(const AIController* controller) const;

 private:
  AISkillTypeBitFlag skillTypeBitFlags_ = 0;
};

}  // namespace AI
