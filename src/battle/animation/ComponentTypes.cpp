#include "battle/BattleTypes.h"
#include "battle/animation/CharacterBaseAnimator.h"
#include "battle/animation/CharacterRoot.h"

void RegisterAnimationTypes() {
  RegisterComponent<CharacterRoot>();
  RegisterComponent<CharacterBaseAnimator, Component, RootMotionHandler>();
}
