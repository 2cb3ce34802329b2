#pragma once
#include "battle/Forward.h"
#include "engine/animation/Animator.h"

// On the model: hands what its animator does to the character.
class CharacterBaseAnimator : public Component, public RootMotionHandler {
 public:
  Ref<Character> Owner;
  void OnAnimatorMove(Animator& animator) override;
};
