#pragma once
#include "base/Members.h"
#include "engine/Math.h"
#include "engine/Object.h"

#include <string>

// Played when a foot or hand comes down, and the attack that the step starts.
struct FootStepEffect {
  std::string effectResourcePath, soundResourcePath;  // templates; loaded before a battle
  Ref<SceneObject> effectResource, soundResource;
  bool isPersistentParent = false;       // what is made stays with the bone
  Ref<SceneObject> parentTransform;      // where it is made; none is the character's own place
  Vector3 localPosition, localRotation;  // there; angles in degrees
  Vector3 localScale{1, 1, 1};
  std::string attackTriggerName;
  static const Type type;

  void Preload(const Ref<Component>& owner);
  void CreateEffect(const Ref<SceneObject>& baseTransform) const { Create(effectResource, baseTransform); }
  void CreateSound(const Ref<SceneObject>& baseTransform) const { Create(soundResource, baseTransform); }

 private:
  void Create(const Ref<SceneObject>& resource, const Ref<SceneObject>& baseTransform) const;
};
