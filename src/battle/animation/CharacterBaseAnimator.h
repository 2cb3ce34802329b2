#pragma once
#include "battle/Forward.h"
#include "engine/animation/Animator.h"

#include <string>

// On the model: hands what its animator does, and the events of its clips, to the character.
class CharacterBaseAnimator : public Component, public RootMotionHandler {
 public:
  Ref<Character> Owner;

  // By clips.
  void OnAnimationEvent(std::string parameters);
  void OnAnimationEvent1Int(std::string parameters);
  void OnAnimationEvent1Float(std::string parameters);
  void OnAnimationEvent1String(std::string parameters);
  void StartAttackDirection();
  void EndttackDirection();

  static ComponentParts Parts();
  void OnAnimatorMove(Animator& animator) override;
};
