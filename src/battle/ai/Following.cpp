/*
 * Moves a companion towards its leader or away from it, one step per call. MoveToLeader serves the
 * forced return that SetMoveToLeader begins, UpdateFollowState the ordinary following and
 * UpdateDodgeBoss the stepping aside. Each returns true when there is nothing left to do and false
 * while it is still moving, so the caller has to keep calling. Following and dodging read their
 * distances from the leader's controller, whereas the forced return takes its own from the global
 * weights.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "tables/Lookups.h"

// Companions keep near their leader, out of its way and in the player's view. The leader's own AI says how near.

namespace AI {

using UIExtension::Table::GlobalWeight::Function;

float AIController::CompanionCombat_Distance() const { return Function::GetValue("CompanionCombat_Distance", 30); }
// The spelling of the key is part of the lookup, so it can't be tidied here alone.
float AIController::Compainon_Recall_Distance() const { return Function::GetValue("Compainon_Recall_Distance", 10); }

// Gives up the present target, so that the way back isn't mixed with a fight. The flag stays set
// until MoveToLeader arrives or finds no leader.
void AIController::SetMoveToLeader() {
  IsForceMoveToLeader = true;
  SetTargetCharacter(nullptr);
  SetCameraTargetCharacter(LeaderCharacter());
}

// A leader is excluded, since it may be its own LeaderCharacter and would have nobody to return
// to.
bool AIController::CheckNeedRecallFromTeamLeader() const {
  const Ref<Character> leader = LeaderCharacter();
  return leader && leader != Owner &&
         Distance(leader->Host()->Position(), Host()->Position()) >= Function::GetValue("CompainonCombat_Distance", 30);
}

// A step of the way back, around the leader where something stands between them.
bool AIController::MoveToLeader() {
  const Ref<Character> leader = LeaderCharacter();
  // A missing leader counts as arrival; otherwise the forced return would go on with nowhere to
  // go.
  if (!leader || Distance(Owner->Host()->Position(), leader->Host()->Position()) < Compainon_Recall_Distance()) {
    StopMoving();
    IsForceMoveToLeader = false;
    return true;
  }
  Vector3 way =
      FlatDirection(leader->Battle->CenterTransform()->Position() - Owner->Battle->CenterTransform()->Position());
  // Touching an enemy's body isn't taken for an obstacle, so the way stays straight then.
  const bool isBlocked = Owner->Movement->IsCollidingOnSide() && !Owner->Movement->IsCollidingEnemyBody;
  // `way` points to the leader, so a negative product means that the leader faces this character,
  // which has to pass it. The way is then turned by 45 degrees, and its sign depends on which side
  // of the leader this character stands.
  if (isBlocked && Dot(leader->Host()->Forward(), way) < 0) {
    way = FromAngleAxis(Dot(leader->Host()->Right(), way) > 0 ? 45 : -45, {0, 1, 0}) * way;
  }
  Move(way, 5);
  return false;
}

// Points from this character to the leader without the height, so its negative leads away.
Vector3 AIController::ToLeader() const { return Flat(LeaderCharacter()->Host()->Position() - Host()->Position()); }

// Guards following as well as dodging. A parent without a controller is ruled out because the
// distances are read from that controller.
bool AIController::CheckInValidDodge() const {
  return !HasFighter() || IsBoss() || !ParentCharacter() || !ParentCharacter()->AiController;
}

static bool IsCloseFighter(CharacterClass characterClass) {
  return characterClass == CharacterClass::Tanker || characterClass == CharacterClass::Melee;
}

// Asked of the leader's controller, so Owner is the leader here. Two close fighters, or two of
// other classes, give the near distance and a mixed pair the far one: a Tanker leading a Melee
// gives near. Outside Attack mode the classes don't matter.
float AIController::GetCompanionFollowDistance(CharacterClass companionCharacterClass) const {
  if (CompanionMode != AI::CompanionMode::Attack) return CompanionRecallDistance;
  const bool isLeaderClose = Owner && IsCloseFighter(Owner->characterClass);
  return isLeaderClose == IsCloseFighter(companionCharacterClass) ? CompanionNearAttackDistance
                                                                  : CompanionFarAttackDistance;
}

float AIController::CompanionDirectionAngleLimit() const {
  // Half of 360 is 180 degrees, whose cosine is -1, so IsOutOfView then finds nobody out of view.
  if (!Owner) return 360;
  return IsCloseFighter(Owner->characterClass) ? CompanionDirectionAngleLimitForMelee
                                               : CompanionDirectionAngleLimitForRange;
}

// While the camera follows the player: whether it sees who stands there, seen from the player.
static bool IsOutOfView(const Vector3& fromLeader, float angleLimit) {
  const IngameManager* battle = Level::IngameManager();
  if (!battle || !battle->PlayerCamera || !battle->PlayerCharacter ||
      battle->PlayerCamera->anchorTransform != battle->PlayerCharacter->Host()) {
    return false;
  }
  const Vector3 view = FlatDirection(battle->PlayerCamera->Host()->Forward());
  // The limit is the full width of the view: 90 allows 45 degrees to either side, so a product
  // below about 0.707 is outside. The factor turns degrees into radians.
  return Dot(view, Normalize(fromLeader)) < std::cos(angleLimit / 2 * 0.017453292f);
}

bool AIController::UpdateFollowState() {
  if (CheckInValidDodge()) return true;
  const Ref<Character> leader = ParentCharacter();
  const AIController& mind = *leader->AiController;
  const Vector3 way = ToLeader();
  const float distance = mind.GetCompanionFollowDistance(Owner->characterClass);
  // `way` is negated because the view is judged from the leader towards the companion.
  const bool isOutOfView = IsOutOfView(-way, mind.CompanionDirectionAngleLimit());
  if (!isOutOfView && Length(way) <= distance) return true;
  // Out of view, the goal is a point ahead of the leader: with a distance of 3 it lies 3 in front
  // of it, not at the leader itself. That holds even for a companion that is already near enough.
  Move(isOutOfView ? way + leader->Host()->Forward() * distance : way,
       CalculateAnimationRotaitonAngleThreshold(leader->TargetCharacter()));
  return false;
}

bool AIController::CheckDogeBoss() const {
  return !CheckInValidDodge() && Length(ToLeader()) < ParentCharacter()->AiController->CompanionDodgeDistance;
}

// Backs straight away from the leader until CompanionDodgeDistance lies between them.
bool AIController::UpdateDodgeBoss() {
  if (!CheckDogeBoss()) return true;
  Move(-ToLeader(), CalculateAnimationRotaitonAngleThreshold(ParentCharacter()->TargetCharacter()));
  return false;
}

}  // namespace AI
