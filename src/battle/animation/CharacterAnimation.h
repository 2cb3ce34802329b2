#pragma once
#include "battle/character/CharacterModule.h"
#include "engine/Event.h"
#include "engine/animation/Animator.h"

#include <string>
#include <vector>

// The animators of a character's body and parts, and what corrects its pose.
class CharacterAnimation : public CharacterModule {
 public:
  Ref<Animator> BaseAnimator;
  std::vector<Ref<Animator>> characterPartAnimators;
  Ref<::CharacterRoot> CharacterRoot;  // beside the character
  static const Type type;

  void InitializeBaseAnimator();
  void SetLookAtPauseState(bool isPauseState);
  void UpdateLookAtEnableState(bool forceUpdate);
  void ActivateLocalTransformRestorers();
  void DiableHeadLook(bool reset);
  void DiableHeadLookMonster(bool reset);

  // What its head follows on a screen; none for ahead.
  Ref<SceneObject> LookAtTarget;
  void SetLookAtTarget(const Ref<SceneObject>& target) { LookAtTarget = target; }

  // On all animators, and for the other players when it is this client's character.
  void SetAnimatorTrigger(std::int32_t hash, bool sendToNetworkImmediately);
  void SetAnimatorBool(std::int32_t hash, bool value, bool sendToNetworkImmediately);
  void SetAnimatorFloat(std::int32_t hash, float value, bool sendToNetworkImmediately);
  void SetLocalAnimatorFloat(std::int32_t hash, float value);  // whoever decides about the character

  // A breakable part of the body, by its key.
  Event<const std::string&> OnDestroyPartBodyCallback, OnRestorePartBodyCallback;

  // "NAME, PARAMETERS": events of animation clips.
  void OnAnimationEvent(const std::string& parameters);
  void OnAnimationEvent1Int(const std::string& parameters);
  void OnAnimationEvent1Float(const std::string& parameters);
  void OnAnimationEvent1String(const std::string& parameters);

  void OnCreated() override;
};
