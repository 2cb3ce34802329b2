#pragma once
#include "engine/Math.h"
#include "engine/SceneObject.h"

// A thing that stands still with everybody else when a skill stops the time. Then it flies on as before.
class TimeStopObject : public Component {
 public:
  void SetTimeStop(float sustainTime);  // the longest stop wins
  bool IsTimeStopState() const { return remaining_ > 0; }

  void Update() override;

 private:
  void Stop(bool isStopped);

  float remaining_ = 0;
  bool isStopped_ = false, wasKinematic_ = false;
  Vector3 velocity_, angularVelocity_;
};
