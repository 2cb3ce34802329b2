#pragma once
#include "engine/SceneObject.h"
#include "engine/graphics/Mesh.h"

#include <vector>

// An edge of a trail. Templates may show it; a game doesn't.
class TrailPoint : public Component {
 public:
  void Show(bool show);
  void OnStarted() override { Show(false); }
};

// Where both edges were at a moment.
struct TrailPointPair {
  float remainTime = 1;
  Vector3 startPoint, endPoint;
};

// Where an edge was, between its last two places and the new one: from `last` at 0 to `now` at 1, bent by where it came
// from.
Vector3 OnTrailCurve(const Vector3& before, const Vector3& last, const Vector3& now, float part, float power);

// The ribbon that follows a swung weapon or a flying shot. It runs until it is switched off, or for the time that it is
// given, and is heard where there is a sound beside it. Between two frames it follows a curve, so that a fast blow
// leaves a smooth band.
class TrailEffect : public Component {
 public:
  Ref<TrailPoint> startPoint, endPoint;  // for a blade: its hilt and its tip
  float pointPairLifeTime = 0.2f;
  int pointPairMaxCount = 100;  // also the most new ones in a frame
  float pointPairDivisionLength = 0.1f;
  float curveCorrectionPower = 2.5f;
  Color color{0.45f, 0.85f, 1, 1};

  bool IsActive() const { return isActive_; }
  void SetIsActive(bool isActive);
  float RemainActiveTime() const { return remainActiveTime_; }
  void SetRemainActiveTime(float seconds);  // 0 switches it off
  void ClearTrail();
  void UpdateForEditor(float deltaTime);  // a frame where no game runs

  static ComponentParts Parts();
  void OnDisabled() override { SetIsActive(false); }
  void OnDestroyed() override;
  void Update() override;
  void LateUpdate() override;

 private:
  void UpdateActiveTime(float delta);
  void AddTrailPointPair();
  void UpdateTrailPointPairs(float delta);
  void UpdateTrailMesh();

  bool isActive_ = false;
  float remainActiveTime_ = 0;
  std::vector<TrailPointPair> pairs_;     // the oldest first
  std::vector<TrailPointPair> controls_;  // the last two that were measured
  Ref<Mesh> mesh_;
};
