/*
 * Sorts incoming damage by the side it came from, sums it over recent time, and answers the start
 * conditions of patterns with those sums. Look describes where another character stands, and both
 * NotifyTakenDamage and IsInArea turn that into an area. The interval buffers hold one value for
 * each fixed time step, so time ranges are counted in steps. FindStartCheck hands out the function
 * for a condition type, which then compares a sum, ratio, time or distance with what the condition
 * asks.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "engine/Time.h"
#include "engine/physics/CharacterController.h"

// Where the character is hit from, how much it has suffered of late, and what patterns ask of that before they begin.

namespace AI {

// One slot for each fixed step, rounded down but at least one: an interval of 1.1 seconds with
// steps of 0.25 gives 4 slots.
CircularBufferDuringInterval::CircularBufferDuringInterval(float interval)
    : CircularBuffer(std::max(1, static_cast<int>(interval / Time().fixedStep)), true, 0.0f) {}

float CircularBufferDuringInterval::GetTotalValue() const {
  // No elapsed time exceeds infinity, so the whole buffer is summed.
  return GetLastTotalValue(std::numeric_limits<float>::infinity());
}

float CircularBufferDuringInterval::GetLastTotalValue(float timeRange) const {
  float sum = 0, elapsed = 0;
  // Walks back from the last index and counts only steps that fit whole. With steps of 0.25 and a
  // range of 0.6, two values are summed and the third, at 0.75, stops the loop. A range shorter
  // than one step gives 0.
  for (int i = Count() - 1; i >= 0; --i) {
    elapsed += Time().fixedStep;
    if (elapsed > timeRange) break;
    sum += (*this)[i];
  }
  return sum;
}

void CircularBufferDuringInterval::Reset() {
  // Writes zeros over the values and leaves the count as it is.
  for (int i = Count() - 1; i >= 0; --i) (*this)[i] = 0;
}

float AIController::TakenDamage(AIDamageArea area, float seconds) const {
  // The area is used as an index without a check, so it must be below kDamageAreas.
  return takenDamageBuffers_[static_cast<std::size_t>(area)].GetLastTotalValue(seconds);
}

Vector3 MiddleOf(const Character& character) {
  const auto body = character.Movement->CharacterController();
  // The centre is local to the body and has to be brought into the world. Movement must exist,
  // which the callers of Look test first.
  return body ? body->Host()->ToWorld(body->center) : character.Host()->Position();
}

// The flags are found independently, so someone inside also has a side and a distance.
struct AIController::Seen {
  bool isInside, isLateral, isNear;
  bool isAhead, isRight;  // or behind, or to the left
};

// From here to the middle of the other body. One at the very same place counts as inside and ahead.
AIController::Seen AIController::Look(const Ref<Character>& other) const {
  const SceneObject& self = *Owner->Host();
  const Vector3 way = MiddleOf(*other) - self.Position();
  // Two bodies at one point have no direction between them, so the angle is set to 0 instead of
  // being computed.
  const float distance = Length(way), angle = distance > 0 ? Angle(self.Forward(), way) : 0;
  const float near =
      CurrentBattlePhase ? CurrentBattlePhase->nearAttackDistance : BattlePhase::DEFAULT_NEAR_ATTACK_DISTANCE;
  // With a boundary of 2, inside means closer than 1.4. An angle of 40 degrees is lateral, while
  // 20 and 150 are not, and isAhead then tells front from back.
  return {.isInside = distance < Owner->Boundary() * 0.7f,
          .isLateral = angle > 35 && angle < 145,
          .isNear = distance <= near,
          .isAhead = Dot(self.Forward(), way) >= 0,
          .isRight = Dot(self.Right(), way) >= 0};
}

void AIController::NotifyTakenDamage(const Ref<Character>& attacker, float damage) {
  if (!HasFighter() || !attacker || !attacker->Movement) return;
  const Seen seen = Look(attacker);
  const AIDamageArea nearArea = seen.isLateral ? (seen.isRight ? AIDamageArea::Right : AIDamageArea::Left)
                                               : (seen.isAhead ? AIDamageArea::Front : AIDamageArea::Back);
  const bool isFar = !seen.isNear || !CurrentBattlePhase;
  // Index 0 stands for inside, whatever the direction. For the rest, adding 1 turns a near area
  // into its far one, so AIDamageArea must keep each far area right behind its near one.
  const std::size_t area = seen.isInside ? 0 : static_cast<std::size_t>(nearArea) + (isFar ? 1 : 0);
  takenDamages_[area] = damage;
}

bool AIController::IsInArea(const Ref<Character>& target, AIEnemyTargetArea area) const {
  // Comes before the null test, so All accepts even a missing target.
  if (area == AIEnemyTargetArea::All) return true;
  if (!HasFighter() || !target || !target->Movement) return false;
  const Seen seen = Look(target);
  // Inside does not exclude the other areas here: a body that close may also match Front, whereas
  // NotifyTakenDamage books it under inside alone.
  switch (area) {
    case AIEnemyTargetArea::Inside:
      return seen.isInside;
    case AIEnemyTargetArea::Front:
    case AIEnemyTargetArea::FrontFar:
      // One comparison serves both cases: Front needs isNear to be true, FrontFar needs it to be
      // false. The sides and the back work the same way.
      return !seen.isLateral && seen.isAhead && seen.isNear == (area == AIEnemyTargetArea::Front);
    case AIEnemyTargetArea::Left:
    case AIEnemyTargetArea::LeftFar:
      return seen.isLateral && !seen.isRight && seen.isNear == (area == AIEnemyTargetArea::Left);
    case AIEnemyTargetArea::Right:
    case AIEnemyTargetArea::RightFar:
      return seen.isLateral && seen.isRight && seen.isNear == (area == AIEnemyTargetArea::Right);
    case AIEnemyTargetArea::Back:
    case AIEnemyTargetArea::BackFar:
      return !seen.isLateral && !seen.isAhead && seen.isNear == (area == AIEnemyTargetArea::Back);
    default:
      return false;
  }
}

void AIController::ResetBuffers(std::uint32_t clearFlags) {
  for (std::size_t area = 0; area < kDamageAreas; ++area) {
    if (clearFlags & ClearStatisticsFlag::TakenDamageOf(area)) takenDamageBuffers_[area].Reset();
  }
  if (clearFlags & ClearStatisticsFlag::TakenDamage) {
    takenDamageBuffer_->Reset();
    takenDamages_ = {};
  }
  if (clearFlags & ClearStatisticsFlag::TracingTime) tracingTimeBuffer_->Reset();
  // Everything above belongs to the controller itself and is cleared without a hate list; only
  // threat needs one.
  if (!hateList_) return;
  const std::uint32_t threat = clearFlags & ClearStatisticsFlag::Threat;
  // With all threat bits set, one call clears everything. A partial mask clears kind by kind
  // below.
  if (threat == ClearStatisticsFlag::Threat) return hateList_->ClearThreat(AIThreatType::All);
  if (threat & ClearStatisticsFlag::ThreatByDamage) hateList_->ClearThreat(AIThreatType::Damage);
  if (threat & ClearStatisticsFlag::ThreatByHeal) hateList_->ClearThreat(AIThreatType::Heal);
  if (threat & ClearStatisticsFlag::ThreatBySkill) hateList_->ClearThreat(AIThreatType::Skill);
}

// The damage that the condition asks for: in all, or from the area that its type names.
static float DamageFor(const AIController& ai, const AIPatternCondition& condition, AIPatternConditionType firstArea) {
  // The distance from the first area type serves as the area's index, so the condition types must
  // follow the order of AIDamageArea. A type outside that run, such as the plain total, gets the
  // damage from all sides.
  const int area = static_cast<int>(condition.conditionType) - static_cast<int>(firstArea);
  return area < 0 || area >= static_cast<int>(kDamageAreas)
             ? ai.TakenDamage(condition.collectionTime)
             : ai.TakenDamage(static_cast<AIDamageArea>(area), condition.collectionTime);
}

static bool CheckTakenDamage(const AIController& ai, const AIPatternCondition& condition) {
  return DamageFor(ai, condition, AIPatternConditionType::TakenDamageInside) > condition.referenceValue;
}
static bool CheckTakenDamageRatio(const AIController& ai, const AIPatternCondition& condition) {
  // At least 1, so that a missing owner or zero maximum health cannot divide by zero. With 300
  // damage on 1000 health the ratio is 0.3, which passes a reference of 0.25.
  const auto health = static_cast<float>(std::max(1, ai.Owner ? ai.Owner->Battle->MaxHealthPoint() : 1));
  return DamageFor(ai, condition, AIPatternConditionType::TakenDamageRatioInside) / health > condition.referenceValue;
}
static bool CheckTracingTime(const AIController& ai, const AIPatternCondition& condition) {
  return ai.TracingTime(condition.collectionTime) > condition.referenceValue;
}
static bool CheckAutoReviveTarget(const AIController& ai, const AIPatternCondition&) {
  const IngameManager* battle = Level::IngameManager();
  return battle && battle->FindNearMoribundCharacter(ai.Owner, 100, true);
}
static bool CheckPlayTime(const AIController&, const AIPatternCondition& condition) {
  const IngameManager* battle = Level::IngameManager();
  return battle && battle->BattleElapsedTime > condition.referenceValue;
}
static bool CheckNearTarget(const AIController& ai, const AIPatternCondition&) {
  // Without an aggro target the distance comes back as 0, which counts as near for any phase whose
  // near distance is not negative.
  return ai.CurrentBattlePhase &&
         AIController::GetDistanceFromAggroTarget(ai) <= ai.CurrentBattlePhase->nearAttackDistance;
}
static bool CheckFarTarget(const AIController& ai, const AIPatternCondition& condition) {
  // The opposite of near, except that without a phase both answers are false.
  return ai.CurrentBattlePhase && !CheckNearTarget(ai, condition);
}

// Types with a check of their own are settled first, the damage types by range afterwards. A null
// result means there is no function to call, so callers must test for it.
AIPatternCondition::CheckFuncDelegate FindStartCheck(AIPatternConditionType type) {
  switch (type) {
    case AIPatternConditionType::TakenDamageRatio:
      return CheckTakenDamageRatio;
    case AIPatternConditionType::TracingTime:
      return CheckTracingTime;
    case AIPatternConditionType::AutoRevive:
      return CheckAutoReviveTarget;
    case AIPatternConditionType::PlayTime:
      return CheckPlayTime;
    case AIPatternConditionType::NearTarget:
      return CheckNearTarget;
    case AIPatternConditionType::FarTarget:
      return CheckFarTarget;
    default:
      break;
  }
  // Relies on the enum keeping these types together and in order; a new type put between them
  // would be treated as damage.
  if (type >= AIPatternConditionType::TakenDamage && type <= AIPatternConditionType::TakenDamageBackFar) {
    return CheckTakenDamage;
  }
  if (type >= AIPatternConditionType::TakenDamageRatioInside &&
      type <= AIPatternConditionType::TakenDamageRatioBackFar) {
    return CheckTakenDamageRatio;
  }
  return nullptr;  // a reaction to being groggy is never checked
}

}  // namespace AI
