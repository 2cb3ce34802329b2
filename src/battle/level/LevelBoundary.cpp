#include "battle/level/LevelBoundary.h"

ComponentParts LevelBoundary::Parts() {
  static constexpr Member fields[] = {MEMBER(LevelBoundary, height), MEMBER(LevelBoundary, bottom),
                                      MEMBER(LevelBoundary, pointList), MEMBER(LevelBoundary, isflippedNormal)};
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
  vertices_.clear();
  triangles_.clear();
  const int count = static_cast<int>(pointList.size());
  for (const Vector3& point : pointList) vertices_.push_back({point.x, bottom, point.z});
  for (const Vector3& point : pointList) vertices_.push_back({point.x, height, point.z});
  const auto add = [this](int a, int b, int c) {
    if (isflippedNormal) std::swap(b, c);
    triangles_.insert(triangles_.end(), {a, b, c});
  };
  for (int point = 0; point < count; ++point) {
    const int next = (point + 1) % count;
    add(point, count + point, count + next);
    add(point, count + next, next);
  }
}
