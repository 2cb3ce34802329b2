/*
 * Steers the owner, while its state machine is in Trace, to where its chosen attack or skill can
 * be used. OnTraceStart has CalculateTracingRangeInfo draw up a distance band and an attack angle,
 * then enters the state; UpdateTraceState moves or turns the owner step by step, along way points
 * or directly, and returns true once tracing is over. The steps share tracingError_: it says what
 * is still wrong, narrows the band in ValidBand, and afterwards picks the reaction in
 * OnStartDefaultTracingError. OnTraceEnd ends the navigation and sets the collider layer to Enemy.
 */
#include "base/Random.h"
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "battle/character/StateManager.h"
#include "battle/level/LevelSetting.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "battle/movement/RepulsiveBodyCollider.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "protocol/CharacterTypes.h"
#include "tables/Lookups.h"

// The way to where the chosen attack or skill works: into its band of distance, and turned as it wants it.

namespace AI {

using UIExtension::Table::GlobalWeight::Function;

static constexpr float kMinTracingLimitTime = 3, kMaxTracingLimitTime = 5;
static constexpr float kRetreatTermTime = 0.3f;  // so long a way back is kept

static Vector3 Turned(const Vector3& direction, float angle) { return FromAngleAxis(angle, {0, 1, 0}) * direction; }

bool AIController::IsTracing() const {
  return Owner && Owner->StateManager && Owner->StateManager->Current().Type == Tolvane::FSM::StateType::Trace;
}

void AIController::SetTracingLayer(std::string_view layer) {
  if (RepulsiveBodyColliderForTracing) RepulsiveBodyColliderForTracing->Host()->SetLayer(LayerNumber(layer));
}

// The three values are cleared first, so without a table, a target or a choice the band is 0 to 0.
// A choice that forbids tracing, or a blind owner, also gives false, but then the band is already
// filled in.
bool AIController::CalculateTracingRangeInfo() {
  tracingValidMinDistance_ = tracingValidMaxDistance_ = tracingAttackDirAngle_ = 0;
  if (!skillDiceTable_ || !TargetCharacter()) return false;
  // The angle is scattered around the wanted one by half of AttackDirAngleRange to each side: with
  // 90 and a range of 20 it falls between 80 and 100.
  const auto take = [this](const auto& info, float reach) {
    tracingAttackDirAngle_ =
        info.attackDirAngle + SharedRandom().Between(0.0f, AttackDirAngleRange) - AttackDirAngleRange / 2;
    tracingValidMinDistance_ = info.validMinDistance;
    tracingValidMaxDistance_ = reach;
    return !info.noTracing && !Owner->Battle->IsBlindState;
  };
  if (const auto attack = skillDiceTable_->ChosenAttack()) return take(*attack, attack->validMaxDistance());
  if (const auto skill = skillDiceTable_->ChosenSkill()) return take(*skill, skill->validMaxDistance);
  return false;
}

void AIController::OnTraceStart() {
  using Tolvane::FSM::StateType;
  // Cleared before the early returns, so that the error of an earlier trace can't outlive a start
  // that comes to nothing.
  tracingError_ = AI::TracingError::None;
  if (!HasFighter() || (currentPattern_ && currentPattern_->NoTracing) || Owner->Battle->IsBlindState) return;
  tracingTime_ = 0;
  if (IsForceMoveToLeader) {
    SetNavigationTargetToLeader();
    tracingTimeLimit_ = kNoLimit;
    Owner->StateManager->Transition(StateType::Trace);
    return;
  }
  isNavigationForAttack_ = true;
  if (!CalculateTracingRangeInfo()) return;
  const Ref<Character> target = TargetCharacter();
  if (target == Owner) return;  // what helps oneself is used in place
  if (!Owner->IsMonster()) {
    UpdateTargetInfo(nullptr, true);
    const float distance = Distance(Owner->Host()->Position(), target->Host()->Position());
    if (navigationAgent_ && navigationAgent_->HasTarget() && distance > target->Boundary()) {
      navigationAgent_->StartNavigation(true);
    }
  }
  const bool isPlayers = Owner->characterDivision == GameSlice::eCharacterDivisionType::CHARACTER;
  tracingTimeLimit_ =
      isPlayers ? kNoLimit
                : SharedRandom().Between(Function::GetValue("TracingError_Idle_MinTime", kMinTracingLimitTime),
                                         Function::GetValue("TracingError_Idle_MaxTime", kMaxTracingLimitTime));
  Owner->StateManager->Transition(StateType::Trace);
  // Trace has been entered by now, so this attack starts from within it. It needs a roll of 0 and
  // a target more than 145 degrees off the owner's forward, and it skips the change of layer.
  if (Owner->characterClass == CharacterClass::Monster && SharedRandom().Between(0, 3) == 0 &&
      Angle(TargetDirection(), Owner->Host()->Forward()) > 145) {
    Owner->Battle->RunAttack("TracingError_Back", true);
    return;
  }
  SetTracingLayer("RepulsiveBody");
}

void AIController::OnTraceEnd() {
  isNavigationForAttack_ = false;
  EndNavigation();
  SetTracingLayer("Enemy");
}

void AIController::EndNavigation() {
  if (isNavigationMode_ && navigationAgent_) navigationAgent_->StopNavigation(true);
  isNavigationMode_ = false;
}

AI::TracingError AIController::CheckTargetDistance() {
  if (!HasFighter() || !TargetCharacter()) return AI::TracingError::None;
  SetTargetDistance();
  const float scale = Owner->ScaleFactor();
  if (TargetDistance() > tracingValidMaxDistance_ * scale) return AI::TracingError::TooFar;
  if (TargetDistance() < tracingValidMinDistance_ * scale) return AI::TracingError::TooNear;
  return AI::TracingError::None;
}

// The bound that was last broken is drawn inwards by a tenth of the band's width, at most 3, so
// that the owner doesn't halt right on the edge and start again at the target's next small step.
// For 2 to 12 at scale 1 the margin is 1: after TooFar it walks on to 11, and once the error is
// something else, 12 counts again. The margin isn't scaled.
AIController::Band AIController::ValidBand() const {
  const float scale = Owner->ScaleFactor();
  const float margin = std::min(3.0f, (tracingValidMaxDistance_ - tracingValidMinDistance_) * 0.1f);
  return {tracingValidMinDistance_ * scale + (tracingError_ == AI::TracingError::TooNear ? margin : 0),
          tracingValidMaxDistance_ * scale - (tracingError_ == AI::TracingError::TooFar ? margin : 0)};
}

bool AIController::UpdateTraceState() {
  if (!HasFighter()) return true;
  if (Owner->Battle->IsBlindState) {
    StopMoving();
    tracingError_ = AI::TracingError::None;
    EndNavigation();
    return true;
  }
  tracingTime_ += Time().delta;
  // True here means that tracing is over, not that it succeeded. The last error stands, for the
  // reaction to choose by; if there was none, TooFar takes its place, so that a time-out isn't
  // taken for success, unless the pattern ignores such errors.
  if (tracingTime_ > tracingTimeLimit_) {
    if (currentPattern_ && currentPattern_->IgnoreTracingError) {
      tracingError_ = AI::TracingError::None;
    } else if (tracingError_ == AI::TracingError::None) {
      tracingError_ = AI::TracingError::TooFar;
    }
    EndNavigation();
    return true;
  }
  if (IsForceMoveToLeader) return MoveToLeader();

  const Band band = ValidBand();
  const float turn = Owner->Movement->RotationThresholdAngle;
  // TargetAngle must fall into this window: an attack angle of 30 with a threshold of 10 accepts
  // 20 to 40.
  const float minAngle = tracingAttackDirAngle_ - turn, maxAngle = tracingAttackDirAngle_ + turn;
  const bool rotationOnly = band.isEmpty() || (currentPattern_ && currentPattern_->RotationOnly);
  if (isNavigationMode_ && navigationAgent_) {
    navigationAgent_->Update();
    if (navigationAgent_->NavigationStack && !navigationAgent_->NavigationStack->empty()) {
      return FollowWayPoints(band, rotationOnly, minAngle, maxAngle);
    }
  }
  return NormalTrace(rotationOnly, band, minAngle, maxAngle);
}

bool AIController::FollowWayPoints(const Band& band, bool rotationOnly, float minAngle, float maxAngle) {
  const Vector3 way = navigationAgent_->NavigationStack->back().WorldCenter() - Host()->Position();
  if (!isNavigationForAttack_) {
    Move(way, 5);
    return false;
  }
  if (!rotationOnly && TargetDistance() > band.max) {
    Move(way, 5);
    tracingError_ = AI::TracingError::TooFar;
    return false;
  }
  // One that is too near gives up the path: it steps straight back once and leaves the rest to
  // NormalTrace, whose AwayFromTarget looks out for obstacles.
  if (!rotationOnly && TargetDistance() < band.min) {
    Move(-TargetDirection(), 5);
    tracingError_ = AI::TracingError::TooNear;
    EndNavigation();
    return false;
  }
  if (minAngle <= TargetAngle() && TargetAngle() <= maxAngle) {
    StopMoving();
    tracingError_ = AI::TracingError::None;
    EndNavigation();
    return true;
  }
  if (TargetDistance() < band.min) EndNavigation();
  // The goal is turned back by the attack angle, so that the target ends up at that angle off the
  // forward direction: with 30, the owner turns to the target's direction rotated by -30.
  Owner->Movement->Rotate(Turned(TargetDirection(), -tracingAttackDirAngle_), 5);
  tracingError_ = AI::TracingError::InvalidAngle;
  return false;
}

bool AIController::NormalTrace(bool skipDistanceCheck, const Band& band, float minAngle, float maxAngle) {
  const float threshold = CalculateAnimationRotaitonAngleThreshold(TargetCharacter());
  if (tracingValidMinDistance_ < tracingValidMaxDistance_ && !skipDistanceCheck) {
    if (TargetDistance() > band.max) {
      Move(AroundTarget(), threshold);
      tracingError_ = AI::TracingError::TooFar;
      return false;
    }
    if (TargetDistance() < band.min) {
      Move(AwayFromTarget(), threshold);
      tracingError_ = AI::TracingError::TooNear;
      return false;
    }
  }
  // An attack angle beyond 180 drops the lower bound: with 200 and a threshold of 10, only a
  // TargetAngle above 210 asks for a turn.
  if ((std::abs(tracingAttackDirAngle_) <= 180 && TargetAngle() < minAngle) || TargetAngle() > maxAngle) {
    Owner->Movement->Rotate(Turned(TargetDirection(), -tracingAttackDirAngle_), threshold);
    tracingError_ = AI::TracingError::InvalidAngle;
    return false;
  }
  StopMoving();
  tracingError_ = AI::TracingError::None;
  return true;
}

// Whether the target looks this way, and how to go past it on the nearer side.
static bool Faces(const Character& target, const Vector3& towards) {
  // The direction runs from the character to its target, so it opposes the forward of a target
  // that looks back; exactly sideways gives 0 and doesn't count.
  return Dot(target.Host()->Forward(), towards) < 0;
}
static float SideAngle(const Character& target, const Vector3& towards) {
  return Dot(target.Host()->Right(), towards) > 0 ? 45 : -45;
}

// Straight on; but a companion comes in from the side where its victim strikes, or something is in the way.
Vector3 AIController::AroundTarget() const {
  const Vector3 towards = TargetDirection();
  const Ref<Character> victim = TargetCharacter();
  if (Owner->IsMonster() || !victim) return towards;
  const bool strikes = victim->characterTeam != Owner->characterTeam &&
                       (victim->Is(MotionCount::Attack) || victim->Is(MotionCount::Skill));
  const bool isBlocked = Owner->Movement->IsCollidingOnSide() && !Owner->Movement->IsCollidingEnemyBody;
  if ((!strikes && !isBlocked) || !Faces(*victim, towards)) return towards;
  return Turned(towards, SideAngle(*victim, towards));
}

Vector3 AIController::AwayFromTarget() {
  const Vector3 retreat = getReteatMoveDirection(), towards = TargetDirection();
  const Ref<Character> victim = GetCurrentAttackTarget();
  if (!victim) return retreat;
  if (!Owner->Movement->IsDeadEndWayState()) {
    return Faces(*victim, towards) ? Turned(-towards, -SideAngle(*victim, towards)) : retreat;
  }
  // Along the wall, past the target's body.
  const Vector3 normal = Owner->Movement->DeadEndWayNormal;
  // Positive when the target lies on the open side of the wall, which leaves the owner between the
  // two; otherwise the plain retreat is used.
  const float facing = Dot(towards, normal);
  if (facing <= 0) return retreat;
  const Vector3 along = Normalize(normal - towards * facing);
  // Aims beside the target, ten of its radii to the side. With distance 5 and radius 0.5 that is
  // 45 degrees off, a dot product of 0.71. A normal 30 degrees off the target (0.87) would lead
  // too close to it, so the way past is taken; one at 60 degrees (0.5) leads wider and is used
  // itself.
  const Vector3 past = Normalize(towards * TargetDistance() + along * TargetCharacter()->Movement->Radius() * 10);
  return facing > Dot(towards, past) ? past : normal;
}

// Straight away from the target, or past what is in the way. It is thought over once in a while, from the last way on.
Vector3 AIController::getReteatMoveDirection() {
  const bool hasWay = SquaredLength(retreatDirection_) > 0;
  // The term counts down only on calls, and StopMoving ends it early by clearing both values.
  if (retreatElapsedTime_ > 0 && hasWay) {
    retreatElapsedTime_ -= Time().delta;
    return retreatDirection_;
  }
  retreatElapsedTime_ = kRetreatTermTime;
  // Turns add up from term to term: if a way already turned by -45 is blocked, -45 is tried from
  // there, which makes -90 from the first.
  const Vector3 base = hasWay ? retreatDirection_ : -TargetDirection();
  const float length = ValidBand().min * 1.2f;
  const Ref<LevelSetting> level = Global::GameManager()->GetData<LevelSetting>();
  const auto isFree = [&](float angle, std::uint32_t layers) {
    const Vector3 end = Host()->Position() + Turned(base, angle) * length;
    if (level && Length(Flat(end - level->Host()->Position())) > level->groundBoundRadius) return false;
    for (const CastHit& hit : RayCastAll(Host()->Position(), Turned(base, angle), length, layers)) {
      if (hit.collider && !hit.collider->isTrigger && !hit.collider->Host()->IsBelow(*Owner->Host())) return false;
    }
    return true;
  };
  // The first free way wins. Straight on is tested against two layers alone, while the turns must
  // be free on kAllLayers. If all five are blocked, it turns round by 180 without a test.
  const float angle = isFree(0, LayerMask({"Wall", "CharacterBound"})) ? 0
                      : isFree(-45, kAllLayers)                        ? -45
                      : isFree(45, kAllLayers)                         ? 45
                      : isFree(-90, kAllLayers)                        ? -90
                      : isFree(90, kAllLayers)                         ? 90
                                                                       : 180;
  return retreatDirection_ = Turned(base, angle);
}

// The farther away the target, the less a character may be turned away from it while it walks.
float AIController::CalculateAnimationRotaitonAngleThreshold(const Ref<Character>& target) const {
  if (!target || !Owner || isNavigationMode_) return 0.5f;
  const Vector3 from = Flat(Owner->Host()->Position()), to = Flat(target->Host()->Position());
  const auto tangents = AINavigationAgent::CalculateControllerTangentPositions(from, to, 2);
  if (Distance(from, to) <= 4 || !tangents) return 0.5f;
  return std::max(5.0f, 0.5f * Angle(to - from, tangents->first - from));
}

void AIController::JumpToTarget() {
  const Ref<Character> target = TargetCharacter();
  if (!target || !HasFighter()) return;
  UpdateTargetInfo(nullptr, false);
  const Ref<BodyCollider> body = TargetBodyCollider();
  const float gap = body ? Owner->Boundary() + TargetRadius() : 2;
  SceneObject& self = *Owner->Host();
  const Vector3 way = target->Host()->Position() - self.Position();
  // Leaves the gap and a tenth more than the minimum distance. At scale 1, from 20 away with a gap
  // of 2 and a minimum of 4, it moves 13.6 and stops 6.4 short; from 5 away the result is -1.4 and
  // it is set back.
  const float distance = Length(way) - gap - tracingValidMinDistance_ * Owner->ScaleFactor() * 1.1f;
  self.SetPosition(self.Position() + Normalize(way) * distance);
  self.SetRotation(LookRotation(target->Host()->Position() - self.Position(), self.Rotation()));
}

void AIController::Move(const Vector3& direction, float angleThreshold) {
  if (HasFighter()) Owner->Movement->Move(direction, angleThreshold, false);
}

void AIController::StopMoving() {
  if (!HasFighter()) return;
  // Forgets the retreat, so that the next one starts straight away from the target instead of from
  // an old direction.
  retreatDirection_ = {};
  retreatElapsedTime_ = -1;
  Owner->Movement->StopMoving();
}

// Whoever can't reach its target vents its anger in the way that its phase names.
void AIController::OnStartDefaultTracingError() {
  const Ref<Character> target = TargetCharacter();
  if (!CurrentBattlePhase || !currentPattern_ || currentPattern_->NoTracing || !HasFighter() ||
      Owner->Battle->IsBlindState || !target) {
    return;
  }
  UpdateTargetInfo(nullptr, false);
  const SceneObject& self = *Owner->Host();
  const Vector3 way = target->Host()->Position() - self.Position();
  const float angle = Angle(self.Forward(), way);
  std::size_t reaction = BattlePhase::Count;
  switch (tracingError_) {
    case AI::TracingError::None:
      return;
    case AI::TracingError::TooNear:
      reaction = BattlePhase::Near;
      break;
    case AI::TracingError::TooFar:
      reaction = BattlePhase::Far;
      break;
    case AI::TracingError::InvalidAngle:
      reaction = angle < 40                    ? BattlePhase::Front
                 : angle > 140                 ? BattlePhase::Back
                 : Dot(self.Right(), way) >= 0 ? BattlePhase::Right
                                               : BattlePhase::Left;
      break;
  }
  const std::string& text = CurrentBattlePhase->TracingErrorTriggers[reaction];
  // Lowered only for comparison; RunAttack gets the text as it was written, and an empty text
  // brings no reaction.
  const std::string name = ToLower(text);
  if (name == "idle" || name == "idle()") {
    StartIdle();
  } else if (name == "run" || name == "run()") {
    BeginRunLoop();
  } else if (!text.empty()) {
    Owner->Battle->RunAttack(text, true);
  }
}

}  // namespace AI
