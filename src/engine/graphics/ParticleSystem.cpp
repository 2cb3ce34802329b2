/*
 * Keeps the clock of a particle effect: while enabled it stands in the render state's list, and
 * `Update` moves its time on.
 */
#include "engine/graphics/ParticleSystem.h"

#include "engine/World.h"

namespace Engine {

ComponentParts ParticleSystem::Parts() {
  static constexpr Member fields[] = MEMBERS(ParticleSystem, effect, duration, loop, playOnAwake, startColor, startSize,
                                             maxParticles, simulationSpeed);
  return {fields, {}};
}

void ParticleSystem::Play() {
  // Goes on only from a pause; otherwise a new round starts at 0.
  if (!isPaused_ || !isPlaying_) time_ = 0;
  isPlaying_ = true;
  isPaused_ = false;
}

void ParticleSystem::Simulate(float seconds) {
  time_ = seconds;
  isPlaying_ = isPaused_ = true;
}

void ParticleSystem::OnEnabled() {
  RenderState().particles.push_back(this);
  if (playOnAwake) Play();
}

void ParticleSystem::OnDisabled() {
  std::erase(RenderState().particles, Ref<ParticleSystem>(this));
  Stop();
}

void ParticleSystem::Update() {
  if (!isPlaying_ || isPaused_) return;
  time_ += Time().delta * simulationSpeed;
  if (time_ < duration) return;
  if (loop) {
    // Keeps the overshoot: with a duration of 1, 1.02 becomes 0.02.
    time_ -= duration;
  } else {
    Stop();
  }
}

}  // namespace Engine
