/*
 * Flattens the bone weights of a triangle's three corners into one list, sorted so that the bone
 * with the greatest single weight comes first.
 */
#include "battle/environment/HitMeshData.h"

#include <algorithm>

void HitMeshData::SetHitBoneWeight(const BoneWeights& bw0, const BoneWeights& bw1, const BoneWeights& bw2) {
  hitBoneWeight = {bw0, bw1, bw2};
  Set_HitBoneIndex_byMaxWeightSort();
}

void HitMeshData::Set_HitBoneIndex_byMaxWeightSort() {
  // Each call adds twelve entries, also for weights of zero; a bone that moves several corners
  // appears several times, and its weights aren't summed.
  for (const BoneWeights& corner : hitBoneWeight) {
    for (std::size_t i = 0; i < 4; ++i) HitBoneDataList.push_back({corner.bones[i], corner.weights[i]});
  }
  std::ranges::stable_sort(HitBoneDataList, std::greater(), &BoneData::boneWeight);
}
