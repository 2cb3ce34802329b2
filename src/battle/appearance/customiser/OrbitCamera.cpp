/*
 * Circles a camera around a gliding pivot by touch. Update reads the fingers once a frame and
 * turns a one-finger drag into a turn and a fling speed. LateUpdate then places the camera, reads
 * pinches from the same fingers and eases distance, field of view and pivot towards the framing
 * that setState chose. Neither does anything until InitData has been given both a pelvis and a
 * head.
 */
#include "battle/appearance/customiser/OrbitCamera.h"

#include "core/util/Extension.h"
#include "engine/Time.h"
#include "engine/device/Device.h"

#include <cmath>

ComponentParts OrbitCamera::Parts() {
  static constexpr Member fields[] =
      MEMBERS(OrbitCamera, pivot, baseSpeed, smooth, scrollSpeed, fullDist, halfDist, faceDist, detailDist, fullFov,
              halfFov, faceFov, detailFov, heightTerm_Face, heightTerm_Detail, inputDelayTime);
  return {fields};
}

void OrbitCamera::InitData(const Ref<SceneObject>& pelvis, const Ref<SceneObject>& head) {
  pelvis_ = pelvis, head_ = head;
  isDoneInit_ = pelvis && head;
  if (!isDoneInit_) return;
  camera_ = Host()->Get<Camera>();
  if (pivot && !pivotCenter_) pivotCenter_ = Instantiate(pivot, Host()->Parent());
  if (pivotCenter_) pivotCenter_->SetPosition(pelvis->Position());
  turn_ = 0;
  distance_ = fullDist;
  // NONE makes the later step to FACE a change even if the camera showed the face before; setState
  // ignores a state that is already set.
  state_ = CAMERA_ZOOM::NONE;
  if (camera_) camera_->fieldOfView = fullFov;
  StartTask(this, InitCam_ToFace());
}

Task OrbitCamera::InitCam_ToFace() {
  co_await Seconds(0.1f);
  setState(CAMERA_ZOOM::FACE);
}

Task OrbitCamera::InputDelay() {
  isInputDelay_ = true;
  co_await Seconds(inputDelayTime);
  isInputDelay_ = false;
}

void OrbitCamera::setState(CAMERA_ZOOM state) {
  // The exchange stores the state even when the call returns here. NONE has no framing and would
  // give row -1 below.
  if (state == std::exchange(state_, state) || state == CAMERA_ZOOM::NONE) return;
  const float framings[][2] = {{fullDist, fullFov}, {halfDist, halfFov}, {faceDist, faceFov}, {detailDist, detailFov}};
  const auto& [distance, fov] = framings[static_cast<int>(state) - 1];
  targetDistance_ = distance;
  targetFov_ = fov;
  isCamMoving_ = true;
}

void OrbitCamera::Update() {
  if (!isDoneInit_) return;
  present_ = fingers_.Read();
  deltaPos_ = {};
  if (IsEndEffect) {
    setState(CAMERA_ZOOM::FULL);
    // With a fullDist of 3 this lasts until Zoom has brought the distance to 2.9. Drags and
    // pinches are ignored until then.
    IsEndEffect = distance_ < fullDist - 0.1f;
  } else if (IsRotatingCamera) {
    if (present_.size() > 1) {
      isTouchUp_ = false;
      speed_ = 0;
      speeds_.clear();
      return;
    }
    // One that is left from a pinch.
    if (!present_.empty() && std::ranges::count(pinchFingers_, present_[0].id) > 0) return;
    TurnBy(present_);
  }
  if (!present_.empty() && present_[0].phase == Touch::Phase::Up) {
    isTouchUp_ = isFling_ = true;
    speed_ = Extension::Average(speeds_).x;
    speeds_.clear();
  }
  if (!isTouchUp_ || !isFling_) return;
  speed_ = Lerp(speed_, 0, Time().delta * smooth);
  // The speed only approaches zero, so a threshold ends the fling. At 60 frames a second and a
  // smooth of 5 it loses about 8% a frame, and a speed of 1 runs for about 80 frames.
  isFling_ = std::abs(speed_) >= 0.001f;
}

void OrbitCamera::TurnBy(const std::vector<Fingers::Finger>& fingers) {
  if (fingers.empty() || fingers[0].phase == Touch::Phase::Up) return;
  if (fingers[0].phase == Touch::Phase::Down) {
    isTouchUp_ = false;
    speed_ = 0;
  }
  const Vector2 moved = fingers[0].moved;
  // As a share of the screen, so that the turn doesn't depend on the resolution: 108 pixels to the
  // right on a width of 1080 give -0.1, which is -1 degree at a baseSpeed of 10.
  deltaPos_ = {-moved.x / static_cast<float>(ThisDevice().screenWidth),
               -moved.y / static_cast<float>(ThisDevice().screenHeight)};
  if (Time().delta > 0) Extension::AddAverage(speeds_, deltaPos_ / Time().delta, 10);
}

void OrbitCamera::LateUpdate() {
  if (!isDoneInit_ || !pelvis_ || !head_) return;
  if (pivotCenter_) Orbit();
  if (!IsEndEffect) Pinch();
  if (pivotCenter_ && camera_ && isCamMoving_) Zoom();
}

// A fling goes on by frames.
void OrbitCamera::Orbit() {
  if (!isTouchUp_) turn_ += deltaPos_.x * baseSpeed;
  if (isTouchUp_ && isFling_) turn_ += speed_;
  const Vector3 center = pivotCenter_->Position();
  Host()->SetPosition(center + FromEuler({0, -turn_, 0}) * Vector3{0, 0, -distance_});
  Host()->SetRotation(LookRotation(center - Host()->Position(), Host()->Rotation()));
}

void OrbitCamera::Pinch() {
  // The ids are kept until no finger is left, so that the one remaining after a pinch neither
  // turns nor flings the camera in Update.
  if (present_.empty()) pinchFingers_ = {-1, -1};
  if (present_.size() != 2) return;
  const Fingers::Finger &one = present_[0], &other = present_[1];
  pinchFingers_ = {one.id, other.id};
  // Taking back this frame's movement gives the earlier gap. Fingers now at 100 and 300 that each
  // moved 5 outwards were 190 apart, so the change is 10.
  const float before = Distance(one.position - one.moved, other.position - other.moved);
  const float change = Distance(one.position, other.position) - before;
  if (std::abs(change) <= 1) return;
  int step = static_cast<int>(state_);
  if (!isInputDelay_) {
    step += change > 0 ? 1 : -1;
    StartTask(this, InputDelay());
  }
  setState(static_cast<CAMERA_ZOOM>(Clamp(step, 1, 4)));
}

Vector3 OrbitCamera::Target() const {
  const Vector3 pelvis = pelvis_->Position(), head = head_->Position();
  switch (state_) {
    case CAMERA_ZOOM::FULL:
      return pelvis;
    case CAMERA_ZOOM::HALF:
      return Lerp(pelvis, head, 0.8f);
    case CAMERA_ZOOM::FACE:
      return head + Vector3{0, heightTerm_Face, 0};
    case CAMERA_ZOOM::DETAIL:
      return head + Vector3{0, heightTerm_Detail, 0};
    default:
      return targetPos_;
  }
}

void OrbitCamera::Zoom() {
  const float step = Time().delta * scrollSpeed;
  distance_ = Lerp(distance_, targetDistance_, step);
  const float before = Distance(pivotCenter_->Position(), targetPos_);
  targetPos_ = Target();
  pivotCenter_->SetPosition(Lerp(pivotCenter_->Position(), targetPos_, step));
  camera_->fieldOfView = Lerp(camera_->fieldOfView, targetFov_, step);
  // Once the glide has ended, the pivot stays where it is and no longer follows the bones until
  // setState changes the framing.
  isCamMoving_ = before >= 0.01f || Distance(pivotCenter_->Position(), targetPos_) >= 0.01f ||
                 !Extension::IsAbleFloatBound(camera_->fieldOfView, targetFov_, 0.01f);
}
