#include "app/Managers.h"
#include "battle/ai/AIController.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/CharacterKinds.h"
#include "battle/control/PlayerController.h"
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
    // who gives orders
    Of<PlayerController>,
    Of<BehaviourTreeOwner>,
    Of<AI::AIController>,
    // who follows them
    Of<Character>,
    // hits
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
    // paths and small movers
    // looks and effects
    // scene
    Of<LevelBoundary>,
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
    // constraints
    // what follows them
};
// clang-format on

}  // namespace

void SetUpdateOrder() { World::Current().SetUpdateOrder(frameOrder, lateOrder); }
