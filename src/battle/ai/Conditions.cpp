/*
 * Decides whether the conditions read from the tables hold at this moment. A checker asks its
 * owner's AIController about its conditions and joins the answers; the controller picks the value
 * that the condition's type names and compares it with the written one. Where the owner, target,
 * phase or battle needed for a measure is missing, the condition is false, whatever its
 * comparison.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"

// What the conditions of phases and patterns measure.

namespace AI {

bool AIConditionChecker::Check() const {
  // Comes before the owner is looked at, so such a checker holds even without one.
  if (isAlwaysOk) return true;
  const Ref<AIController> controller = Owner ? Owner->AiController : nullptr;
  // all_of is true for an empty list, so without this test an AND checker with no conditions would
  // hold.
  if (aiConditions.empty() || !controller) return false;
  const auto holds = [&controller](const AICondition& condition) { return controller->CheckCondition(condition); };
  // NONE goes the way of OR, which makes no difference for a single condition.
  return checkConditionType == CheckConditionType::AND ? std::ranges::all_of(aiConditions, holds)
                                                       : std::ranges::any_of(aiConditions, holds);
}

static float RatioOf(int part, int whole) {
  // 75 of 300 gives 0.25. A maximum of 0 gives 0 instead of a division by zero.
  return whole > 0 ? static_cast<float>(part) / static_cast<float>(whole) : 0;
}

// The four measures of a character, in the order of the types.
static float MeasureHealth(const Character& character, int kind) {
  const CharacterBattle& battle = *character.Battle;
  switch (kind) {
    case 0:
      return static_cast<float>(battle.HealthPoint());
    case 1:
      return RatioOf(battle.HealthPoint(), battle.MaxHealthPoint());
    case 2:
      return static_cast<float>(battle.Mana());
    default:
      return RatioOf(battle.Mana(), battle.MaxMana());
  }
}

bool AIController::CheckCondition(const AICondition& condition) const {
  const auto holds = [&condition](float measured) {
    return CheckConditionType(measured, condition.value, condition.compareType);
  };
  const Ref<Character> target = TargetCharacter();
  const IngameManager* battle = Level::IngameManager();
  // Tested before the type, so even ALWAYS fails without a fighter, and the cases below can use
  // Owner.
  if (!HasFighter()) return false;
  switch (const AIConditionType type = condition.conditionType) {
    case AIConditionType::ALWAYS:
      return true;
    case AIConditionType::HP:
    case AIConditionType::HP_RATIO:
    case AIConditionType::EP:
    case AIConditionType::EP_RATIO:
      // The difference picks the measure: EP_RATIO is 5 and HP is 2, so kind 3 gives the mana
      // ratio. The enumerators have to stay consecutive for this.
      return holds(MeasureHealth(*Owner, static_cast<int>(type) - static_cast<int>(AIConditionType::HP)));
    case AIConditionType::TARGET_HP:
    case AIConditionType::TARGET_HP_RATIO:
    case AIConditionType::TARGET_EP:
    case AIConditionType::TARGET_EP_RATIO:
      return target &&
             holds(MeasureHealth(*target, static_cast<int>(type) - static_cast<int>(AIConditionType::TARGET_HP)));
    case AIConditionType::TARGET_DISTANCE:
      return target && holds(Distance(Owner->Host()->Position(), target->Host()->Position()));
    case AIConditionType::TARGET_LOOK_AT_ME:  // whatever number is written
      // 0 is compared with 0 if the target has this character as its own target, else with 1.
      // EQUAL thus asks for being looked at, NOT_EQUAL for the opposite.
      return target && CheckConditionType(0, target->TargetCharacter() == Owner ? 0 : 1, condition.compareType);
    case AIConditionType::GAMETIME:
      return battle && holds(battle->BattleElapsedTime);
    case AIConditionType::PHASETIME:
      return CurrentBattlePhase && holds(CurrentBattlePhase->ElapsedTime);
    case AIConditionType::PATTERNTIME:
      return holds(currentPatternAge_);
    case AIConditionType::USESKILL:
      return holds(static_cast<float>(PatternSkillCount));
    case AIConditionType::WAIT_UNTIL_PHASE_FINISH:
      // AnalyzePattern raises this request when a pattern's result ends the phase, so EQUAL with 1
      // holds from then until UpdateBattlePhase clears it.
      return holds(requestCurrentBattlePhaseFinished ? 1 : 0);
    default:
      return false;
  }
}

bool AIController::CheckConditionType(float value1, float value2, AIConditionCompareType compareType) {
  switch (compareType) {
    case AIConditionCompareType::EQUAL:
      // Exact, which suits counts and whole points. A running time seldom meets the written
      // number, so GREATER_EQUAL fits it better.
      return value1 == value2;
    case AIConditionCompareType::LESS_EQUAL:
      return value1 <= value2;
    case AIConditionCompareType::NOT_EQUAL:
      return value1 != value2;
    case AIConditionCompareType::GREATER_EQUAL:
      return value1 >= value2;
    case AIConditionCompareType::LESS:
      return value1 < value2;
    case AIConditionCompareType::GREATER:
      return value1 > value2;
    default:
      // NEVER and unknown numbers give false.
      return compareType == AIConditionCompareType::ALWAYS;
  }
}

}  // namespace AI
