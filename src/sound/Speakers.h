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
  struct Voice;

  const Samples& Hold(const Ref<Engine::AudioClip>& clip);

  std::unique_ptr<Device> device_;
  std::map<Engine::ObjectId, Samples> samples_;  // by their clip, as long as that is loaded
  std::map<Engine::ObjectId, Voice> voices_;     // by their audio source
};

}  // namespace Sound
