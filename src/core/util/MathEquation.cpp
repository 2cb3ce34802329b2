/*
 * Answers questions about one triangle with cross and dot products: where a line meets its plane,
 * whether a point is inside, and whether it faces the camera.
 */
#include "core/util/MathEquation.h"

#include "engine/SceneObject.h"

namespace {

// Whether p lies between the two edges that leave `corner`.
bool IsBetweenEdges(const Vector3& corner, const Vector3& end1, const Vector3& end2, const Vector3& p) {
  const Vector3 toPoint = p - corner;
  return Dot(Cross(end1 - corner, toPoint), Cross(toPoint, end2 - corner)) > 0;
}

}  // namespace

Vector3 MathEquation::GetIntersection(const Vector3& p0, const Vector3& p1, const Vector3& p2, const Vector3& linePos,
                                      const Vector3& lineDir) {
  // Its length and sign cancel out below, so it needs no normalizing.
  const Vector3 normal = Cross(p1 - p0, p2 - p1);
  return linePos + lineDir * Dot((p0 - linePos) / Dot(lineDir, normal), normal);
}

bool MathEquation::IsInnerTriangle(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& p) {
  // One corner's test also passes in the angle opposite to it; within the plane, just the inside
  // passes all three.
  return IsBetweenEdges(a, b, c, p) && IsBetweenEdges(b, a, c, p) && IsBetweenEdges(c, b, a, p);
}

bool MathEquation::DivisionSurface(const Vector3& p0, const Vector3& p1, const Vector3& p2) {
  const Ref<SceneObject> camera = FindObjectByTag("MainCamera");
  // Compares with the view direction, not the camera's position. Swapping two corners reverses the
  // normal.
  return camera && Dot(Cross(p1 - p0, p2 - p0), -camera->Forward()) > 0;
}
