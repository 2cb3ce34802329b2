#pragma once
#include "engine/SceneObject.h"

// On top of an effect's template: plays all particles and animations below it as one, and gives the effect back when it
// is over.
class FxRoot : public Component {
 public:
  bool playOnAwake = true;           // else whoever uses it begins it
  bool isInfiniteLoop = false;       // ends only when somebody ends it, as an effect in which nothing ends does
  bool deactiveOnEnd = true;         // its life is over with the longest of its parts
  bool standStraight = false;        // whatever it hangs on
  bool useEffectLocalScale = false;  // grows with the character on which it appears

  void Play();
  void Stop();  // at its first picture
  // Shows it as it is after so many seconds. Gives the length of its longest part.
  float Simulate(float seconds);
  void ResetAge() { age_ = 0; }

  static ComponentParts Parts();
  void OnEnabled() override;
  void OnDisabled() override { Stop(); }
  void Update() override;

 private:
  void UpdateLifeTime();

  float lifeTime_ = 0, age_ = 0;
};
