/*
 * Simulates a hanging sheet as a grid of points tied by springs and shows it as a mesh with two
 * sides. `LateUpdate` hangs it when it is new or was put elsewhere, runs the due steps of `Move`
 * and `Pull`, then builds the mesh in `Show`. Points live in the world, so the sheet lags behind
 * its object, while the top row is held to it. Rows follow each other in `points_`, which makes
 * the first `columns` points the held ones.
 */
#include "engine/physics/Cloth.h"

#include "engine/ComponentType.h"
#include "engine/Time.h"
#include "engine/assets/Asset.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"

#include <algorithm>

namespace Engine {

static constexpr float kStep = 1 / 60.f;

ComponentParts Cloth::Parts() {
  static constexpr Member fields[] =
      MEMBERS(Cloth, width, length, flare, curve, columns, rows, color, hem, bodyTop, bodyEnd, ground, bodyRadius);
  return {fields, {}};
}

void Cloth::OnDestroyed() { Destroy(Ref<Asset>(mesh_)); }

// In the object's own room.
Vector3 Cloth::RestOf(int column, int row) const {
  // From -1 at the first column to 1 at the last: of five columns, the third is at 0.
  const float side = static_cast<float>(column) / static_cast<float>(columns - 1) * 2 - 1;
  const float down = static_cast<float>(row) / static_cast<float>(rows - 1);
  // A width of 1 and a flare of 0.5 make the lowest row 1.5 wide. `curve` shifts both side edges
  // alike, as `side` is squared.
  return {side * (width + flare * down) / 2, -length * down, curve * side * side - 0.1f * length * down};
}

void Cloth::LateUpdate() {
  constexpr float kJump = 2;  // metres; whoever is put elsewhere doesn't drag it along
  // `RestOf` divides by one less than each of these.
  columns = std::max(columns, 2), rows = std::max(rows, 2);
  const float way = Distance(std::exchange(place_, Host()->Position()), Host()->Position());
  if (points_.empty() || way > kJump) Hang();
  // Steps of one length keep the motion alike at different frame rates: 0.02 seconds give one step
  // and leave 0.0033 for later. After a long frame at most four steps are made up, and the rest of
  // the time is dropped.
  for (due_ = std::min(due_ + Time().delta, 4 * kStep); due_ >= kStep; due_ -= kStep) {
    Move();
    // Each spring disturbs its neighbours, so several rounds are needed to bring them near their
    // lengths.
    for (int i = 0; i < 6; ++i) Pull();
  }
  // The object also moves in frames without a step, and the top row must not lag then.
  for (int i = 0; i < columns; ++i) points_[static_cast<std::size_t>(i)] = Host()->ToWorld(RestOf(i, 0));
  Show();
}

void Cloth::Hang() {
  points_.clear();
  springs_.clear();
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < columns; ++column) points_.push_back(Host()->ToWorld(RestOf(column, row)));
  }
  // Equal places mean no speed, so it starts at rest.
  before_ = points_;
  const auto tie = [this](int column, int row, int toColumn, int toRow) {
    // Ties over the border are dropped, so the loops below needn't treat edges apart.
    if (toColumn < 0 || toColumn >= columns || toRow >= rows) return;
    const auto from = static_cast<std::size_t>(row * columns + column);
    const auto to = static_cast<std::size_t>(toRow * columns + toColumn);
    springs_.push_back({from, to, Distance(points_[from], points_[to])});
  };
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < columns; ++column) {
      tie(column, row, column + 1, row);
      tie(column, row, column, row + 1);
      // The two diagonals keep the squares from shearing.
      tie(column, row, column + 1, row + 1);
      tie(column, row, column - 1, row + 1);
      tie(column, row, column, row + 2);  // it bends, but doesn't fold
    }
  }
}

void Cloth::Move() {
  constexpr float kKept = 0.96f;  // of its speed, against the air
  constexpr Vector3 kFall{0, -9.8f * kStep * kStep, 0};
  for (std::size_t i = 0; i < points_.size(); ++i) {
    // The way since the last step is the speed; nothing else stores it. Held points move here too,
    // and `Pull` puts them back.
    const Vector3 before = std::exchange(before_[i], points_[i]);
    points_[i] += (points_[i] - before) * kKept + kFall;
  }
}

void Cloth::Pull() {
  const auto held = static_cast<std::size_t>(columns);
  for (std::size_t i = 0; i < held; ++i) points_[i] = Host()->ToWorld(RestOf(static_cast<int>(i), 0));
  for (const Spring& spring : springs_) {
    Vector3 &from = points_[spring.from], &to = points_[spring.to];
    const Vector3 way = to - from;
    const float now = std::max(Length(way), 0.0001f);
    // A spring of length 1 drawn to 1.2 gives a change 0.2 long, of which two free ends take 0.1
    // each.
    const Vector3 change = way * ((now - spring.length) / now);
    if (spring.from < held && spring.to < held) continue;
    // Springs lead to the same row or a lower one, so when just one end is held it is `from`, and
    // `to` takes the whole change.
    const float part = spring.from < held ? 0 : 0.5f;
    from += change * part;
    to -= change * (1 - part);
  }
  // Comes after the springs, which may have drawn points into the body.
  for (std::size_t i = held; i < points_.size(); ++i) KeepOut(points_[i]);
}

void Cloth::KeepOut(Vector3& point) const {
  if (bodyTop && bodyEnd) {
    const Vector3 top = bodyTop->Position(), way = bodyEnd->Position() - top;
    // The nearest point between both ends, 0 at the top and 1 at the end. The lower limit avoids
    // dividing by 0 when they coincide.
    const float along = Clamp01(Dot(point - top, way) / std::max(Dot(way, way), 0.0001f));
    const Vector3 middle = top + way * along, out = point - middle;
    const float distance = Length(out), least = bodyRadius * Host()->Scale().y;
    // A point on the middle line has no way out to follow and stays.
    if (distance < least && distance > 0.0001f) point = middle + out * (least / distance);
  }
  if (ground) point.y = std::max(point.y, ground->Position().y + 0.02f);
}

// Two sides, so that it has an outline as everything else.
void Cloth::Show() {
  constexpr float kThick = 0.008f;
  if (!mesh_) {
    const Ref<MeshRenderer> renderer = Host()->GetOrAdd<MeshRenderer>();
    renderer->mesh = mesh_ = CreateAsset<Mesh>("Cloth");
    // Materials that were already set are kept.
    if (renderer->sharedMaterials.empty()) {
      renderer->sharedMaterials = {BuiltInMaterial("Character"), BuiltInMaterial("CharacterOutline")};
    }
  }
  mesh_->Clear();
  const auto at = [this](int column, int row) {
    // Beyond an edge the point at the edge itself answers, so the normals there come from one
    // neighbour instead of two.
    return Host()->ToLocal(
        points_[static_cast<std::size_t>(std::clamp(row, 0, rows - 1) * columns + std::clamp(column, 0, columns - 1))]);
  };
  for (const float side : {1.f, -1.f}) {
    const auto first = static_cast<std::uint32_t>(mesh_->vertices.size()), wide = static_cast<std::uint32_t>(columns);
    for (int row = 0; row < rows; ++row) {
      for (int column = 0; column < columns; ++column) {
        const Vector3 across = at(column + 1, row) - at(column - 1, row),
                      down = at(column, row + 1) - at(column, row - 1);
        const Vector3 normal = Normalize(Cross(across, down)) * side;
        const bool isHem = row == rows - 1 || column == 0 || column == columns - 1;
        // Both sides stand off from the points along their own normals, which makes the sheet
        // 0.016 thick in the object's room.
        mesh_->vertices.push_back(at(column, row) + normal * kThick);
        mesh_->normals.push_back(normal);
        mesh_->colors.push_back(isHem ? hem : color);
      }
    }
    for (std::uint32_t row = 0; row + 1 < static_cast<std::uint32_t>(rows); ++row) {
      for (std::uint32_t column = 0; column + 1 < wide; ++column) {
        // With three columns, row 1 and column 1 of the first side give a = 4 and b = 7; the
        // second side starts after all corners of the first.
        const std::uint32_t a = first + row * wide + column, b = a + wide;
        // The same two triangles the other way round, so that each side faces outwards.
        const std::uint32_t front[] = {a, a + 1, b, b, a + 1, b + 1}, back[] = {a, b, a + 1, a + 1, b, b + 1};
        mesh_->triangles.insert(mesh_->triangles.end(), side > 0 ? front : back, (side > 0 ? front : back) + 6);
      }
    }
  }
  mesh_->Changed();
}

}  // namespace Engine
