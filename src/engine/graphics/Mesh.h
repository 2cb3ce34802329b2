#pragma once
#include "engine/Math.h"
#include "engine/assets/Asset.h"

#include <array>
#include <cstdint>
#include <glm/glm.hpp>
#include <span>
#include <vector>

namespace Engine {

class SceneObject;

// Which bones move a corner, and how much; the weights make 1 together.
struct BoneWeights {
  std::array<std::uint8_t, 4> bones{};
  std::array<float, 4> weights{};
};

// A surface of triangles. Normals, uvs, colours and weights are empty, or one for each corner. Code may build or change
// one at any time, and then calls `Changed`.
class Mesh : public Asset {
 public:
  using Asset::Asset;

  std::vector<Vector3> vertices, normals;
  std::vector<Vector2> uvs, lightmapUvs;
  std::vector<Color> colors;
  std::vector<std::uint32_t> triangles;  // three corners each, clockwise where one looks at the front
  std::vector<BoneWeights> boneWeights;
  std::vector<glm::mat4> bindPoses;  // for each bone: from the mesh to the bone at rest

  // Of all corners. Whoever knows better sets them after `Changed`.
  Bounds bounds;

  // Measures the bounds anew, and has the back end take the new content.
  void Changed();
  std::uint32_t Version() const { return version_; }
  void Clear();

  // Adds the triangles of another mesh, each corner moved by `place`. What either of the two lacks is dropped.
  void Add(const Mesh& other, const glm::mat4& place);

 private:
  std::uint32_t version_ = 0;
};

// From the object's own room to the world.
glm::mat4 WorldMatrix(const SceneObject& object);
inline Vector3 TransformPoint(const glm::mat4& by, const Vector3& p) {
  const glm::vec4 moved = by * glm::vec4(p.x, p.y, p.z, 1);
  return {moved.x, moved.y, moved.z};
}
inline Vector3 TransformDirection(const glm::mat4& by, const Vector3& d) {
  const glm::vec4 moved = by * glm::vec4(d.x, d.y, d.z, 0);
  return {moved.x, moved.y, moved.z};
}

// Where the bones hold a mesh now, in the room of `host`: a plain mesh. A missing bone leaves its corners at rest.
void Bake(const Mesh& mesh, std::span<const Ref<SceneObject>> bones, const SceneObject& host, Mesh& to);

}  // namespace Engine
