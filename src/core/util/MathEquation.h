#pragma once
#include "engine/Math.h"

// Triangles of a character's mesh.
namespace MathEquation {

// Where a line meets the triangle's plane. For a line along the plane the result is no usable point.
Vector3 GetIntersection(const Vector3& p0, const Vector3& p1, const Vector3& p2, const Vector3& linePos,
                        const Vector3& lineDir);
// Edges and corners are outside.
bool IsInnerTriangle(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& p);
// Whether the triangle faces the main camera; false without one.
bool DivisionSurface(const Vector3& p0, const Vector3& p1, const Vector3& p2);

}  // namespace MathEquation
