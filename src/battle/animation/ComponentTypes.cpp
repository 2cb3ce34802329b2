/*
 * Makes the animation components known to the type registry in one call. Motion states go first,
 * through a function of their own; after them each component is registered with the types it
 * derives from listed behind it. Within a family the base stands above the types that name it:
 * HeadLookBase above PersonLook, Limb above SimpleIK, Constraint above TargetConstraint,
 * PathFollower above the two path constraints.
 */
#include "battle/BattleTypes.h"
#include "battle/animation/AnimationEventLinker.h"
#include "battle/animation/BoneHelpers.h"
#include "battle/animation/CharacterBaseAnimator.h"
#include "battle/animation/CharacterRoot.h"
#include "battle/animation/Constraints.h"
#include "battle/animation/HeadLook.h"
#include "battle/animation/Limbs.h"
#include "battle/animation/MotionStates.h"
#include "battle/animation/SimpleLookAt.h"
#include "battle/animation/SplinePath.h"

void RegisterAnimationTypes() {
  RegisterMotionStates();
  RegisterComponent<AnimationEventLinker>();
  RegisterComponent<CharacterRoot>();
  RegisterComponent<CharacterRootEventLinker>();
  RegisterComponent<AniEventsComponent>();
  // A handler interface that a class implements is listed beside its base, here RootMotionHandler
  // and for HeadLookHumanoid InverseKinematicsHandler.
  RegisterComponent<CharacterBaseAnimator, Component, RootMotionHandler>();

  RegisterComponent<HeadLookBase>();
  RegisterComponent<PersonLook, HeadLookBase>();
  RegisterComponent<HeadLook, PersonLook>();
  RegisterComponent<HeadLookHumanoid, PersonLook, InverseKinematicsHandler>();
  RegisterComponent<HeadLookMonster, HeadLookBase>();
  RegisterComponent<SimpleLookAt>();
  RegisterComponent<SimpleLookAtPart>();
  RegisterComponent<Limb>();
  RegisterComponent<SimpleIK, Limb>();
  RegisterComponent<LockFoot, Limb>();
  RegisterComponent<AdjustFootHeight>();

  RegisterComponent<UpdateTwistBone>();
  RegisterComponent<LocalTransformRestorer>();
  RegisterComponent<UpdateLocalTransformNA>();
  RegisterComponent<StandStraight>();
  RegisterComponent<FixedIdentityRotation>();
  RegisterComponent<MovingDirectionalRotation>();
  RegisterComponent<InteractiveClothAttachPoint>();
  RegisterComponent<InteractiveClothController>();

  RegisterComponent<Constraint>();
  RegisterComponent<TargetConstraint, Constraint>();
  RegisterComponent<PositionConstraint, TargetConstraint>();
  RegisterComponent<PositionDeltaConstraint, TargetConstraint>();
  RegisterComponent<DirectionConstraint, TargetConstraint>();
  RegisterComponent<OrientationConstraint, TargetConstraint>();
  RegisterComponent<TwoPointConstraint, Constraint>();
  // It names no base from this family, since its class derives straight from Component and has
  // none of the weight and offset handling of Constraint.
  RegisterComponent<TransformConstraint>();

  RegisterComponent<SplinePath>();
  RegisterComponent<SplinePathControlPoint>();
  RegisterComponent<PathFollower>();
  RegisterComponent<SplinePathConstraint, PathFollower>();
  RegisterComponent<SimpleSplinePathConstraint, PathFollower>();
}
