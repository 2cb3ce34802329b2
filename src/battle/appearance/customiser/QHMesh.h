#pragma once
#include "battle/environment/HitMeshData.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Renderer.h"

struct QHMesh {
  // The nearest triangle of the mesh, as its bones hold it now, that the ray's line meets and that faces the main
  // camera. For single touches: it walks through the whole mesh.
  static bool Raycast(const Ray& ray, const SkinnedRenderer& renderer, HitMeshData& hitInfo);
};
