#pragma once
#include "engine/ComponentType.h"
#include "engine/Event.h"
#include "engine/Math.h"

#include <string>
#include <vector>

namespace Engine {

// A piece of a cutscene, on its object or below it: at work from `start` on, for `length` seconds of game time. One
// that a skip passes over still enters and leaves, so that everything ends as if it had been seen.
class CutsceneClip : public Component {
 public:
  float start = 0, length = 0;

  virtual void OnEnter() {}
  virtual void OnRun(float /*way*/) {}  // in every frame, and at last with 1
  virtual void OnLeave() {}
  virtual void OnRewind() {}  // puts back what entering has changed
  static ComponentParts Parts();
};

// Plays the clips of its object. It raises "OnCutsceneStarted" and "OnCutsceneStopped" for every start and stop,
// whatever caused it.
class Cutscene : public Component {
 public:
  float length = 0;             // seconds
  std::vector<float> sections;  // where a skip may lead, in order
  Event<const std::string&> onMessage;

  void Play(bool holdsLastFrame = false);  // from the beginning; the last frame is held until it is stopped
  void Skip();                             // to the next section, or else to the end
  void SkipAll();
  void Stop();
  void Rewind();
  bool IsActive() const { return isActive_; }

  void LateUpdate() override;  // everybody has moved
  void OnDisabled() override { Stop(); }
  static ComponentParts Parts();

 private:
  enum class State : std::uint8_t { Waiting, Running, Over };
  struct Run {
    Ref<CutsceneClip> clip;
    State state = State::Waiting;
  };

  void GoTo(float time);
  void Leave(Run& run);
  bool IsOver(const CutsceneClip& clip) const;

  std::vector<Run> runs_;
  float time_ = 0;
  bool isActive_ = false, holdsLastFrame_ = false;
};

// What the player sees for a while: the camera of this clip, instead of the scene's own. Places count from the
// cutscene's object; it glides from the first ones to the second ones.
class CameraShot : public CutsceneClip {
 public:
  Vector3 from, to;          // where it stands
  Vector3 lookFrom, lookTo;  // at what it looks
  float fieldOfViewFrom = 45, fieldOfViewTo = 45;

  void OnEnter() override;
  void OnRun(float way) override;
  void OnLeave() override;
  static ComponentParts Parts();
};

}  // namespace Engine
