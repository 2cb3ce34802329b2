/*
 * Moves a strip of cloth as a list of cross-sections, the oldest first, and builds its mesh anew
 * from them. Update measures the host's speed and from it picks streaming or hanging; LateUpdate
 * then adds cross-sections, trims the list at its old end, draws the rest towards a hanging shape
 * and writes the mesh. ResetTrail has to fill the list first, since LateUpdate returns on an empty
 * one. Places are kept in world space, so the cloth stays behind when the host moves, and become
 * local just for the mesh.
 */
#include "battle/appearance/TrailMuffler.h"

#include "engine/Time.h"

#include <algorithm>
#include <cmath>

ComponentParts TrailMuffler::Parts() {
  static constexpr Member fields[] = MEMBERS(
      TrailMuffler, trailPoints, mufflerSkinRenderer, inversedVerticalOrder, inversedHorizontalOrder,
      fixInversedHorizontalEnd, pointPairCount, pointPairDivisionLength, curveCorrectionPower, inversedTriangleWinding,
      trailModeBaseVelocity, trailModeBlendPower, motionModeBlendPower, shrinkTime, shrinkSpeed, shrinkStopLengthRatio,
      mufflerWidth, mufflerLength, sinWidthFrequency, sinWidthHeightRatio, sinWidthIntensity);
  return {fields};
}

TrailMuffler::Section TrailMuffler::Now() const {
  Section section;
  for (const Ref<TrailPoint>& point : trailPoints) {
    if (point) section.push_back(point->Host()->Position());
  }
  return section;
}

// The largest side of the host's scale. The lower bound keeps AddSections from dividing by zero
// when the host is scaled to nothing.
float TrailMuffler::Size() const {
  const Vector3 scale = Host()->Scale();
  return std::max({0.001f, scale.x, scale.y, scale.z});
}

// Starts with all cross-sections lying on the trail points; Hang or HangAsSkin spreads them from
// there. Fewer than two points leave the list empty, otherwise it holds at least two sections,
// which Pull needs for its division.
void TrailMuffler::ResetTrail() {
  place_ = Host()->Position();
  before_ = last_ = Now();
  sections_.assign(last_.size() < 2 ? 0 : static_cast<std::size_t>(std::max(2, pointPairCount)), last_);
}

// The cloth gets one more second to settle, after which both updates stop and the mesh keeps its
// last shape.
void TrailMuffler::SetDeathMode(bool isDeathMode) {
  isDeathMode_ = isDeathMode;
  deathSeconds_ = 1;
}

// `last_` takes a copy before the section itself is moved into the list; the other order would
// store an emptied one.
void TrailMuffler::Add(Section section) {
  before_ = std::exchange(last_, section);
  sections_.push_back(std::move(section));
}

void TrailMuffler::Update() { UpdateTrailMuffler(Time().delta); }

void TrailMuffler::LateUpdate() { LateUpdateTrailMuffler(Time().delta); }

void TrailMuffler::UpdateForEditor(float deltaTime) {
  UpdateTrailMuffler(deltaTime);
  LateUpdateTrailMuffler(deltaTime);
}

void TrailMuffler::UpdateTrailMuffler(float delta) {
  // The place is taken over even in a frame without time, so that a move made then isn't counted
  // as speed later.
  const Vector3 way = Host()->Position() - std::exchange(place_, Host()->Position());
  if (delta <= 0) return;
  // Relative to size: at scale 1 and a base velocity of 2, a way of 0.05 in 0.02 seconds is 2.5
  // and streams.
  const bool isFast = Length(way) / delta > Size() * trailModeBaseVelocity;
  // True just in the frame where streaming ends, which starts the shrinking once.
  if (std::exchange(isTrailMode_, isFast) && !isFast) {
    shrinkSeconds_ = shrinkTime;
    sinceSection_ = 0;
  }
  if (isDeathMode_ && isTrailMode_) deathSeconds_ = shrinkTime;
  if (isDeathMode_ && deathSeconds_ <= 0) return;
  if (isDeathMode_) deathSeconds_ -= delta;
  swayTime_ += delta;
}

void TrailMuffler::LateUpdateTrailMuffler(float delta) {
  if (delta <= 0 || sections_.empty() || (isDeathMode_ && deathSeconds_ <= 0)) return;
  isTrailMode_ ? AddSections() : Shrink(delta);
  const auto most = static_cast<std::size_t>(std::max(2, pointPairCount));
  // The surplus goes from the front, where the oldest are.
  if (sections_.size() > most) sections_.erase(sections_.begin(), sections_.end() - static_cast<std::ptrdiff_t>(most));
  float blend = (isTrailMode_ ? trailModeBlendPower : motionModeBlendPower) * delta;
  // Right after streaming the pull is 0 and grows as the shrink time runs out: with 0.25 of 1
  // second left it has 0.75 of its strength.
  if (shrinkTime > 0) blend *= (shrinkTime - shrinkSeconds_) / shrinkTime;
  mufflerSkinRenderer ? HangAsSkin(Clamp01(blend)) : Hang(Clamp01(blend));
  UpdateMesh();
}

void TrailMuffler::AddSections() {
  const Section now = Now(), before = before_, last = last_;
  if (now.size() != last.size()) return;
  const float way = std::max(Distance(last[0], now[0]), Distance(last[1], now[1]));
  const float pieces = way / (Size() * std::max(0.001f, pointPairDivisionLength));
  // A way of 0.23 at size 1 and a division length of 0.05 gives 4.6, cut to 4 pieces: three
  // sections on the curve and the measured one.
  const int count = static_cast<int>(Clamp(pieces, 1, static_cast<float>(std::max(1, pointPairCount))));
  for (int i = 1; i < count; ++i) {
    const float part = static_cast<float>(i) / static_cast<float>(count);
    Section section;
    for (std::size_t k = 0; k < now.size(); ++k)
      section.push_back(OnTrailCurve(before[k], last[k], now[k], part, curveCorrectionPower));
    sections_.push_back(std::move(section));
  }
  // Just the measured section passes through Add. The ones in between go straight into the list,
  // so that the next curve is bent by real places.
  Add(now);
}

// New cross-sections where it hangs push the oldest off its end.
void TrailMuffler::Shrink(float delta) {
  if (shrinkSeconds_ <= 0) return;
  shrinkSeconds_ = std::max(0.f, shrinkSeconds_ - delta);
  if (shrinkSpeed <= 0) return;
  sinceSection_ += delta;
  // A shrink speed of 3 means one section in 1/90 second, so about three in a frame of 1/30. The
  // remainder stays in `sinceSection_` for the next frame.
  for (const float interval = 1 / (shrinkSpeed * 30); sinceSection_ > interval; sinceSection_ -= interval) Add(Now());
  const std::size_t middle = trailPoints.size() / 2;
  float length = 0;
  for (std::size_t i = 1; i < sections_.size(); ++i) length += Distance(sections_[i - 1][middle], sections_[i][middle]);
  // With the default values and size 1 it stops at a length of 2.25, measured along the middle
  // point. Zero seconds also give the blend its full strength.
  if (length <= shrinkStopLengthRatio * mufflerLength * Size()) shrinkSeconds_ = 0;
}

// The newest ones follow almost at once, the others ease in.
float TrailMuffler::Pull(float blend, std::size_t section) const {
  if (isTrailMode_) return blend;
  const float place = static_cast<float>(section) / static_cast<float>(sections_.size() - 1);
  // The tenth power leaves the middle of the cloth almost at `blend` (it adds about 0.001), adds
  // about a third at 0.9 and reaches 1 at the newest section.
  return blend + (1 - blend) * std::pow(place, 10.f);
}

// A sheet that hangs down, with a wave along it and one across.
void TrailMuffler::Hang(float blend) {
  const std::size_t last = sections_.size() - 1;
  sections_[last] = Now();
  for (std::size_t j = 0; j < last; ++j) {
    const float place = static_cast<float>(j) / static_cast<float>(last), down = 1 - place;
    const float along = std::sin(10 * place + 10 * swayTime_), pull = Pull(blend, j);
    // A height ratio of 0 gives the cross wave its full reach everywhere; a ratio of 1 lets it
    // grow from nothing at the body to full at the loose end.
    const float reach = Clamp01(down + 1 - sinWidthHeightRatio) * sinWidthIntensity;
    Section& section = sections_[j];
    for (std::size_t i = 0; i < section.size(); ++i) {
      const float side = static_cast<float>(i) / static_cast<float>(section.size() - 1);
      const float across = std::sin(3 * side * sinWidthFrequency + 10 * swayTime_);
      const Vector3 rest{(side - 0.5f) * mufflerWidth, -down * mufflerLength, 0.25f * down * (along + across * reach)};
      section[i] = Lerp(section[i], Host()->ToWorld(rest), pull);
    }
  }
}

void TrailMuffler::HangAsSkin(float blend) {
  if (!mufflerSkinRenderer->mesh) return;
  if (!skin_) skin_ = CreateAsset<Mesh>("MufflerSkin");
  Bake(*mufflerSkinRenderer->mesh, mufflerSkinRenderer->bones, *mufflerSkinRenderer->Host(), *skin_);
  const auto corners = std::ssize(skin_->vertices);
  // Walks the baked vertices from one end while the sections go from newest to oldest, so the
  // vertex order of the mesh has to match the rows of points.
  std::ptrdiff_t corner = inversedVerticalOrder ? 0 : corners - 1;
  for (std::size_t j = sections_.size(); j-- > 0;) {
    Section& section = sections_[j];
    for (std::size_t i = 0; i < section.size(); ++i) {
      if (corner < 0 || corner >= corners) return;
      std::size_t to = inversedHorizontalOrder ? i : section.size() - 1 - i;
      // Swaps the last two places of a row: of five points, 3 becomes 4 and 4 becomes 3.
      if (fixInversedHorizontalEnd && to + 2 >= section.size()) to = 2 * section.size() - 3 - to;
      const Vector3 rest = mufflerSkinRenderer->Host()->ToWorld(skin_->vertices[static_cast<std::size_t>(corner)]);
      section[to] = Lerp(section[to], rest, Pull(blend, j));
      corner += inversedVerticalOrder ? 1 : -1;
    }
  }
}

// The oldest cross-section only bends the curve.
void TrailMuffler::UpdateMesh() {
  if (!mesh_) {
    const Ref<MeshRenderer> renderer = Host()->GetOrAdd<MeshRenderer>();
    renderer->mesh = mesh_ = CreateAsset<Mesh>("TrailMesh");
    if (renderer->sharedMaterials.empty()) renderer->sharedMaterials = {BuiltInMaterial("Character")};
  }
  mesh_->Clear();
  const std::size_t wide = last_.size(), rows = sections_.size() - 1;
  for (std::size_t row = 0; row < rows; ++row) {
    for (std::size_t i = 0; i < wide; ++i) {
      mesh_->vertices.push_back(Host()->ToLocal(sections_[row + 1][i]));
      mesh_->uvs.push_back({static_cast<float>(i) / static_cast<float>(wide - 1),
                            static_cast<float>(row) / static_cast<float>(std::max<std::size_t>(1, rows - 1))});
    }
  }
  mesh_->normals.assign(mesh_->vertices.size(), {});
  for (std::size_t row = 0; row + 1 < rows; ++row) {
    for (std::size_t i = 0; i + 1 < wide; ++i) {
      const auto a = static_cast<std::uint32_t>(row * wide + i), b = static_cast<std::uint32_t>(a + wide);
      // Two triangles for each cell. With three points across, the first cell of row 1 has a = 3
      // and b = 6, which gives 3, 6, 4 and 4, 6, 7.
      std::uint32_t corners[] = {a, b, a + 1, a + 1, b, b + 1};
      if (inversedTriangleWinding) std::swap(corners[1], corners[2]), std::swap(corners[4], corners[5]);
      mesh_->triangles.insert(mesh_->triangles.end(), std::begin(corners), std::end(corners));
    }
  }
  for (std::size_t i = 0; i + 2 < mesh_->triangles.size(); i += 3) {
    const std::uint32_t* of = &mesh_->triangles[i];
    const auto& at = mesh_->vertices;
    const Vector3 normal = Cross(at[of[1]] - at[of[0]], at[of[2]] - at[of[0]]);
    // The cross product isn't normalized yet, so larger triangles weigh more in the normal of a
    // shared corner.
    for (int k = 0; k < 3; ++k) mesh_->normals[of[k]] += normal;
  }
  for (Vector3& normal : mesh_->normals) normal = Normalize(normal);
  mesh_->Changed();
}
