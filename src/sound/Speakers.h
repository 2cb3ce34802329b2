#pragma once
#include "engine/Sound.h"

#include <map>
#include <memory>

// Lets the player hear what audio sources say. It reads the engine's state and changes nothing there, so nobody can
// tell whether the device has speakers.
namespace Sound {

class Speakers {
 public:
  Speakers();
  ~Speakers();
  Speakers(const Speakers&) = delete;

  void Follow();  // once a frame

 private:
  class Device;
  struct Samples;
  class Stream;
  struct Voice;
  struct Heard;
  using SoundId = std::pair<Engine::ObjectId, int>;  // its source, and the number that it has there

  const Samples* Hold(const Ref<Engine::AudioClip>& clip);
  static Ref<Engine::SceneObject> FindEars(const std::map<SoundId, Heard>& heard);

  std::unique_ptr<Device> device_;
  std::map<Engine::ObjectId, Samples> samples_;  // by their clip, as long as that is loaded
  std::map<SoundId, Voice> voices_;
};

}  // namespace Sound
