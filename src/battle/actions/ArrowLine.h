#pragma once
#include "engine/SceneObject.h"

// An arrow that grows from one place to another and then goes.
class ArrowLine : public Component {
 public:
  Ref<SceneObject> startPoint, endPoint;
  float arrivalTime = 1;  // seconds
  float arrowConeBaseSize = 2, arrowLineBaseSize = 2;
  Ref<SceneObject> arrowLine;  // the shaft, which is stretched

  static ComponentParts Parts();
  void OnStarted() override { UpdateArrow(); }
  void Update() override;

 private:
  void UpdateArrow();

  float elapsedTime_ = 0;
};
