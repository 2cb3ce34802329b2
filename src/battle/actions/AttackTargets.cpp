#include "base/Random.h"
#include "battle/actions/Attack.h"
#include "battle/ai/AISkillDiceTable.h"
#include "battle/character/Character.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "core/Global.h"
#include "engine/physics/CharacterController.h"
#include "protocol/CharacterTypes.h"

#include <algorithm>

// Whom an attack aims at, and where: shots need both before they fly.

namespace {

bool IsLivingEnemy(const Character& owner, const Ref<Character>& other) {
  return other && !other->Battle->IsDeathState && other->characterTeam != owner.characterTeam;
}

// How far and at which angle to its owner's front somebody stands, the height aside.
struct Bearing {
  float distance, angle;

  Bearing(const Character& owner, const Character& other) {
    const Vector3 way = Flat(other.Host()->Position() - owner.Host()->Position());
    distance = Length(way);
    angle = distance > 0 ? Angle(Flat(owner.Host()->Forward()), way) : 0;
  }

  bool IsInRange(const Character& owner, const AttackInfo& info) const {
    const float scale = owner.ScaleFactor();
    if (distance <= scale * info.validMinDistance || distance >= scale * info.validMaxDistance()) return false;
    const bool isMonster = owner.characterClass == CharacterClass::Monster;
    const float halfWidth = isMonster ? owner.Movement->RotationThresholdAngle : 30;
    return !info.rangeAttackAngleCheck || std::abs(angle - info.attackDirAngle) <= halfWidth;
  }

  // He who is most nearly ahead comes first; of two at the same angle, the farther one.
  float Score() const { return (angle > 0 ? 1 / angle : 1) - 1 / distance; }
};

// The player of a ranged character shoots at whom the crosshair has caught, wherever that is.
Ref<Character> CaughtTarget(const Ref<Character>& owner) {
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  const bool isRanged =
      owner->characterClass == CharacterClass::Range || owner->characterClass == CharacterClass::Supporter;
  if (!battle || battle->PlayerCharacter != owner || !isRanged) return nullptr;
  const Ref<Character> caught = AI::AISkillDiceTable::GetTargetByCrossHair();
  return caught && caught != owner->TargetCharacter() && !caught->Battle->IsDeathState ? caught : nullptr;
}

}  // namespace

void Attack::FindAttackTargets() {
  if (!Owner) return;
  HasFindAttackTargets = true;
  AttackTarget.target = nullptr;
  const Ref<Character> target = Owner->TargetCharacter();
  if (!Info->isRangeAttack) {
    AttackTarget.target = target;
  } else if (Info->rangeAttackMultiTargetCount >= 1) {
    return FindVolleyTargets();
  } else if (const Ref<Character> caught = CaughtTarget(Owner)) {
    Owner->SetCameraTargetCharacter(caught);
    Owner->SetTargetCharacter(caught);
    AttackTarget.target = caught;
  } else if (target && !target->Battle->IsDeathState && Bearing(*Owner, *target).IsInRange(*Owner, *Info)) {
    AttackTarget.target = target;
  }
  SetAttackTargetPosition(AttackTarget);
}

// Without anybody in range it still fires once, ahead.
void Attack::FindVolleyTargets() {
  AttackTargets.clear();
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  for (const Ref<Character>& other : battle ? battle->AllCharacters() : IngameManager::Characters()) {
    if (!IsLivingEnemy(*Owner, other)) continue;
    const Bearing bearing(*Owner, *other);
    if (!bearing.IsInRange(*Owner, *Info)) continue;
    ActionTarget& aim = AttackTargets.emplace_back();
    aim.target = other;
    aim.targetScore = bearing.Score();
    SetAttackTargetPosition(aim);
  }
  std::ranges::stable_sort(AttackTargets, std::greater(), &ActionTarget::targetScore);
  const auto most = static_cast<std::size_t>(Info->rangeAttackMultiTargetCount);
  if (AttackTargets.size() > most) AttackTargets.resize(most);
  if (AttackTargets.empty()) AttackTargets.emplace_back();
}

// The middle of its body, or the part that is aimed at; where it will be by then, and not too exactly.
void Attack::SetAttackTargetPosition(ActionTarget& aim) const {
  if (!aim.target) return;
  const Character& target = *aim.target;
  const Ref<BodyCollider>& body = Owner->Battle->TargetBodyCollider;
  const Ref<CharacterController> controller = target.Movement->CharacterController();
  if (!Owner->Is(MotionCount::Skill) && body && body->Collider() && body->OwnerCharacter == aim.target) {
    aim.targetPosition = body->Collider()->WorldBounds().Center();
  } else if (target.Battle->transformForAim) {
    aim.targetPosition = target.Battle->transformForAim->Position();
  } else {
    aim.targetPosition = controller ? controller->WorldBounds().Center() : target.Host()->Position();
  }
  if (target.Movement->IsMoving)
    aim.targetPosition += Normalize(target.Movement->MovingDirection()) * Info->rangeAttackAutoAimGuessDistance;
  aim.targetPosition += PointInSphere(SharedRandom(), 1) * std::max(0.f, Info->rangeAttackAutoAimGuessRandomRadius);
}
