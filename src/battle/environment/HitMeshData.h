#pragma once
#include "engine/graphics/Mesh.h"

#include <array>
#include <vector>

// Where a ray met a skinned mesh: the triangle, and the bones that move it.
struct HitMeshData {
  struct BoneData {
    int boneIndex = 0;
    float boneWeight = 0;
  };

  std::array<Vector3, 3> hitPos;
  std::array<int, 3> boneWeightIndex{};
  std::array<BoneWeights, 3> hitBoneWeight;
  // The strongest first. Each triangle adds its own, so after a search it also has those of others that were hit.
  std::vector<BoneData> HitBoneDataList;

  void SetHitPoint(const Vector3& p0, const Vector3& p1, const Vector3& p2) { hitPos = {p0, p1, p2}; }
  void SetBoneWeightIndex(int b0, int b1, int b2) { boneWeightIndex = {b0, b1, b2}; }
  void SetHitBoneWeight(const BoneWeights& bw0, const BoneWeights& bw1, const BoneWeights& bw2);
  void Set_HitBoneIndex_byMaxWeightSort();
};
