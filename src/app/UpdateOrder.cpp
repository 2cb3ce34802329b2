#include "app/Managers.h"
#include "battle/ai/AIController.h"
#include "battle/animation/BoneHelpers.h"
#include "battle/animation/Constraints.h"
#include "battle/animation/HeadLook.h"
#include "battle/animation/Limbs.h"
#include "battle/animation/SimpleLookAt.h"
#include "battle/animation/SplinePath.h"
#include "battle/appearance/Billboard.h"
#include "battle/appearance/CharacterMotionBlur.h"
#include "battle/appearance/EffectHelpers.h"
#include "battle/appearance/FxRoot.h"
#include "battle/appearance/GroundPlacement.h"
#include "battle/appearance/MaterialEffector.h"
#include "battle/appearance/Pulses.h"
#include "battle/appearance/TimeStopObject.h"
#include "battle/appearance/TrailEffect.h"
#include "battle/appearance/TrailMuffler.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/CharacterKinds.h"
#include "battle/control/PlayerController.h"
#include "battle/environment/QHFrameBufferClear.h"
#include "battle/environment/SceneMarkers.h"
#include "battle/environment/UpdateEnvironment.h"
#include "battle/environment/WaterUpdate.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/hits/Boomerang.h"
#include "battle/hits/DestructableBody.h"
#include "battle/hits/FractureObject.h"
#include "battle/hits/GuidedProjectile.h"
#include "battle/level/Level.h"
#include "battle/level/LevelBoundary.h"
#include "engine/World.h"
#include "engine/behaviour/BehaviourTreeOwner.h"
#include "engine/physics/Cloth.h"
#include "multiplayer/RoomSceneAnimator.h"
#include "multiplayer/RoomSceneCharacter.h"
#include "multiplayer/RoomSceneTransform.h"

// Component types in the order of their updates, a type a line; .gitattributes has lines of several authors merged.
// A subclass stands where its base stands. What isn't listed follows in the order of registration.
namespace {

template <std::derived_from<Component> T>
constexpr const ComponentType* Of = &componentTypeOf<T>;

// clang-format off
constexpr const ComponentType* frameOrder[] = {
    // root and battle
    Of<Global>,
    Of<Level>,
    // what other players sent
    Of<RoomSceneTransform>,
    Of<RoomSceneLocalTransform>,
    Of<RoomSceneAnimator>,
    Of<RoomSceneCharacter>,
    // who gives orders
    Of<PlayerController>,
    Of<BehaviourTreeOwner>,
    Of<AI::AIController>,
    // who follows them
    Of<Character>,
    // hits
    Of<TimeStopObject>,
    Of<AttackSweepPoint>,
    Of<AttackCollider>,
    Of<BodyCollider>,
    Of<FractureObject>,
    Of<GuidedProjectileLauncher>,
    Of<GuidedProjectile>,
    Of<Boomerang>,
    // cameras
    Of<PlayerCamera>,
    // poses put back before the animators
    Of<HeadLook>,
    Of<HeadLookHumanoid>,
    Of<HeadLookMonster>,
    Of<SimpleIK>,
    Of<AdjustFootHeight>,
    Of<UpdateLocalTransformNA>,
    Of<FixedIdentityRotation>,
    Of<StandStraight>,
    Of<MovingDirectionalRotation>,
    Of<InteractiveClothController>,
    // paths and small movers
    Of<SplinePath>,
    Of<SplinePathConstraint>,
    Of<SimpleSplinePathConstraint>,
    Of<GoLocalCenterWhenStart>,
    Of<SetShadowPosition>,
    Of<RotationEffect>,
    Of<Rotator>,
    Of<PositionVibrationEffect>,
    Of<ScaleVibrationEffect>,
    Of<AlphaVibrationEffect>,
    Of<AlphaFadeInFadeOutEffect>,
    // looks and effects
    Of<MaterialEffector>,
    Of<VisualController>,
    Of<CharacterMotionBlur>,
    Of<TrailMuffler>,
    Of<FxRoot>,
    Of<ParticleSystemController>,
    Of<lightningEffect>,
    // scene
    Of<LevelBoundary>,
    Of<UpdateEnvironment>,
    Of<DynamicWeatherSystem::DynamicWeather>,
    Of<WaterUpdate>,
    Of<HDROutput>,
    Of<QHFrameBufferClear>,
    Of<HideObjectInGame>,
};

constexpr const ComponentType* lateOrder[] = {
    // root, battle, characters
    Of<Global>,
    Of<Level>,
    Of<Character>,
    // shots and breakables
    Of<AttackCollider>,
    Of<BodyCollider>,
    Of<DestructableBody>,
    Of<DestructedBody>,
    // cameras
    Of<PlayerCamera>,
    // poses corrected after the animators
    Of<SimpleLookAtPart>,
    Of<SimpleLookAt>,
    Of<HeadLook>,
    Of<HeadLookMonster>,
    Of<AdjustFootHeight>,
    Of<SimpleIK>,
    Of<LockFoot>,
    Of<UpdateTwistBone>,
    Of<FixedIdentityRotation>,
    Of<InteractiveClothAttachPoint>,
    Of<Engine::Cloth>,
    // constraints
    Of<TransformConstraint>,
    Of<PositionConstraint>,
    Of<PositionDeltaConstraint>,
    Of<DirectionConstraint>,
    Of<OrientationConstraint>,
    Of<TwoPointConstraint>,
    // what follows them
    Of<fxBone>,
    Of<SetEffectHeight>,
    Of<GroundProjectionEffect>,
    Of<Billboard>,
    Of<TrailEffect>,
    Of<TrailMuffler>,
};
// clang-format on

}  // namespace

void SetUpdateOrder() { World::Current().SetUpdateOrder(frameOrder, lateOrder); }
