/*
 * Runs a smooth curve through a list of control points and places objects along it. GetTrackerData
 * turns a share of the whole path into a piece and a part of that piece, and from these works out
 * a place and a turn. PathFollower::Place adds the offsets in that moving frame and writes the
 * result to its own object. One follower acts when its percentage or its path changes; the other
 * drives its percentage by speed and keeps a flag up until it has a path to stand on. The editing
 * methods change the list and then number the points anew.
 */
#include "battle/animation/SplinePath.h"

#include "engine/Time.h"

#include <algorithm>
#include <fmt/format.h>

static constexpr Vector3 kUp{0, 1, 0};

ComponentParts SplinePath::Parts() {
  static constexpr Member fields[] = MEMBERS(SplinePath, controlPoints, flipTangent);
  return {fields};
}

void SplinePath::Update() {
  // Points that are gone must leave the list: PlaceOf gives zero for them, which would pull the
  // curve to the origin.
  std::erase_if(controlPoints, [](const Point& point) { return !point; });
}

// Through b and c, as a and d have it.
static Vector3 Curve(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, float t) {
  // A Catmull-Rom curve: t = 0 gives b, t = 1 gives c, and the slope at b is (c - a) / 2, so
  // neighbouring pieces meet without a corner.
  return (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) * 0.5f;
}

Vector3 SplinePath::PlaceOf(int index) const {
  // An index beyond an end means the end point itself, which gives the first and last pieces the
  // four points that Curve needs. The list must not be empty.
  const auto& point =
      controlPoints[static_cast<std::size_t>(Clamp(index, 0, static_cast<int>(controlPoints.size()) - 1))];
  return point ? point->Host()->Position() : Vector3{};
}

Vector3 SplinePath::CalcPositionAtTimeMod(float t, int segidx) const {
  if (segidx < 0 || segidx + 1 >= static_cast<int>(controlPoints.size())) return {};
  return Curve(PlaceOf(segidx - 1), PlaceOf(segidx), PlaceOf(segidx + 1), PlaceOf(segidx + 2), t);
}

Vector3 SplinePath::CalcPositionAtTime(float t, int segidx) const {
  // Here segidx is the first of the four points, and the curve runs between the middle two. With
  // five points only 0 and 1 are valid, and 0 runs from point 1 to point 2.
  if (segidx < 0 || segidx + 3 >= static_cast<int>(controlPoints.size())) return {};
  return Curve(PlaceOf(segidx), PlaceOf(segidx + 1), PlaceOf(segidx + 2), PlaceOf(segidx + 3), t);
}

void SplinePath::GetTrackerData(float time, Vector3& position, Quaternion& rotation, bool useFixedUpVector) const {
  if (controlPoints.empty()) return;
  // A single point has a place but no way, so the rotation stays as the caller gave it.
  if (controlPoints.size() == 1) {
    position = PlaceOf(0);
    return;
  }
  const int pieces = static_cast<int>(controlPoints.size()) - 1;
  const float along = Clamp01(time) * static_cast<float>(pieces);
  // With five points, time 0.6 gives along = 2.4, which is piece 2 and part 0.4. At time 1 along
  // is 4, and the minimum keeps that on piece 3 with part 1.
  const int piece = std::min(static_cast<int>(along), pieces - 1);
  const float part = along - static_cast<float>(piece);
  position = CalcPositionAtTimeMod(part, piece);
  // The way comes from a place 0.1 earlier on the same piece. Near its start t is negative there,
  // and the cubic just goes on backwards, so no earlier piece is needed.
  const Vector3 way = position - CalcPositionAtTimeMod(part - 0.1f, piece);
  Vector3 up = kUp;
  if (!useFixedUpVector) {
    const auto upOf = [this](int index) {
      const Point& point = controlPoints[static_cast<std::size_t>(index)];
      return point ? point->Host()->Up() : kUp;
    };
    up = Slerp(upOf(piece), upOf(piece + 1), part);
  }
  rotation = LookRotation(flipTangent ? -way : way, rotation, up);
}

void SplinePath::AddControlPoint(const Point& point) {
  controlPoints.push_back(point);
  UpdateControlPointNames();
}

void SplinePath::AddControlPoint() {
  if (controlPoints.empty()) return AddControlPoint(MakePoint(Host()->Position()));
  AddNext(controlPoints.back());
}

void SplinePath::RemoveControlPoint(const Point& point) {
  const auto found = std::ranges::find(controlPoints, point);
  // This only takes the point off the list; its object stays in the scene.
  if (found != controlPoints.end()) controlPoints.erase(found);
  UpdateControlPointNames();
}

SplinePath::Point SplinePath::Neighbour(const Point& point, int step) const {
  // Fewer than two points give null. A point with no neighbour on that side, or one that isn't on
  // the path, gives itself back.
  if (!ValidateCount()) return nullptr;
  const auto found = std::ranges::find(controlPoints, point);
  if (found == controlPoints.end()) return point;
  const auto at = found - controlPoints.begin() + step;
  return at < 0 || at >= std::ssize(controlPoints) ? point : controlPoints[static_cast<std::size_t>(at)];
}

SplinePath::Point SplinePath::MakePoint(const Vector3& place) {
  const Ref<SceneObject> object = SceneObject::Create("ControlPoint", Host());
  object->SetLayer(Host()->Layer());
  object->SetPosition(place);
  return object->Add<SplinePathControlPoint>();
}

void SplinePath::Insert(const Point& point, int after) {
  const auto found = std::ranges::find(controlPoints, point);
  if (found == controlPoints.end()) return;
  // With four points, adding after index 1 gives at = 2, halfway along piece 1. Beyond either end
  // there is no piece, so the new point lies on the given one.
  const int at = static_cast<int>(found - controlPoints.begin()) + after;
  const bool isBetween = at > 0 && at < static_cast<int>(controlPoints.size());
  const Vector3 place = isBetween ? CalcPositionAtTimeMod(0.5f, at - 1) : point->Host()->Position();
  controlPoints.insert(controlPoints.begin() + at, MakePoint(place));
  UpdateControlPointNames();
}

void SplinePath::UpdateControlPointNames() {
  for (std::size_t i = 0; i < controlPoints.size(); ++i) {
    if (controlPoints[i]) controlPoints[i]->Host()->SetName(fmt::format("ControlPoint{}", i));
  }
}

// ---- Who follows a path

ComponentParts PathFollower::Parts() {
  static constexpr Member fields[] = MEMBERS(PathFollower, targetSplinePath, useRotationBasedTangent, useFixedUpVector,
                                             offsetPosition, offsetRotation);
  return {fields};
}

bool PathFollower::Place(float percentage) const {
  if (!targetSplinePath) return false;
  // A path without points counts as done though nothing moves, so a caller that waits for a path
  // stops trying.
  if (targetSplinePath->controlPoints.empty()) return true;
  Vector3 place;
  Quaternion rotation;
  targetSplinePath->GetTrackerData(percentage * 0.01f, place, rotation, useFixedUpVector);
  // The offset turns with the path even where the object itself doesn't.
  Host()->SetPosition(place + rotation * offsetPosition);
  if (useRotationBasedTangent) Host()->SetRotation(rotation * FromEuler(offsetRotation));
  return true;
}

ComponentParts SplinePathConstraint::Parts() {
  static constexpr Member fields[] = MEMBERS(SplinePathConstraint, percentage);
  return {fields};
}

void SplinePathConstraint::OnEnabled() {
  // Notes the present values without placing anything, so enabling alone doesn't move the object;
  // Update waits for the next change.
  seenPercentage_ = percentage;
  seenPath_ = targetSplinePath;
}

void SplinePathConstraint::Update() {
  if (percentage == seenPercentage_ && targetSplinePath == seenPath_) return;
  OnEnabled();
  UpdateConstraint();
}

ComponentParts SimpleSplinePathConstraint::Parts() {
  static constexpr Member fields[] = MEMBERS(SimpleSplinePathConstraint, initialSpeed, acceleration);
  return {fields};
}

void SimpleSplinePathConstraint::OnEnabled() {
  // The speed begins anew but the percentage is kept; Restart sets both back.
  speed_ = initialSpeed;
  seenPath_ = targetSplinePath;
}

void SimpleSplinePathConstraint::SetPercentage(float percentage) {
  isNeedToUpdate_ |= std::exchange(percentage_, percentage) != percentage;
}

void SimpleSplinePathConstraint::UpdatePercentage(float deltaTime) {
  // Speed changes first, then the place. At speed 0.5 without acceleration, 0.1 seconds add 5
  // percent. The number may grow past 100: GetTrackerData clamps it, which is what holds the
  // object at the end.
  speed_ += deltaTime * acceleration;
  SetPercentage(percentage_ + deltaTime * speed_ * 100);
}

void SimpleSplinePathConstraint::Simulate(float deltaTime) {
  UpdatePercentage(deltaTime);
  isNeedToUpdate_ = !Place(percentage_);
}

void SimpleSplinePathConstraint::Restart() {
  speed_ = initialSpeed;
  SetPercentage(0);
}

void SimpleSplinePathConstraint::Update() {
  UpdatePercentage(Time().delta);
  // A new path needs placing even at an unchanged percentage. Without a path Place fails, and the
  // flag stays up for the next frame.
  isNeedToUpdate_ |= std::exchange(seenPath_, targetSplinePath) != targetSplinePath;
  if (isNeedToUpdate_) isNeedToUpdate_ = !Place(percentage_);
}
