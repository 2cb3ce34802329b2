/*
 * Joins, clears and poses triangle meshes on the processor. Each of these ends in `Changed`, which
 * measures the bounds and raises the version. `Bake` takes matrices from `WorldMatrix`, makes one
 * move for each bone and blends these by weight for each corner.
 */
#include "engine/graphics/Mesh.h"

#include "engine/SceneObject.h"

#include <glm/gtc/quaternion.hpp>

namespace Engine {

void Mesh::Changed() {
  // Raised for an empty mesh too, so that clearing also counts as a change.
  ++version_;
  bounds = {};
  if (vertices.empty()) return;
  bounds = {vertices[0], vertices[0]};
  for (const Vector3& vertex : vertices) bounds.Enclose({vertex, vertex});
}

void Mesh::Clear() {
  vertices.clear(), normals.clear(), uvs.clear(), lightmapUvs.clear(), colors.clear();
  triangles.clear(), boneWeights.clear(), bindPoses.clear();
  Changed();
}

template <class T>
static void AddAll(std::vector<T>& to, const std::vector<T>& from, std::size_t before) {
  // A list covers all corners or none: where 100 corners had no normals, 0 differs from 100, and
  // the other mesh's normals are left out.
  if (to.size() != before || from.empty()) {
    to.clear();
  } else {
    to.insert(to.end(), from.begin(), from.end());
  }
}

void Mesh::Add(const Mesh& other, const glm::mat4& place) {
  const std::size_t before = vertices.size();
  for (const Vector3& vertex : other.vertices) vertices.push_back(TransformPoint(place, vertex));
  AddAll(normals, other.normals, before);
  // Starts at the added corners; where the normals were dropped, the list is empty and nothing
  // runs.
  for (std::size_t i = before; i < normals.size(); ++i) normals[i] = Normalize(TransformDirection(place, normals[i]));
  AddAll(uvs, other.uvs, before);
  AddAll(lightmapUvs, other.lightmapUvs, before);
  AddAll(colors, other.colors, before);
  boneWeights.clear(), bindPoses.clear();
  for (const std::uint32_t corner : other.triangles) triangles.push_back(static_cast<std::uint32_t>(before) + corner);
  Changed();
}

glm::mat4 WorldMatrix(const SceneObject& object) {
  const Quaternion& q = object.LocalRotation();
  const Vector3 &p = object.LocalPosition(), &s = object.LocalScale();
  glm::mat4 own = glm::mat4_cast(glm::quat(q.w, q.x, q.y, q.z));
  // Scaling the columns scales along the object's own axes, before the turn.
  own[0] *= s.x, own[1] *= s.y, own[2] *= s.z;
  own[3] = {p.x, p.y, p.z, 1};
  const Ref<SceneObject> parent = object.Parent();
  return parent ? WorldMatrix(*parent) * own : own;
}

void Bake(const Mesh& mesh, std::span<const Ref<SceneObject>> bones, const SceneObject& host, Mesh& to) {
  const glm::mat4 toHost = glm::inverse(WorldMatrix(host));
  std::vector<glm::mat4> moves(mesh.bindPoses.size(), glm::mat4(1));
  for (std::size_t i = 0; i < moves.size() && i < bones.size(); ++i) {
    if (bones[i]) moves[i] = toHost * WorldMatrix(*bones[i]) * mesh.bindPoses[i];
  }
  // Empties `to` before the copying, so it must be another mesh than `mesh`.
  to.Clear();
  to.uvs = mesh.uvs, to.colors = mesh.colors, to.triangles = mesh.triangles;
  to.vertices = mesh.vertices, to.normals = mesh.normals;
  for (std::size_t i = 0; i < mesh.boneWeights.size() && i < to.vertices.size(); ++i) {
    const BoneWeights& of = mesh.boneWeights[i];
    glm::mat4 move(0);
    for (std::size_t k = 0; k < of.bones.size(); ++k) {
      // Weights of 0 and bones without a bind pose add nothing.
      if (of.weights[k] > 0 && of.bones[k] < moves.size()) move += moves[of.bones[k]] * of.weights[k];
    }
    to.vertices[i] = TransformPoint(move, to.vertices[i]);
    if (i < to.normals.size()) to.normals[i] = Normalize(TransformDirection(move, to.normals[i]));
  }
  to.Changed();
}

}  // namespace Engine
