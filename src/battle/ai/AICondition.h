#pragma once
#include "base/Members.h"
#include "battle/Forward.h"
#include "engine/Object.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

// When an AI leaves a phase or a pattern, and what follows: short texts of the AI's tables.
//
//   (HP <= 50%) and (PATTERNTIME >= 10)       comparisons; the first "and" or "or" holds for all of them
//   setphase(next);settrigger(Roar)           what follows a phase
//   setpattern(prev)    setphasefinished()    what follows a pattern
namespace AI {

enum class AIConditionType : std::int32_t {
  ALWAYS = 0,
  NEVER = 1,
  HP = 2,
  HP_RATIO = 3,
  EP = 4,
  EP_RATIO = 5,
  TARGET_HP = 6,
  TARGET_HP_RATIO = 7,
  TARGET_EP = 8,
  TARGET_EP_RATIO = 9,
  TARGET_DISTANCE = 10,
  TARGET_LOOK_AT_ME = 11,
  GAMETIME = 12,
  PHASETIME = 13,
  PATTERNTIME = 14,
  USESKILL = 15,
  WAIT_UNTIL_PHASE_FINISH = 16,
  WAIT_UNTIL_PATTERN_FINISH = 17
};

// The first six are written as AIController::ComparisonToken has them, in the same order.
enum class AIConditionCompareType : std::int32_t {
  EQUAL = 0,
  LESS_EQUAL = 1,
  NOT_EQUAL = 2,
  GREATER_EQUAL = 3,
  LESS = 4,
  GREATER = 5,
  NEVER = 6,
  ALWAYS = 7
};

struct AICondition {
  AIConditionType conditionType{};
  AIConditionCompareType compareType{};
  float value = 0;  // percentages as fractions
};

struct AIConditionChecker {
  enum class CheckConditionType : std::int32_t { NONE = 0, AND = 1, OR = 2 };

  Ref<Character> Owner;  // whose AI measures
  std::vector<AICondition> aiConditions;
  CheckConditionType checkConditionType = CheckConditionType::NONE;
  bool isAlwaysOk = false;

  bool Check() const;  // never true without a condition
};

struct AIConditionBattlePhaseResult {
  std::string nextPhaseName;  // a phase's name, or "next", "prev", "previous"
  std::string transitionTriggerName;
  std::int32_t transitionTriggerNameHash = 0;
  std::weak_ptr<BattlePhase> NextPhase;
};

struct AIConditionBattlePhasePatternResult {
  std::string nextPatternName;
  int nextPatternId = -1;
  bool phaseFinished = false;
};

struct AIBattlePhaseTransition {
  AIConditionChecker checker;
  AIConditionBattlePhaseResult result;
};

struct AIBattlePhasePatternTransition {
  AIConditionChecker checker;
  AIConditionBattlePhasePatternResult result;
};

// An older form of conditions, which measures from an anchor of the character where it names one.
#define AI_PART_BODIES(X) X(0) X(1) X(2) X(3) X(4) X(5) X(6) X(7) X(8) X(9)
enum class BattleConditionType : std::int32_t {
  None = 0,
  HealthPointRatio = 1,
  EnergyPointRatio = 2,
  TargetDistance = 3,
  TargetAngle = 4,
  IsTargetOfTarget = 5,
  CompanionMinHpRatio = 6,
  CompanionMinEpRatio = 7,
  BattleTime = 8,
  RightBasisTargetAngle = 9,
  EnemyMinDistance = 10,
  EnemyMaxDistance = 11,
  EnemyMinAngle = 12,
  EnemyMaxAngle = 13,
  BattlePhaseTime = 14,
  ForceMoveTargetDistance = 15,
  AliveCompanionCount = 16,
  IsDetectingFracture = 17,
  FractureAngle = 18,
  RightBasisFractureAngle = 19,
  ClearPointTimeOver0 = 40,
  ClearPointTimeOver1 = 41,
  ClearPointTimeOver2 = 42,
#define X(i) PartBody##i##_HpRatio = 50 + (i),
  AI_PART_BODIES(X)
#undef X
      PatternSkillCount = 60,
  PatternPlayTime = 61
};

enum class BattleConditionCompareType : std::int32_t {
  Equal = 0,
  LessEqual = 1,
  GreaterEqual = 2,
  NotEqual = 3,
  Less = 4,
  Greater = 5,
  IsTrue = 6,
  IsFalse = 7
};

struct BattleCondition {
  BattleConditionType conditionType = BattleConditionType::HealthPointRatio;
  BattleConditionCompareType compareType = BattleConditionCompareType::LessEqual;
  float compareValue = 0.5f;
  std::string basisAnchorName;
  Ref<SceneObject> basisAnchorTransform;  // none is the character itself
};

// A number as the AI's texts write it. What is none, or has no end, gives `otherwise`.
float ReadNumber(std::string_view text, float otherwise = 0);
std::string ToLower(std::string_view text);

}  // namespace AI

template <>
struct TypeFor<AI::AIConditionType> {
  static const Type type;
};
template <>
struct TypeFor<AI::AIConditionCompareType> {
  static const Type type;
};
