#pragma once
#include "engine/graphics/Camera.h"

// Beside the camera of a place that lies behind screens: on a narrow screen too it sees as much across as on one of
// 16:9, and more above and below.
class ScreenCamera : public Component {
 public:
  void OnStarted() override;
  void LateUpdate() override;
  static ComponentParts Parts() { return {}; }

 private:
  float lens_ = 0;
};
