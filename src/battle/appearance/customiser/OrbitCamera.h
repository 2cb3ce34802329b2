#pragma once
#include "battle/appearance/customiser/Fingers.h"
#include "engine/ComponentType.h"
#include "engine/Task.h"
#include "engine/graphics/Camera.h"

#include <array>

enum class CAMERA_ZOOM { NONE = 0, FULL = 1, HALF = 2, FACE = 3, DETAIL = 4 };

// A camera that circles a character: one finger turns it, and it runs on for a while; two fingers step between the
// whole body and the face. It follows a pivot that glides between pelvis and head.
class OrbitCamera : public Component {
 public:
  Ref<SceneObject> pivot;  // the template of the pivot; without one the camera stands still
  float baseSpeed = 10, smooth = 5, scrollSpeed = 3;
  float fullDist = 3, halfDist = 1.5f, faceDist = 1, detailDist = 1;
  float fullFov = 50, halfFov = 40, faceFov = 20, detailFov = 15;
  float heightTerm_Face = 0, heightTerm_Detail = 0;
  float inputDelayTime = 0.5f;   // between two steps
  bool IsEndEffect = false;      // back to the whole body; it ends by itself
  bool IsRotatingCamera = true;  // by drags
  static ComponentParts Parts();

  // Shows the whole body, and glides to the face. Nothing happens without both bones.
  void InitData(const Ref<SceneObject>& pelvis, const Ref<SceneObject>& head);
  void Reset() { isDoneInit_ = false; }
  void setState(CAMERA_ZOOM state);
  CAMERA_ZOOM State() const { return state_; }
  void Update() override;
  void LateUpdate() override;

 private:
  Task InitCam_ToFace();
  Task InputDelay();
  void TurnBy(const std::vector<Fingers::Finger>& fingers);
  void Orbit();
  void Pinch();
  void Zoom();
  Vector3 Target() const;

  Ref<SceneObject> pelvis_, head_, pivotCenter_;
  Ref<Camera> camera_;
  Fingers fingers_;
  std::vector<Fingers::Finger> present_;
  std::array<std::int64_t, 2> pinchFingers_{-1, -1};
  std::vector<Vector2> speeds_;  // of the last frames
  Vector2 deltaPos_;             // of this frame, in screens
  float speed_ = 0, turn_ = 0;   // of the fling, and where the camera stands, in degrees
  CAMERA_ZOOM state_ = CAMERA_ZOOM::FULL;
  float distance_ = 0, targetDistance_ = 0, targetFov_ = 0;
  Vector3 targetPos_;
  bool isDoneInit_ = false, isTouchUp_ = false, isFling_ = false, isCamMoving_ = false, isInputDelay_ = false;
};
