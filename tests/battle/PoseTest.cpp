/*
 * Tests the components that turn heads and eyes, bend limbs, tie objects to others and lead them
 * along paths. Tiny skeletons of a few scene objects take the place of whole characters, so the
 * expected angles and places can be worked out by hand. A test builds the objects, connects a
 * component to them, runs frames of 20 ms and reads the resulting pose. The fixture registers the
 * types and the update order before a test adds its first component.
 */
#include "app/Managers.h"
#include "battle/animation/Constraints.h"
#include "battle/animation/HeadLook.h"
#include "battle/animation/Limbs.h"
#include "battle/animation/SimpleLookAt.h"
#include "battle/animation/SplinePath.h"
#include "battle/appearance/FxRoot.h"
#include "engine/World.h"

#include <gtest/gtest.h>

namespace {

class PoseTest : public testing::Test {
 protected:
  PoseTest() { RegisterAllTypes(), SetUpdateOrder(); }

  static Ref<SceneObject> Make(std::string name, const Vector3& place, const Ref<SceneObject>& parent = {}) {
    const Ref<SceneObject> object = SceneObject::Create(std::move(name), parent);
    // The place is in the world's space even below a parent: a neck at 1.3 sits 0.3 above a spine
    // at 1.
    object->SetPosition(place);
    return object;
  }
  void Run(float seconds) {
    // Runs a frame for every 20 ms begun, so a rounding remainder can add one more.
    for (; seconds > 0; seconds -= 0.02f) world.RunFrame(0.02);
  }

  World world;
};

// Which way a bone's forward axis points: degrees to the right and up.
Vector2 Looks(const Ref<SceneObject>& bone) {
  const Vector3 ahead = bone->Forward();
  // The height is dropped before the sideways angle is taken, so looking up or down doesn't change
  // it. A direction of (1, 0, 3) gives 18.4 degrees to the right and 0 up.
  return {SignedAngle({0, 0, 1}, {ahead.x, 0, ahead.z}, {0, 1, 0}), 90 - Angle(ahead, {0, 1, 0})};
}

TEST_F(PoseTest, AHeadFollowsItsTargetAsFarAsItCan) {
  const Ref<SceneObject> body = Make("Body", {}), spine = Make("Spine", {0, 1, 0}, body),
                         neck = Make("Neck", {0, 1.3f, 0}, spine), head = Make("Head", {0, 1.5f, 0}, neck),
                         target = Make("Target", {5, 1.5f, 5});
  const Ref<HeadLook> look = body->Add<HeadLook>();
  look->bipNode = body;
  look->spineNode = spine;
  look->neckNode = neck;
  look->headNode = head;
  look->bipLookVector = look->headLookVector = {0, 0, 1};
  look->headUpVector = {0, 1, 0};
  look->target = target;
  Run(3);
  // The target is 45 degrees to the right. The head goes 0.6 of the way, to 27 degrees, and the
  // spine takes a fifth of that, 5.4.
  EXPECT_NEAR(Looks(head).x, 45 * 0.6f, 1);
  EXPECT_NEAR(Looks(spine).x, 45 * 0.6f * 0.2f, 1);
  // Now the target is about 91 degrees to the side. 0.6 of it would be nearly 55, so the limit of
  // 40 decides.
  target->SetPosition({5, 1.5f, -0.1f});
  look->maxBendingAngle = 40;
  Run(3);
  EXPECT_NEAR(Looks(head).x, 40, 1);
  // The head isn't released at once: it turns back over some frames, and the component is found
  // switched off in the end.
  look->DisableHeadLook();
  Run(8);
  EXPECT_FALSE(look->IsEnabled());
  EXPECT_NEAR(Looks(head).x, 0, 0.1f);
}

TEST_F(PoseTest, AnEyeLooksAheadWhereItCantSeeItsTarget) {
  const Ref<SceneObject> eye = Make("Eye", {}), target = Make("Target", {1, 0, 3});
  const Ref<SimpleLookAt> look = eye->Add<SimpleLookAt>();
  look->lookAtForwardType = LookAtDirType::POSITIVE_Z;
  look->lookAtUpType = LookAtDirType::POSITIVE_Y;
  look->lookAtRightType = LookAtDirType::POSITIVE_X;
  look->SetLookAtTarget(target);
  Run(3);
  EXPECT_NEAR(Looks(eye).x, 18.4f, 1);
  // The target is now behind the eye, which has to return to its rest direction and not stop at
  // the edge of its range.
  target->SetPosition({1, 0, -3});
  Run(3);
  EXPECT_NEAR(Looks(eye).x, 0, 1);
}

struct Leg {
  Ref<SceneObject> hip, knee, foot;
};
// The knee lies 0.1 in front of the line from hip to foot, which gives the leg a side to bend to.
// Both bones are sqrt(0.5² + 0.1²) = sqrt(0.26) long, about 0.51.
Leg MakeLeg() {
  Leg leg;
  leg.hip = SceneObject::Create("Hip");
  leg.hip->SetPosition({0, 1, 0});
  leg.knee = SceneObject::Create("Knee", leg.hip);
  leg.knee->SetPosition({0, 0.5f, 0.1f});
  leg.foot = SceneObject::Create("Foot", leg.knee);
  leg.foot->SetPosition({0, 0, 0});
  return leg;
}
void Bind(Limb& limb, const Leg& leg) {
  limb.RootBone = leg.hip;
  limb.ChildBone = leg.knee;
  limb.EndEffector = leg.foot;
  // With the hinge along x the leg bends in the plane of y and z, where all its joints lie.
  limb.hinge = {1, 0, 0};
  limb.FKIKRatio = 1;
}

TEST_F(PoseTest, ALimbBendsToItsPlace) {
  const Leg leg = MakeLeg();
  const Ref<SceneObject> handle = Make("Handle", {0, 0.3f, 0.2f});
  const Ref<SimpleIK> ik = leg.hip->Add<SimpleIK>();
  Bind(*ik, leg);
  ik->IKHandle = handle;
  Run(0.1f);
  EXPECT_EQ(leg.foot->Position(), Vector3(0, 0.3f, 0.2f));
  EXPECT_GT(leg.knee->Position().z, 0.2f);  // to the side to which it was bent
  // This is far out of reach, so the leg points straight down at its full length: from the hip at
  // 1 the foot gets to about -0.02.
  handle->SetPosition({0, -5, 0});
  Run(0.1f);
  EXPECT_NEAR(leg.foot->Position().y, 1 - 2 * std::sqrt(0.26f), 0.001f);  // stretched
}

TEST_F(PoseTest, AFootStaysOutOfTheGround) {
  const Leg leg = MakeLeg();
  const Ref<LockFoot> lock = leg.hip->Add<LockFoot>();
  Bind(*lock, leg);
  lock->toeAxis = {0, 0, 1};
  lock->offsetToeRotation = {};
  Run(0.04f);
  // The foot began at height 0 and is lifted to 0.1, without a shift along z.
  EXPECT_NEAR(leg.foot->Position().y, 0.1f, 0.001f);
  EXPECT_NEAR(leg.foot->Position().z, 0, 0.001f);
}

// A constraint as a template has it: switched on with its target set.
template <class T>
Ref<T> Bound(const Vector3& place, const Ref<SceneObject>& target) {
  const Ref<SceneObject> object = SceneObject::Create("Bound");
  object->SetPosition(place);
  // The component is added to an inactive object, so whatever it does on being enabled waits until
  // the target is set.
  SetActive(object, false);
  const Ref<T> constraint = object->Add<T>();
  // A TwoPointConstraint has no Target and gets none here; its two targets are set by the caller.
  if constexpr (requires { constraint->Target; }) constraint->Target = target;
  SetActive(object, true);
  return constraint;
}

TEST_F(PoseTest, ConstraintsHoldAndFollow) {
  const Ref<SceneObject> target = Make("Target", {1, 0, 0}), other = Make("Other", {3, 0, 0});
  const auto near = Bound<PositionConstraint>({1, 2, 0}, target);
  const auto half = Bound<PositionDeltaConstraint>({}, target);
  half->Weight = 0.5f;
  const auto aimed = Bound<DirectionConstraint>({}, target);
  const auto between = Bound<TwoPointConstraint>({}, nullptr);
  between->TargetA = target;
  between->TargetB = other;
  between->Weight = 0.5f;
  const auto copy = Bound<TransformConstraint>({9, 9, 9}, target);
  // One frame passes before the target moves, so that the constraints can start from the first
  // arrangement.
  world.RunFrame(0.02);
  target->SetPosition({1, 0, 4});
  world.RunFrame(0.02);
  EXPECT_EQ(near->Host()->Position(), Vector3(1, 2, 4));  // as far away as it was
  // The target moved by 4 along z, and half of this is passed on. The TwoPointConstraint below
  // lies midway between (1, 0, 4) and (3, 0, 0).
  EXPECT_EQ(half->Host()->Position(), Vector3(0, 0, 2));
  EXPECT_NEAR(Angle(aimed->Host()->Forward(), Vector3{1, 0, 4}), 0, 0.1f);
  EXPECT_EQ(between->Host()->Position(), Vector3(2, 0, 2));
  EXPECT_EQ(copy->Host()->Position(), Vector3(1, 0, 4));
}

TEST_F(PoseTest, APathLeadsThroughItsPoints) {
  const Ref<SplinePath> path = SceneObject::Create("Path")->Add<SplinePath>();
  Vector3 place{7, 7, 7};
  Quaternion turned;
  // A path without points leaves the place as it was handed in.
  path->GetTrackerData(0.5f, place, turned, true);
  EXPECT_EQ(place, Vector3(7, 7, 7));
  for (const float z : {0.f, 4.f, 6.f}) {
    path->AddControlPoint();
    path->controlPoints.back()->Host()->SetPosition({0, 0, z});
  }
  // Times outside 0 to 1 stop at the ends. Half the time leads to the middle point although it
  // lies at 4 of 6 metres, so time is shared out by points and not by length.
  const std::pair<float, float> places[] = {{-1, 0}, {0, 0}, {0.5f, 4}, {1, 6}, {2, 6}};
  for (const auto& [time, z] : places) {
    path->GetTrackerData(time, place, turned, true);
    EXPECT_EQ(place, Vector3(0, 0, z));
  }
  // The start is removed twice, and the point at z = 6 remains.
  path->RemoveControlPoint(path->GetStartControlPoint());
  path->RemoveControlPoint(path->GetStartControlPoint());
  path->GetTrackerData(0.3f, place, turned, true);
  EXPECT_EQ(place, Vector3(0, 0, 6));  // a path of one point is that point

  const Ref<SceneObject> runner = SceneObject::Create("Runner");
  path->AddNext(path->GetStartControlPoint());
  path->controlPoints.back()->Host()->SetPosition({0, 0, 16});
  runner->Add<SimpleSplinePathConstraint>()->targetSplinePath = path;
  Run(1.1f);
  EXPECT_EQ(runner->Position(), Vector3(0, 0, 16));
  runner->Add<FxRoot>();  // an effect begins anew each time it shows
  // No frame runs in between: adding the component alone has put the runner back to the start.
  EXPECT_EQ(runner->Position(), path->GetStartControlPoint()->Host()->Position());
}

}  // namespace
