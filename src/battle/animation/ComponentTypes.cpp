#include "battle/BattleTypes.h"
#include "battle/animation/AnimationEventLinker.h"
#include "battle/animation/CharacterBaseAnimator.h"
#include "battle/animation/CharacterRoot.h"
#include "battle/animation/MotionStates.h"

void RegisterAnimationTypes() {
  RegisterMotionStates();
  RegisterComponent<AnimationEventLinker>();
  RegisterComponent<CharacterRoot>();
  RegisterComponent<CharacterBaseAnimator, Component, RootMotionHandler>();
}
