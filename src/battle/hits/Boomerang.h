#pragma once
#include "battle/Forward.h"
#include "engine/SceneObject.h"

// Throws a weapon's volume out in front of its owner and lets it come back in a loop. It moves its own object, which
// must hang on another one.
class Boomerang : public Component {
 public:
  float boomerangDistance = 20, boomerangWidth = 2, boomerangTime = 1;
  float boomerangRotationSpeed = 3600;  // degrees a second
  Ref<Character> owner;

  void StartBoomerangAction() { remainBoomerangTime_ = boomerangTime; }
  void UpdateBoomerangAction(float deltaTime);

  static ComponentParts Parts();
  void Update() override;

 private:
  void End();

  float remainBoomerangTime_ = 0;
};
