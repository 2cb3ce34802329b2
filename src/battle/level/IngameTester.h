#pragma once
#include "battle/Forward.h"
#include "core/LogMenu.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"

// For a developer's test scene: takes a character that stands there as the player's, and adds buttons to the debug menu
// that play its motions, throw it about, and make it whole again.
class IngameTester : public Component {
 public:
  Ref<Character> testPlayerCharacter;
  Ref<SceneObject> simpleLookAtTarget;  // at which it looks

  void OnDrawLogMenuGUI(LogMenu& menu);

  static ComponentParts Parts();
  void OnStarted() override;
  void OnDestroyed() override;
  void Update() override;

 private:
  void TakeOver();
  Vector3 KnockBackDirection() const;
  void KnockBack(const Vector3& force, int motion) const;
  void Reset() const;

  Ref<Character> prevTestPlayerCharacter_;
  float power_ = 16, upPower_ = 16, powerTime_ = 0, damping_ = 10, downTime_ = 0;
  int direction_ = 0;
};
