#pragma once
#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <vector>

namespace Engine {

class Mesh;

// A sheet of points on springs, such as a cloak. Its upper edge is held by its object, the rest hangs behind, follows
// late, and stays outside the body. It makes a mesh of itself; switched off it stands still.
class Cloth : public Component {
 public:
  float width = 0.5f, length = 0.8f, flare = 0.3f;  // how much wider it is below
  float curve = 0.08f;                              // how far its sides reach forward
  int columns = 7, rows = 8;                        // of points
  Color color{1, 1, 1, 1}, hem{1, 1, 1, 1};
  Ref<SceneObject> bodyTop, bodyEnd, ground;  // the body lies between the first two; any may be none
  float bodyRadius = 0.2f;

  static ComponentParts Parts();
  void LateUpdate() override;
  void OnDestroyed() override;
  const std::vector<Vector3>& Points() const { return points_; }  // in the world, row by row

 private:
  struct Spring {
    std::size_t from, to;
    float length;
  };
  Vector3 RestOf(int column, int row) const;
  void Hang();
  void Move();
  void Pull();
  void KeepOut(Vector3& point) const;
  void Show();

  std::vector<Vector3> points_, before_;
  std::vector<Spring> springs_;
  Ref<Mesh> mesh_;
  Vector3 place_;
  float due_ = 0;
};

}  // namespace Engine
