#pragma once
#include "engine/physics/Collider.h"
#include "ui/icons/CharacterUISlot.h"

#include <array>

// Lets the player poke a character on a screen: it answers with a motion, another one for each part of its body, or
// opens its page.
class CharacterTouchReaction : public Component, public CharacterReaction {
 public:
  enum ColliderArea { Body, Spine, Pelvis };

  std::string BodyTriggerName = "Select", SpineTriggerName = "Victory", PelvisTriggerName = "Select";
  std::vector<Ref<BoxCollider>> Colliders;  // by area; some may be missing
  bool IsPageTransition = false;

  void SetCharacter(const Ref<Character>& character) override;
  void OnPointerClick(const Ref<Camera>& camera, const PointerEvent& event) override;
  void TransitionPage() const;

  static ComponentParts Parts();
  void OnDisabled() override { character_ = nullptr; }

 private:
  Ref<BoxCollider> ColliderOf(ColliderArea area) const;

  Ref<Character> character_;
};
