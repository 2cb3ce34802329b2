/*
 * Builds a wall mesh for collisions from a polygon's corners, when switched on and again whenever
 * the height or bottom changes. A change of the points or of the flip alone isn't noticed until
 * then.
 */
#include "battle/level/LevelBoundary.h"

#include "engine/physics/Collider.h"

ComponentParts LevelBoundary::Parts() {
  static constexpr Member fields[] = MEMBERS(LevelBoundary, height, bottom, pointList, isflippedNormal);
  return {fields};
}

void LevelBoundary::OnEnabled() {
  if (pointList.size() <= 3) pointList = {{-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}, {1, 0, -1}};
  Build();
}

void LevelBoundary::Update() {
  if (height != builtHeight_ || bottom != builtBottom_) Build();
}

void LevelBoundary::Build() {
  builtHeight_ = height;
  builtBottom_ = bottom;
  MeshCollider& wall = *Host()->GetOrAdd<MeshCollider>();
  wall.vertices.clear();
  wall.indices.clear();
  const auto count = static_cast<std::uint32_t>(pointList.size());
  // The lower corners come first, then the upper ones in the same order, so the corner above i is
  // i + count.
  for (const Vector3& point : pointList) wall.vertices.push_back({point.x, bottom, point.z});
  for (const Vector3& point : pointList) wall.vertices.push_back({point.x, height, point.z});
  const auto add = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
    if (isflippedNormal) std::swap(b, c);
    wall.indices.insert(wall.indices.end(), {a, b, c});
  };
  for (std::uint32_t point = 0; point < count; ++point) {
    // The remainder closes the ring: of 4 points, the last side gives (3, 7, 4) and (3, 4, 0).
    const std::uint32_t next = (point + 1) % count;
    add(point, count + point, count + next);
    add(point, count + next, next);
  }
  wall.Changed();
}
