#pragma once
#include "engine/ComponentType.h"
#include "engine/Math.h"

namespace Engine {

// Plays an effect of content/effects.json at its object's place. The place of each particle follows from its age alone,
// so it can be shown at any time.
class ParticleSystem : public Component {
 public:
  std::string effect;
  float duration = 1;  // of one round
  bool loop = false, playOnAwake = true;
  Color startColor{1, 1, 1, 1};
  float startSize = 1;
  Vector3 startRotation3D;  // radians
  float simulationSpeed = 1;
  int maxParticles = 1000;

  void Play();
  void Stop() { isPlaying_ = false; }  // at once, with all that was there
  void Pause() { isPaused_ = true; }
  void Simulate(float seconds);  // shows it as it is after that time, and stays there
  bool IsPlaying() const { return isPlaying_; }
  float Seconds() const { return time_; }

  void OnEnabled() override;
  void OnDisabled() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  bool isPlaying_ = false, isPaused_ = false;
  float time_ = 0;
};

}  // namespace Engine
