/*
 * Draws a ribbon behind two moving points. While active, each LateUpdate samples both points, and
 * the stretch since the last sample is divided into pairs along a curve. The pairs then age, the
 * spent ones are dropped and the mesh is rebuilt from the rest. pairs_ holds what is drawn, oldest
 * first, while controls_ holds the last two real samples that shape the next stretch.
 */
#include "battle/appearance/TrailEffect.h"

#include "engine/Sound.h"
#include "engine/Time.h"
#include "engine/graphics/Renderer.h"

#include <algorithm>
#include <cmath>

void TrailPoint::Show(bool show) { SetEnabled(Host()->Get<Renderer>(), show); }

ComponentParts TrailEffect::Parts() {
  static constexpr Member fields[] = MEMBERS(TrailEffect, startPoint, endPoint, pointPairLifeTime, pointPairMaxCount,
                                             pointPairDivisionLength, curveCorrectionPower, color);
  return {fields};
}

void TrailEffect::SetIsActive(bool isActive) {
  if (isActive == isActive_) return;
  isActive_ = isActive;
  // A time of 0 means no limit: the trail then runs until it is switched off.
  remainActiveTime_ = 0;
  ClearTrail();
  if (!isActive) return;
  AddTrailPointPair();
  if (const Ref<AudioSource> swing = Host()->Get<AudioSource>()) swing->Play();
}

void TrailEffect::SetRemainActiveTime(float seconds) {
  SetIsActive(seconds > 0);
  // Set after SetIsActive, which clears the time when it switches the trail on. A trail that is
  // already active goes on unbroken with the new time.
  if (seconds > 0) remainActiveTime_ = seconds;
}

void TrailEffect::ClearTrail() {
  pairs_.clear();
  controls_.clear();
  UpdateTrailMesh();
}

// The mesh was created by this component, which therefore destroys it too.
void TrailEffect::OnDestroyed() { Destroy(mesh_); }

void TrailEffect::Update() { UpdateActiveTime(Time().delta); }

// Does the work of Update and LateUpdate in one call with a given time. A step of 0 adds no pair.
void TrailEffect::UpdateForEditor(float deltaTime) {
  UpdateActiveTime(deltaTime);
  if (deltaTime > 0 && isActive_) AddTrailPointPair();
  UpdateTrailPointPairs(deltaTime);
}

void TrailEffect::UpdateActiveTime(float delta) {
  if (remainActiveTime_ <= 0) return;
  remainActiveTime_ -= delta;
  if (remainActiveTime_ <= 0) SetIsActive(false);
}

void TrailEffect::LateUpdate() {
  if (isActive_) AddTrailPointPair();
  UpdateTrailPointPairs(Time().delta);
}

Vector3 OnTrailCurve(const Vector3& before, const Vector3& last, const Vector3& now, float part, float power) {
  // Only the second half of the curve is used, from 0.5 to 1, since the first half belongs to the
  // stretch before.
  const float along = 0.5f + 0.5f * part, correction = (1 - std::pow(part, power)) * 0.5f;
  const Vector3 curve = Lerp(Lerp(before, last, along), Lerp(last, now, along), along);
  // The bare curve misses the middle point, and the correction brings it back so that stretches
  // join. With 0, 2 and 2 at part 0, the curve gives 1.5 and the correction 0.5, together 2; at
  // part 1 the correction is gone and the result is the new point. A greater power keeps the
  // correction longer.
  return curve + (last - (before + now) * 0.5f) * correction;
}

void TrailEffect::AddTrailPointPair() {
  if (!startPoint || !endPoint) return;
  const TrailPointPair now{pointPairLifeTime, startPoint->Host()->Position(), endPoint->Host()->Position()};
  // A curve needs two earlier samples, so the first two are stored as they are.
  if (controls_.size() < 2) {
    pairs_.push_back(now);
    controls_.push_back(now);
    return;
  }
  const TrailPointPair before = controls_[0], last = controls_[1];
  const float way = std::max(Distance(last.startPoint, now.startPoint), Distance(last.endPoint, now.endPoint));
  const float pieces = way / std::max(pointPairDivisionLength, 0.001f);
  // The end that moved farther decides: a way of 0.55 with pieces of 0.1 gives 5. At least one
  // piece is made even when nothing moved.
  const int count = static_cast<int>(Clamp(pieces, 1, static_cast<float>(std::max(1, pointPairMaxCount))));
  // Begins at 1, because the previous call already stored the pair at part 0.
  for (int i = 1; i <= count; ++i) {
    const float part = static_cast<float>(i) / static_cast<float>(count);
    pairs_.push_back({Lerp(last.remainTime, pointPairLifeTime, part),
                      OnTrailCurve(before.startPoint, last.startPoint, now.startPoint, part, curveCorrectionPower),
                      OnTrailCurve(before.endPoint, last.endPoint, now.endPoint, part, curveCorrectionPower)});
  }
  controls_ = {last, now};
}

void TrailEffect::UpdateTrailPointPairs(float delta) {
  if (pairs_.empty()) return;
  const auto most = static_cast<std::size_t>(std::max(0, pointPairMaxCount));
  // The oldest are in front, so the excess goes from there.
  if (pairs_.size() > most) pairs_.erase(pairs_.begin(), pairs_.end() - static_cast<std::ptrdiff_t>(most));
  // The samples age too, because the next stretch blends its times from that of the last one. They
  // aren't removed, as the curve still needs them.
  for (auto* list : {&pairs_, &controls_}) {
    for (TrailPointPair& pair : *list) pair.remainTime -= delta;
  }
  std::erase_if(pairs_, [](const TrailPointPair& pair) { return pair.remainTime < 0; });
  UpdateTrailMesh();
}

// The oldest pair only bends the curve. The picture runs from 1 at the oldest end to 0 at the newest.
void TrailEffect::UpdateTrailMesh() {
  // One pair that isn't drawn and two that are: the least that makes a surface.
  constexpr std::size_t kLeast = 3;
  const bool isShown = pairs_.size() >= kLeast;
  if (!mesh_ && !isShown) return;
  const Ref<MeshRenderer> renderer = Host()->GetOrAdd<MeshRenderer>();
  if (!mesh_) {
    renderer->mesh = mesh_ = CreateAsset<Mesh>("TrailMesh");
    if (renderer->sharedMaterials.empty()) renderer->sharedMaterials = {BuiltInMaterial("Trail")};
    renderer->values.SetColor("color", color);
    renderer->castsShadows = false;
  }
  SetEnabled(renderer, isShown);
  if (!isShown) return;
  mesh_->Clear();
  // At least 1 here, so the division below is sound. With 5 pairs it is 3, and the drawn ones get
  // 1, 2/3, 1/3 and 0.
  const auto last = static_cast<float>(pairs_.size() - 2);
  for (std::size_t i = 1; i < pairs_.size(); ++i) {
    const float age = 1 - static_cast<float>(i - 1) / last;
    // Pairs are kept in world space so that the ribbon stays behind when the object moves; the
    // mesh needs them in the object's own space.
    mesh_->vertices.push_back(Host()->ToLocal(pairs_[i].startPoint));
    mesh_->vertices.push_back(Host()->ToLocal(pairs_[i].endPoint));
    mesh_->uvs.push_back({age, 0});
    mesh_->uvs.push_back({age, 1});
    if (i == 1) continue;
    // The first corner of the pair before. For i = 3 it is 2, and the triangles are 2, 4, 3 and 3,
    // 4, 5.
    const auto at = static_cast<std::uint32_t>(2 * (i - 2));
    for (const std::uint32_t corner : {0u, 2u, 1u, 1u, 2u, 3u}) mesh_->triangles.push_back(at + corner);
  }
  mesh_->Changed();
}
