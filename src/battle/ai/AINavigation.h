#pragma once
#include "engine/Event.h"
#include "engine/SceneObject.h"

#include <memory>
#include <optional>
#include <vector>

// Ways around large bodies. Whoever walks lays a ring of way points around the body that it wants to reach; when the
// straight way to the one on its goal's side leads through the body, it follows the ring.
namespace AI {

// It moves and turns with the body that it surrounds.
struct AIWayPoint {
  Ref<SceneObject> OwnerTM;
  Vector3 Center;  // seen from there
  float CheckingRadius = 1;
  int Offset = -1;  // in the ring

  Vector3 WorldCenter() const;
  bool CheckInside(const Vector3& pos, float radius) const;
};

// The next one is the last.
class AIWayPointStack : public std::vector<AIWayPoint> {
 public:
  using std::vector<AIWayPoint>::vector;
  bool Update(const Vector3& pos, float radius);  // drops the next one once it is reached; true when none is left
};

class AINavigationAgent {
 public:
  int NumberOfWayPoints = 4;  // that others lay around its owner
  float WayPointValidationInterval = 1;
  float BlockedRadius;  // of its owner's body
  Ref<SceneObject> OwnerTM;
  Event<> OnStartNavigation, OnEndNavigation, OnWayPointStackUpdated;
  std::optional<AIWayPointStack> NavigationStack;  // there while it is on its way

  AINavigationAgent(Ref<SceneObject> ownerTM, float blockedRadius)
      : BlockedRadius(blockedRadius), OwnerTM(std::move(ownerTM)) {}

  // Whose body is in the way, and where to go. Both may end meanwhile.
  std::weak_ptr<AINavigationAgent> TargetAgent;
  Ref<SceneObject> TargetTM;
  bool HasTarget() const { return !TargetAgent.expired() && TargetTM; }
  void SetTarget(const std::shared_ptr<AINavigationAgent>& targetAgent, const Ref<SceneObject>& targetTM,
                 float wayPointDist, float checkingRadius);

  void StartNavigation(bool raiseEvent);  // throws without a target
  void StopNavigation(bool raiseEvent);
  void Update();  // each frame on the way; the way is planned anew once in a while

  const AIWayPoint& FindWayPoint(const Vector3& referencePos) const;
  float GetAngleFromForward(const Vector3& referencePos) const;  // around the target, 0 to below 360
  AIWayPointStack BuildWayPointStack(const Vector3& startPos, const AIWayPoint& targetWayPoint) const;
  bool IsWayPointStackValid(const Vector3& startPos, const AIWayPoint& targetWayPoint) const;
  float GetNavigationDistance() const;

  // Where lines from the start touch a circle on the ground. From inside there are none.
  static std::optional<std::pair<Vector3, Vector3>> CalculateControllerTangentPositions(const Vector3& startPos,
                                                                                        const Vector3& targetPos,
                                                                                        float targetRadius);

 private:
  // What the target's body hides.
  struct Shadow {
    Vector3 toCenter;
    float angle = 0, distance = 0;  // of the tangent, and to where it touches
  };
  Shadow ShadowFrom(const Vector3& startPos) const;
  static bool IsWayPointBlocked(const Vector3& startPos, const AIWayPoint& wayPoint, const Shadow& shadow);

  std::vector<AIWayPoint> wayPoints_;
  float pieAngle_ = 90;
  float accumulatedTime_ = 0;  // since the last plan
};

// Gives something in a level an agent, so that characters walk around it.
class AINavigationTarget : public Component {
 public:
  float BlockedRadius = 1, CheckingRadius = 1;
  std::shared_ptr<AINavigationAgent> Agent;

  static ComponentParts Parts();
  void OnEnabled() override;
  void OnDisabled() override { Agent = nullptr; }
};

}  // namespace AI
