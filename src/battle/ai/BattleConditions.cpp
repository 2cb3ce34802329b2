/*
 * Decides whether a list of conditions holds for a character at this moment.
 * IsTrueBattleConditions puts each one to IsTrueCondition, which settles the yes-or-no kinds
 * itself and sends the others through Measure, for a number, and Compare, for the verdict.
 * Distances and angles start from the condition's anchor, or from the character's host object when
 * it has none. Nothing is stored between calls: the answers come from the present state of the
 * owner, its target, its phase and pattern, and the level's battle.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "core/Global.h"
#include "tables/HuntTable.h"

// The older conditions, which measure the battle from an anchor of the character.

namespace AI {

// Stands for the distance or angle to nobody. No ordinary limit reaches it, so "nearer than 10"
// fails and "farther than 10" holds.
static constexpr float kNobody = std::numeric_limits<float>::max();

// An empty list holds, and the first false condition ends the check.
bool AIController::IsTrueBattleConditions(const std::vector<BattleCondition>& battleConditions) const {
  return std::ranges::all_of(battleConditions, [this](const auto& condition) { return IsTrueCondition(condition); });
}

// Twice the angle between the two: 0 ahead, 360 behind.
static float ConeAngle(const Vector3& direction, const Vector3& from, const Vector3& to) {
  // A target 45 degrees off the direction gives 90, so a condition's number is the full width of a
  // cone. Two objects at the same place have no direction between them and count as straight
  // ahead.
  const Vector3 way = Normalize(to - from);
  return SquaredLength(way) > 0 ? 2 * Angle(direction, way) : 0;
}

static bool IsLiving(const Ref<Character>& character) {
  return character && !character->IsReleasedCharacter && !character->Battle->IsDeathState &&
         !character->Battle->IsMoribundState;
}

// A maximum of 0 gives 0 instead of a division by zero; 30 of 120 gives 0.25.
static float RatioOf(float part, float whole) { return whole > 0 ? part / whole : 0; }
static float HealthOf(const Character& character) {
  return RatioOf(static_cast<float>(character.Battle->HealthPoint()),
                 static_cast<float>(character.Battle->MaxHealthPoint()));
}
static float ManaOf(const Character& character) {
  return RatioOf(static_cast<float>(character.Battle->Mana()), static_cast<float>(character.Battle->MaxMana()));
}

bool AIController::IsTrueCondition(const BattleCondition& condition) const {
  using Type = BattleConditionType;
  // Comes first because what follows, Measure included, reads Owner and its Battle without a check
  // of its own. Without a fighter even Type::None is false.
  if (!HasFighter()) return false;
  const auto isAsWritten = [&condition](bool is) {
    return (condition.compareType == BattleConditionCompareType::IsTrue && is) ||
           (condition.compareType == BattleConditionCompareType::IsFalse && !is) ||
           Compare(condition.compareType, 0, condition.compareValue);
  };
  const IngameManager* battle = Level::IngameManager();
  switch (const Type type = condition.conditionType) {
    case Type::None:
      return true;
    case Type::IsTargetOfTarget:
      return TargetCharacter() && isAsWritten(TargetCharacter()->TargetCharacter() == Owner);
    case Type::IsDetectingFracture:
      return isAsWritten(Owner->Battle->DetectedFractureObject != nullptr);
    case Type::ClearPointTimeOver0:
    case Type::ClearPointTimeOver1:
    case Type::ClearPointTimeOver2: {
      // Relies on the three types being consecutive: ClearPointTimeOver2 gives place 2, the third
      // entry of ClearPointTime. A setting with fewer entries makes the condition false. The
      // condition's own compareType and compareValue play no part here.
      const auto place = static_cast<std::size_t>(type) - static_cast<std::size_t>(Type::ClearPointTimeOver0);
      const auto& rules = CurrentIngameSetting().MonterHuntGameType;
      return battle && battle->IsInBattle() && rules && place < rules->ClearPointTime.size() &&
             battle->BattleElapsedTime > static_cast<float>(rules->ClearPointTime[place]);
    }
    default: {
      const std::optional<float> measured = Measure(condition);
      return measured && Compare(condition.compareType, *measured, condition.compareValue);
    }
  }
}

// None where there is nothing to measure, which counts as false.
std::optional<float> AIController::Measure(const BattleCondition& condition) const {
  using Type = BattleConditionType;
  const SceneObject& basis = condition.basisAnchorTransform ? *condition.basisAnchorTransform : *Host();
  const Ref<Character> target = TargetCharacter();
  const Ref<SceneObject>& fracture = Owner->Battle->DetectedFractureObject;
  // Outside a game there is no battle to ask, so the group measures return their start values and
  // BattleTime gives 0.
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  const auto angleTo = [&basis](const Vector3& direction, const Ref<SceneObject>& object) -> std::optional<float> {
    if (!object) return std::nullopt;
    return ConeAngle(direction, basis.Position(), object->Position());
  };
  const Ref<SceneObject> targetObject = target ? target->Host() : nullptr;
  // The least or the greatest of what `of` gives for living characters of one side.
  const auto among = [&](bool isAlly, float start, auto choose, auto of) {
    if (!battle) return start;
    for (const Ref<Character>& other : battle->AllCharacters()) {
      // `start` doubles as the running result. Comparing with isAlly picks the owner's team when
      // it is true and all others when it is false. The owner isn't singled out, so it counts
      // among its allies if the battle lists it.
      if (IsLiving(other) && (other->characterTeam == characterTeam()) == isAlly) start = choose(start, of(*other));
    }
    return start;
  };
  const auto least = [](float a, float b) { return std::min(a, b); };
  const auto greatest = [](float a, float b) { return std::max(a, b); };
  const auto distance = [&basis](const Character& other) {
    return Distance(basis.Position(), other.Host()->Position());
  };
  const auto angle = [&basis](const Character& other) {
    return ConeAngle(basis.Forward(), basis.Position(), other.Host()->Position());
  };

  switch (condition.conditionType) {
    case Type::HealthPointRatio:
      return HealthOf(*Owner);
    case Type::EnergyPointRatio:
      return ManaOf(*Owner);
    case Type::TargetDistance:
      // Without a target there is no number, so the condition is false under every comparison,
      // "not equal" included.
      return target ? std::optional(distance(*target)) : std::nullopt;
    case Type::TargetAngle:
      return angleTo(basis.Forward(), targetObject);
    case Type::RightBasisTargetAngle:
      return angleTo(basis.Right(), targetObject);
    case Type::FractureAngle:
      return angleTo(basis.Forward(), fracture);
    case Type::RightBasisFractureAngle:
      return angleTo(basis.Right(), fracture);
    case Type::CompanionMinHpRatio:
      // The owner's own ratio is the start, so it counts even without a battle: with the owner at
      // 0.4 and allies at 0.7 and 0.9 the result is 0.4.
      return among(true, IsLiving(Owner) ? std::min(1.0f, HealthOf(*Owner)) : 1, least, HealthOf);
    case Type::CompanionMinEpRatio:
      return among(true, 1, least, ManaOf);
    case Type::BattleTime:
      return battle && battle->IsInBattle() ? battle->BattleElapsedTime : 0;
    case Type::EnemyMinDistance:
      // With no living enemy the least stays at kNobody and the greatest at 0, so "farther than 5"
      // holds for EnemyMinDistance but fails for EnemyMaxDistance.
      return among(false, kNobody, least, distance);
    case Type::EnemyMaxDistance:
      return among(false, 0, greatest, distance);
    case Type::EnemyMinAngle:
      return among(false, kNobody, least, angle);
    case Type::EnemyMaxAngle:
      return among(false, 0, greatest, angle);
    case Type::BattlePhaseTime:
      return CurrentBattlePhase ? CurrentBattlePhase->ElapsedTime : 0;
    case Type::ForceMoveTargetDistance:
      return Owner->Is(MotionCount::ForceMove) ? Owner->Movement->ForceMoveTargetDistance : kNobody;
    case Type::AliveCompanionCount:
      // Adds 1 for each living ally instead of choosing between two values: three of them give 0 +
      // 1 + 1 + 1 = 3.
      return among(true, 0, [](float count, float one) { return count + one; }, [](const Character&) { return 1.0f; });
    case Type::PatternSkillCount:
      return static_cast<float>(PatternSkillCount);
    case Type::PatternPlayTime:
      return currentPattern_ ? currentPatternAge_ : 0;
    default: {
      // Relies on ten consecutive types: the one three places after PartBody0_HpRatio reads
      // partBodyColliders[3]. Other types that get here measure 0.
      const int part = static_cast<int>(condition.conditionType) - static_cast<int>(Type::PartBody0_HpRatio);
      if (part < 0 || part > 9) return 0;
      const auto& bodies = Owner->Battle->partBodyColliders;
      const auto place = static_cast<std::size_t>(part);
      // A part without a collider counts as unhurt.
      if (place >= bodies.size() || !bodies[place]) return 1;
      return RatioOf(bodies[place]->HealthPoint(), bodies[place]->MaxHealthPoint());
    }
  }
}

bool AIController::Compare(BattleConditionCompareType type, float value1, float value2) {
  // Both kinds of conditions compare alike; only their numbers differ.
  static constexpr AIConditionCompareType types[] = {
      AIConditionCompareType::EQUAL,     AIConditionCompareType::LESS_EQUAL, AIConditionCompareType::GREATER_EQUAL,
      AIConditionCompareType::NOT_EQUAL, AIConditionCompareType::LESS,       AIConditionCompareType::GREATER};
  // The value is a position in the table, so the table must keep the order of
  // BattleConditionCompareType. Values outside the six give false, negative ones too, since the
  // cast makes them huge.
  const auto place = static_cast<std::size_t>(type);
  return place < std::size(types) && CheckConditionType(value1, value2, types[place]);
}

}  // namespace AI
