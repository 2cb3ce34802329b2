/*
 * Walks a character around a round body over a ring of way points. SetTarget lays the ring in the
 * target's own space, StartNavigation picks the goal on it and plans a stack of points, and Update
 * drops points as they are reached and plans again at intervals. SetTarget has to come first,
 * since planning reads the ring. The controller's half chooses whose agent to circle and at what
 * distance, and learns through the agent's events when a walk starts, is planned anew or ends.
 */
#include "battle/ai/AINavigation.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "battle/character/StateManager.h"
#include "battle/hits/BodyCollider.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "battle/movement/RepulsiveBodyCollider.h"
#include "engine/Time.h"

namespace AI {

// Without an owner, Center is already a place in the world.
Vector3 AIWayPoint::WorldCenter() const { return OwnerTM ? OwnerTM->ToWorld(Center) : Center; }
// The walker's own radius widens the circle: a CheckingRadius of 1 and a radius of 0.5 count as
// reached below a distance of 1.5.
bool AIWayPoint::CheckInside(const Vector3& pos, float radius) const {
  return Distance(WorldCenter(), pos) < CheckingRadius + radius;
}

bool AIWayPointStack::Update(const Vector3& pos, float radius) {
  // Just the next point is tested, so one call drops one point at most, even where circles
  // overlap. An empty stack reports true as well.
  if (!empty() && back().CheckInside(pos, radius)) pop_back();
  return empty();
}

// The ring keeps the size that its first target asked for.
void AINavigationAgent::SetTarget(const std::shared_ptr<AINavigationAgent>& targetAgent,
                                  const Ref<SceneObject>& targetTM, float wayPointDist, float checkingRadius) {
  // Both are stored before the null check, so a null agent clears the target and HasTarget turns
  // false, while the old ring stays.
  TargetAgent = targetAgent;
  TargetTM = targetTM;
  if (!targetAgent) return;
  if (wayPoints_.empty()) {
    // At least four points, whatever the target asks for. Eight of them make slices of 45 degrees.
    wayPoints_.resize(static_cast<std::size_t>(std::max(4, targetAgent->NumberOfWayPoints)));
    pieAngle_ = 360 / static_cast<float>(wayPoints_.size());
  }
  // ToWorld brings the scale back in, so it is divided out here: 6 units around a body of scale 2
  // are 3 in its own space. The lower bound keeps a scale of zero from dividing.
  const float seenFromThere = wayPointDist / std::max(0.01f, targetAgent->OwnerTM->Scale().x);  // it may be a giant
  for (std::size_t i = 0; i < wayPoints_.size(); ++i) {
    // Point 0 lies straight ahead of the target and the others follow at multiples of pieAngle_.
    // FindWayPoint turns an angle back into an index on that assumption.
    const Vector3 direction = FromAngleAxis(static_cast<float>(i) * pieAngle_, {0, 1, 0}) * Vector3{0, 0, 1};
    wayPoints_[i] = {targetAgent->OwnerTM, direction * seenFromThere, checkingRadius, static_cast<int>(i)};
  }
}

void AINavigationAgent::StartNavigation(bool raiseEvent) {
  // FindWayPoint and ShadowFrom lock the target without checking it, so a lost one has to be
  // caught here. A throw leaves the earlier plan as it was.
  if (TargetAgent.expired()) throw std::logic_error("TargetAgent is null.");
  if (!TargetTM) throw std::logic_error("TargetTM is null.");
  // The goal is the ring point on the side of TargetTM, which may be another object than the one
  // that the ring surrounds.
  NavigationStack = BuildWayPointStack(OwnerTM->Position(), FindWayPoint(TargetTM->Position()));
  accumulatedTime_ = 0;
  if (raiseEvent) OnStartNavigation();
}

void AINavigationAgent::StopNavigation(bool raiseEvent) {
  // The plan goes first, so that listeners of the event already find the walk over.
  NavigationStack.reset();
  if (raiseEvent) OnEndNavigation();
}

void AINavigationAgent::Update() {
  if (!HasTarget() || !NavigationStack) return;
  accumulatedTime_ += Time().delta;
  if (accumulatedTime_ > WayPointValidationInterval) {
    // No start event here: its listener would move prevNavigationPosition_ to the present place,
    // and the check for being stuck that follows would then measure no progress at all.
    StartNavigation(false);
    OnWayPointStackUpdated();
  }
  // A listener of OnWayPointStackUpdated may have stopped the walk, hence the second look at the
  // stack.
  if (NavigationStack && NavigationStack->Update(OwnerTM->Position(), BlockedRadius)) StopNavigation(true);
}

float AINavigationAgent::GetAngleFromForward(const Vector3& referencePos) const {
  const SceneObject& target = *TargetAgent.lock()->OwnerTM;
  const Vector3 way = FlatDirection(referencePos - target.Position());
  const float angle = Angle(target.Forward(), way);
  // The angle alone doesn't tell the sides apart; the target's right does. A place 90 degrees to
  // the left becomes 270, and an angle of 0 stays 0 instead of turning into 360.
  return Dot(target.Right(), way) < 0 && angle > 0 ? 360 - angle : angle;
}

const AIWayPoint& AINavigationAgent::FindWayPoint(const Vector3& referencePos) const {
  // For a goal in the middle of the target, the way point nearest to whoever walks.
  if (referencePos == TargetAgent.lock()->OwnerTM->Position()) {
    // From the target's middle to itself there is no direction, so an angle would choose nothing
    // meaningful.
    return *std::ranges::min_element(wayPoints_, {}, [this](const AIWayPoint& point) {
      return SquaredLength(point.WorldCenter() - OwnerTM->Position());
    });
  }
  // Half a slice is added so that each point stands in the middle of its slice. With four points,
  // 50 degrees give 95 / 90, point 1; 330 degrees give 375 / 90, which is 4 and wraps round to
  // point 0.
  const auto slice = static_cast<std::size_t>((GetAngleFromForward(referencePos) + pieAngle_ / 2) / pieAngle_);
  return wayPoints_[slice % wayPoints_.size()];
}

std::optional<std::pair<Vector3, Vector3>> AINavigationAgent::CalculateControllerTangentPositions(
    const Vector3& startPos, const Vector3& targetPos, float targetRadius) {
  const Vector3 way = Flat(targetPos - startPos);
  const float distance = Length(way);
  // This also keeps the quotient below within what asin accepts.
  if (distance <= targetRadius) return std::nullopt;
  // Half the angle that the circle fills, and the bearing of its center. From the origin, a circle
  // of radius 3 at x = 5 is touched at (3.2, -2.4) and (3.2, 2.4) in x and z, both 4 away.
  const float a = std::asin(targetRadius / distance), b = std::atan2(way.z, way.x);
  const auto touch = [&](float angle, float side) {
    return Vector3{targetPos.x + side * std::sin(angle) * targetRadius, 0,
                   targetPos.z - side * std::cos(angle) * targetRadius};
  };
  return std::pair(touch(b - a, 1), touch(a + b, -1));
}

AINavigationAgent::Shadow AINavigationAgent::ShadowFrom(const Vector3& startPos) const {
  const auto target = TargetAgent.lock();
  const Vector3 center = target->OwnerTM->Position();
  const auto tangents = CalculateControllerTangentPositions(startPos, center, target->BlockedRadius);
  const Vector3 toCenter = FlatDirection(center - startPos);
  // Angle and distance stay 0, and no angle is below 0, so IsWayPointBlocked lets each point pass.
  if (!tangents) return {toCenter};  // nothing hides behind a body from inside
  // One tangent is enough, as the other mirrors it. The start is flattened because the touching
  // points have no height.
  const Vector3 toTangent = tangents->first - Flat(startPos);
  return {toCenter, Angle(toCenter, toTangent), Length(toTangent)};
}

bool AINavigationAgent::IsWayPointBlocked(const Vector3& startPos, const AIWayPoint& wayPoint, const Shadow& shadow) {
  const Vector3 way = Flat(wayPoint.WorldCenter() - startPos);
  // Both must hold: farther than the touching point and within the cone. For radius 3 at distance
  // 5 that means beyond 4 and less than about 37 degrees off the center, so points on the near
  // side stay free.
  return Length(way) > shadow.distance && Angle(shadow.toCenter, way) < shadow.angle;
}

AIWayPointStack AINavigationAgent::BuildWayPointStack(const Vector3& startPos, const AIWayPoint& targetWayPoint) const {
  // The goal lies at the bottom and is reached last; what is pushed later is walked earlier.
  AIWayPointStack stack{targetWayPoint};
  const Shadow shadow = ShadowFrom(startPos);
  if (!IsWayPointBlocked(startPos, targetWayPoint, shadow)) return stack;
  const AIWayPoint* entry = nullptr;  // the free one nearest to the goal
  float nearest = 0;
  for (const AIWayPoint& wayPoint : wayPoints_) {
    if (wayPoint.Offset == targetWayPoint.Offset || IsWayPointBlocked(startPos, wayPoint, shadow)) continue;
    const float distance = SquaredLength(wayPoint.WorldCenter() - targetWayPoint.WorldCenter());
    if (entry && distance >= nearest) continue;
    entry = &wayPoint;
    nearest = distance;
  }
  // With no free point to enter the ring, the walker heads straight for its goal.
  if (!entry) return stack;
  const int size = static_cast<int>(wayPoints_.size());
  // Steps from the goal to the entry in rising order; the shorter way round wins. With 8 points,
  // goal 1 and entry 7, up is 6 and step becomes 7, which is one back modulo 8. The stack is then
  // 1, 0, 7, and the walker passes 7, 0 and 1.
  const int up = (entry->Offset - targetWayPoint.Offset + size) % size;
  const int step = size - up < up ? size - 1 : 1;
  for (int at = targetWayPoint.Offset; at != entry->Offset;) {
    at = (at + step) % size;
    stack.push_back(wayPoints_[static_cast<std::size_t>(at)]);
  }
  return stack;
}

bool AINavigationAgent::IsWayPointStackValid(const Vector3& startPos, const AIWayPoint& targetWayPoint) const {
  return !IsWayPointBlocked(startPos, targetWayPoint, ShadowFrom(startPos));
}

float AINavigationAgent::GetNavigationDistance() const {
  float distance = 0;
  if (!NavigationStack) return distance;
  Vector3 place = OwnerTM->Position();
  // Backwards, because the next point is the last element.
  for (auto wayPoint = NavigationStack->rbegin(); wayPoint != NavigationStack->rend(); ++wayPoint) {
    distance += Distance(place, wayPoint->WorldCenter());
    place = wayPoint->WorldCenter();
  }
  return distance;
}

ComponentParts AINavigationTarget::Parts() {
  static constexpr Member fields[] = MEMBERS(AINavigationTarget, BlockedRadius, CheckingRadius);
  return {fields};
}

void AINavigationTarget::OnEnabled() {
  // The radius is taken over at this moment, so changing BlockedRadius later doesn't reach the
  // agent.
  if (!Agent) Agent = std::make_shared<AINavigationAgent>(Host(), BlockedRadius);
}

// The controller's side.

void AIController::MakeNavigationAgent() {
  // Returning once there is an agent also keeps the handlers below from being added twice.
  if (navigationAgent_ || !HasFighter()) return;
  navigationAgent_ = std::make_shared<AINavigationAgent>(Host(), Owner->Boundary());
  // It is the others who use this number, when they lay their ring around the monster.
  if (Owner->IsMonster()) navigationAgent_->NumberOfWayPoints = 8;
  navigationAgent_->OnStartNavigation.Add({this, &AIController::OnStartNavigation});
  navigationAgent_->OnEndNavigation.Add({this, &AIController::OnEndNavigation});
  navigationAgent_->OnWayPointStackUpdated.Add({this, &AIController::OnWayPointStackUpdated});
}

void AIController::SetNavigationTarget() {
  // Only renews a target that is already there, and doesn't begin with a new one.
  if (navigationAgent_ && !navigationAgent_->TargetAgent.expired()) ForceSetNavigationTarget();
}

void AIController::ForceSetNavigationTarget() {
  const Ref<Character> target = TargetCharacter();
  const Ref<AIController> other = target ? target->AiController : nullptr;
  if (!navigationAgent_ || !other || !other->navigationAgent_) return;
  const Ref<BodyCollider> body = TargetBodyCollider();
  // Stays inside the tracing range: with 1 and 5 as its limits, reach is 2.8 beyond the target's
  // blocked radius.
  const float reach = (tracingValidMaxDistance_ - tracingValidMinDistance_) * 0.7f;
  navigationAgent_->SetTarget(other->navigationAgent_, body ? body->Host() : target->Host(),
                              other->navigationAgent_->BlockedRadius + reach, 1);
}

void AIController::SetNavigationTargetToLeader() {
  const Ref<Character> leader = LeaderCharacter();
  const Ref<AIController> other = leader ? leader->AiController : nullptr;
  if (!navigationAgent_ || !other || !other->navigationAgent_) return;
  const float distance = Distance(Owner->Host()->Position(), leader->Host()->Position());
  // Distance 10 and a leader's radius of 1 put the ring at 8. This sets the target only; it starts
  // no walk.
  navigationAgent_->SetTarget(other->navigationAgent_, leader->Host(),
                              distance * 0.7f + other->navigationAgent_->BlockedRadius, 1);
}

void AIController::OnStartNavigation() {
  isNavigationMode_ = true;
  if (isNavigationForAttack_) prevNavigationPosition_ = Host()->Position();
}

// Whoever hasn't got on since the last plan is stuck, and thinks again.
void AIController::OnWayPointStackUpdated() {
  if (!isNavigationMode_ || !isNavigationForAttack_ || !HasFighter()) return;
  // At an average speed of 4 and an interval of 1, less than 1.2 units of progress count as stuck.
  const float expected = 0.3f * Owner->Movement->AverageMovingSpeed * navigationAgent_->WayPointValidationInterval;
  if (Distance(Host()->Position(), prevNavigationPosition_) < expected) {
    navigationAgent_->StopNavigation(true);
    if (IsPatternEventCommandsFinished()) ReevaluateUpdate();
  }
  prevNavigationPosition_ = Host()->Position();
}

void AIController::BTStartNavigation(const std::shared_ptr<AINavigationAgent>& targetAgent,
                                     const Ref<SceneObject>& targetTM, float wayPointDist, float checkingRadius) {
  if (!navigationAgent_ || !targetAgent || !HasFighter()) return;
  NavigationTargetId = -1;
  // Set before StartNavigation, whose event handler reads it. It also keeps walks ordered by a
  // behaviour tree out of the check for being stuck.
  isNavigationForAttack_ = false;
  tracingError_ = AI::TracingError::None;
  tracingTimeLimit_ = 100000;
  tracingTime_ = 0;
  SetTracingLayer("RepulsiveBody");
  if (RepulsiveBodyColliderForTracing) RepulsiveBodyColliderForTracing->repulsePower = repulsePower_;
  navigationAgent_->SetTarget(targetAgent, targetTM, wayPointDist, checkingRadius);
  navigationAgent_->StartNavigation(true);
  Owner->StateManager->Transition(Tolvane::FSM::StateType::Trace);
}

void AIController::BTStopNavigation() {
  // A power of zero means that it has been put away already; going on would overwrite the saved
  // value with zero, and BTStartNavigation could not restore it.
  if (!RepulsiveBodyColliderForTracing || RepulsiveBodyColliderForTracing->repulsePower == 0) return;
  repulsePower_ = std::exchange(RepulsiveBodyColliderForTracing->repulsePower, 0.0f);
}

}  // namespace AI
