/*
 * Keeps a number for each kind of motion a character is in and turns changes of these numbers into
 * calls on its battle, movement, animation and appearance, and on the player's camera. Set stores
 * the new number first and then walks the table of effects, so an effect that reads the count back
 * finds the new value. ResetMotionStates brings the counts down to 0 by the same path, so what
 * they had switched on is ended too, and then prepares the motion states again.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/MotionStates.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"

namespace {

// What follows when a count has changed, or only when it has risen from 0 or fallen to it; most are only asked for.
// A fade between two states that mean the same counts to 2 in between.
struct Effect {
  MotionCount count;
  void (*apply)(Character& character, bool isOn);
  bool onlySwitched = false;
};

// The direction of the change doesn't matter here: the animation is asked to work out its look-at
// again, for LookAtEnable as for Hit.
void UpdateLookAt(Character& character, bool) { character.Animation->UpdateLookAtEnableState(false); }
void AnchorWeapons(Character& character, bool) {
  if (!character.IsDead() && !character.Battle->IsMoribundState) character.Part->AnchorWeapons();
}

constexpr Effect effects[] = {
    {MotionCount::Attack,
     [](Character& character, bool isOn) {
       isOn ? character.Battle->OnStartAttack() : character.Battle->OnEndAttack();
     }},
    {MotionCount::Skill,
     [](Character& character, bool isOn) {
       // Nothing is done while the count is above 0. At 0 the attack is ended before the skill.
       if (isOn) return;
       character.Battle->OnEndAttack();
       character.Battle->OnEndSkill();
     }},
    {MotionCount::Groggy, [](Character& character, bool isOn) { character.Battle->OnGroggyMotion(isOn); }, true},
    {MotionCount::DownIdle,
     [](Character& character, bool isOn) {
       if (isOn) character.Battle->StartDownIdle();
     },
     true},
    {MotionCount::KnockBack, [](Character& character, bool) { character.Battle->StopAllActions(); }},
    {MotionCount::EventTargetView,
     [](Character&, bool isOn) {
       const IngameManager* battle = Level::IngameManager();
       if (battle && battle->PlayerCamera) battle->PlayerCamera->SetIsEventTargetViewMode(isOn);
     },
     true},
    {MotionCount::GravityFree,
     [](Character& character, bool isOn) {
       // Also runs when a fade changes the count from 1 to 2 and back to 1, so vertical speed is
       // cleared again each time.
       if (isOn) character.Movement->Velocity.y = 0;
     }},
    {MotionCount::ForceMove,
     [](Character& character, bool isOn) {
       if (!character.HasAuthority()) return;
       isOn ? character.Movement->StartForceMove() : character.Movement->EndForceMove();
     }},
    {MotionCount::Down, [](Character& character,
                           bool isOn) { character.Animation->SetAnimatorBool(NameHash("IsDownState"), isOn, false); }},
    {MotionCount::AttackDirecting,
     [](Character& character, bool isOn) {
       isOn ? character.Battle->StartAttackDirecting() : character.Battle->StopAttackDirecting();
     }},
    {MotionCount::LookAtEnable, UpdateLookAt},
    {MotionCount::Hit, UpdateLookAt},
    {MotionCount::LockFootDisable, [](Character& character, bool) { character.Animation->UpdateLockFoots(); }},
    {MotionCount::Braking, [](Character& character, bool) { character.Part->UpdateBrakingTrailEffects(); }},
    {MotionCount::WeaponSheath, AnchorWeapons},
    {MotionCount::WeaponSubAnchor, AnchorWeapons},
    {MotionCount::CharacterControllerDisable,
     [](Character& character, bool isOn) { character.Movement->EnableCharacterController(!isOn); }},
};

}  // namespace

void Character::Set(MotionCount count, int value) {
  int& stored = motionCounts_[static_cast<std::size_t>(count)];
  // Without Movement the value isn't stored either, so no effect meets a character that has none.
  if (stored == value || !Movement) return;
  const bool isOn = value > 0, wasOn = std::exchange(stored, value) > 0;
  for (const Effect& effect : effects) {
    // For the values 0, 1, 2, 1, 0 the effect of Groggy runs twice, at the first and the last
    // change; that of Attack runs four times, three times on and once off.
    if (effect.count == count && (isOn != wasOn || !effect.onlySwitched)) effect.apply(*this, isOn);
  }
}

void Character::ResetMotionStates() {
  for (std::size_t i = 0; i < motionCounts_.size(); ++i) Set(static_cast<MotionCount>(i), 0);
  // Set passes over a count that is already 0, so a controller that was switched off by another
  // way is only switched on again here.
  Movement->EnableCharacterController(true);
  Animation->ActivateLocalTransformRestorers();
  if (!Animation->BaseAnimator) return;
  for (MotionState* state : Animation->BaseAnimator->Behaviours<MotionState>()) {
    ConnectHandler(*state);
    state->Initialize();
  }
}
