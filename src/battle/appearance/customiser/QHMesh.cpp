/*
 * Finds the triangle of a skinned mesh that a picking ray meets. It bakes the mesh in its current
 * pose, moves the vertices into the ray's world space and tests the triangles in turn, keeping the
 * corners and bone weights of the nearest hit.
 */
#include "battle/appearance/customiser/QHMesh.h"

#include "core/util/MathEquation.h"

#include <limits>

bool QHMesh::Raycast(const Ray& ray, const SkinnedRenderer& renderer, HitMeshData& hitInfo) {
  hitInfo = {};
  if (!renderer.mesh) return false;
  const Mesh& mesh = *renderer.mesh;
  Mesh baked("Face");
  Bake(mesh, renderer.bones, *renderer.Host(), baked);
  const glm::mat4 toWorld = WorldMatrix(*renderer.Host());
  for (Vector3& vertex : baked.vertices) vertex = TransformPoint(toWorld, vertex);
  float best = std::numeric_limits<float>::max();
  for (std::size_t i = 0; i + 2 < baked.triangles.size(); i += 3) {
    const std::uint32_t* const corners = &baked.triangles[i];
    const Vector3 &p0 = baked.vertices[corners[0]], &p1 = baked.vertices[corners[1]], &p2 = baked.vertices[corners[2]];
    if (!MathEquation::DivisionSurface(p0, p1, p2)) continue;
    const Vector3 point = MathEquation::GetIntersection(p0, p1, p2, ray.origin, ray.direction);
    if (!MathEquation::IsInnerTriangle(p0, p1, p2, point)) continue;
    const float distance = Distance(point, ray.origin);
    if (distance >= best) continue;
    best = distance;
    hitInfo = {};
    hitInfo.SetHitPoint(p0, p1, p2);
    const auto weights = [&](int corner) {
      // The weights come from the source mesh by the baked mesh's indices, so both need the same
      // vertex order. A vertex without weights gets default ones instead of a read past the end.
      return corners[corner] < mesh.boneWeights.size() ? mesh.boneWeights[corners[corner]] : BoneWeights();
    };
    hitInfo.SetHitBoneWeight(weights(0), weights(1), weights(2));
  }
  return best < std::numeric_limits<float>::max();
}
