/*
 * Sits beside the model's animator and passes its root motion to the owner's movement, its clip
 * events to the character, and the start and end of attack directing to the owner's battle module.
 * CharacterAnimation adds it and sets Owner; until then calls do nothing.
 */
#include "battle/animation/CharacterBaseAnimator.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "battle/movement/CharacterMovement.h"

void CharacterBaseAnimator::OnAnimatorMove(Animator& animator) {
  // Movement is checked as well as Owner, so a character without it simply ignores the root
  // motion.
  if (Owner && Owner->Movement) Owner->Movement->OnAnimatorMove(animator);
}

ComponentParts CharacterBaseAnimator::Parts() {
  // Clips reach the methods through this table, so a method for a new clip event needs an entry
  // here too.
  static constexpr NamedOperation operations[] = {OPERATION(CharacterBaseAnimator, OnAnimationEvent),
                                                  OPERATION(CharacterBaseAnimator, OnAnimationEvent1Int),
                                                  OPERATION(CharacterBaseAnimator, OnAnimationEvent1Float),
                                                  OPERATION(CharacterBaseAnimator, OnAnimationEvent1String),
                                                  OPERATION(CharacterBaseAnimator, StartAttackDirection),
                                                  OPERATION(CharacterBaseAnimator, EndttackDirection)};
  return {{}, operations};
}

void CharacterBaseAnimator::OnAnimationEvent(std::string parameters) {
  if (Owner) Owner->OnAnimationEvent(std::move(parameters));
}
void CharacterBaseAnimator::OnAnimationEvent1Int(std::string parameters) {
  if (Owner) Owner->OnAnimationEvent1Int(std::move(parameters));
}
void CharacterBaseAnimator::OnAnimationEvent1Float(std::string parameters) {
  if (Owner) Owner->OnAnimationEvent1Float(std::move(parameters));
}
void CharacterBaseAnimator::OnAnimationEvent1String(std::string parameters) {
  if (Owner) Owner->OnAnimationEvent1String(std::move(parameters));
}
void CharacterBaseAnimator::StartAttackDirection() {
  // Once there is an Owner, its Battle is taken as present.
  if (Owner) Owner->Battle->StartAttackDirecting();
}
void CharacterBaseAnimator::EndttackDirection() {
  if (Owner) Owner->Battle->StopAttackDirecting();
}
