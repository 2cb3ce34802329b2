#pragma once
#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <vector>

// A point of a path: its object's place, and its own way up.
class SplinePathControlPoint : public Component {};

// A smooth curve through its control points. All pieces take the same time, however long they are.
class SplinePath : public Component {
 public:
  std::vector<Ref<SplinePathControlPoint>> controlPoints;
  bool flipTangent = false;  // who follows it looks back

  // From 0 at the first point to 1 at the last one. Leaves both as they are where there is no point.
  void GetTrackerData(float time, Vector3& position, Quaternion& rotation, bool useFixedUpVector) const;
  // Between a point and the next one; zero where there is no such piece.
  Vector3 CalcPositionAtTimeMod(float t, int segidx) const;
  Vector3 CalcPositionAtTime(float t, int segidx) const;  // on the points alone, which leaves out both ends

  // For tools that edit paths.
  using Point = Ref<SplinePathControlPoint>;
  bool ValidateCount() const { return controlPoints.size() > 1; }
  bool IsStartPoint(const Point& point) const { return ValidateCount() && point == controlPoints.front(); }
  bool IsEndPoint(const Point& point) const { return ValidateCount() && point == controlPoints.back(); }
  Point GetStartControlPoint() const { return controlPoints.empty() ? nullptr : controlPoints.front(); }
  Point GetEndControlPoint() const { return controlPoints.empty() ? nullptr : controlPoints.back(); }
  Point GetNextControlPoint(const Point& point) const { return Neighbour(point, 1); }
  Point GetPrevControlPoint(const Point& point) const { return Neighbour(point, -1); }
  void AddControlPoint(const Point& point);
  void AddControlPoint();  // a new one at the end
  void RemoveControlPoint(const Point& point);
  void AddNext(const Point& point) { Insert(point, 1); }  // a new one halfway to the next
  void AddPrev(const Point& point) { Insert(point, 0); }
  void UpdateControlPointNames();

  static ComponentParts Parts();
  void Update() override;

 private:
  Vector3 PlaceOf(int index) const;  // both ends go on for ever
  Point Neighbour(const Point& point, int step) const;
  void Insert(const Point& point, int after);
  Point MakePoint(const Vector3& place);
};

// Stands on a path, at a place in its moving frame.
class PathFollower : public Component {
 public:
  Ref<SplinePath> targetSplinePath;
  bool useRotationBasedTangent = false;  // it turns with the path,
  bool useFixedUpVector = true;          // which doesn't roll
  Vector3 offsetPosition, offsetRotation;

  static ComponentParts Parts();

 protected:
  bool Place(float percentage) const;  // false without a path
};

// Stands where `percentage` says.
class SplinePathConstraint : public PathFollower {
 public:
  float percentage = 0;
  void UpdateConstraint() const { Place(percentage); }
  void Simulate() const { UpdateConstraint(); }

  static ComponentParts Parts();
  void OnEnabled() override;
  void Update() override;

 private:
  float seenPercentage_ = 0;
  Ref<SplinePath> seenPath_;
};

// Runs along the path, and stays at its end. Speeds are in whole paths a second.
class SimpleSplinePathConstraint : public PathFollower {
 public:
  float initialSpeed = 1, acceleration = 0;

  float Percentage() const { return percentage_; }
  void SetPercentage(float percentage);
  void UpdatePercentage(float deltaTime);
  void Simulate(float deltaTime);
  void Restart();

  static ComponentParts Parts();
  void OnEnabled() override;
  void Update() override;

 private:
  float speed_ = 0, percentage_ = 0;
  bool isNeedToUpdate_ = true;
  Ref<SplinePath> seenPath_;
};
