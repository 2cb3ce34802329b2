#pragma once
#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <vector>

// A wall around a polygon, which nobody sees and nobody crosses.
class LevelBoundary : public Component {
 public:
  float height = 50, bottom = 0;   // of its edges, in the world
  std::vector<Vector3> pointList;  // only x and z count
  bool isflippedNormal = false;

  static ComponentParts Parts();
  void OnEnabled() override;
  void Update() override;

 private:
  void Build();

  float builtHeight_ = 0, builtBottom_ = 0;
};
