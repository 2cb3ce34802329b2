#include "battle/animation/CharacterBaseAnimator.h"

#include "battle/character/Character.h"
#include "battle/movement/CharacterMovement.h"

void CharacterBaseAnimator::OnAnimatorMove(Animator& animator) {
  if (Owner && Owner->Movement) Owner->Movement->OnAnimatorMove(animator);
}
