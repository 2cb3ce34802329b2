/*
 * Places and turns the camera each frame in one of two views. `UpdateView` brings `anchorPlace_`
 * along, then runs either the free view, an orbit steered by input, or the target view, framed by
 * the character's settings. Both ask `CheckCameraDistanceByObstacle` for a distance, ease towards
 * it and pass the resulting place through `KeepOutOfWalls`, which acts at once. The eased values
 * live in members, so a change of view goes through `Init_ViewMode`, which sets up those of the
 * view that begins.
 */
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/control/GameInput.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/Global.h"
#include "engine/World.h"
#include "engine/physics/Physics.h"

#include <cmath>
#include <numbers>

// Where the camera stands and looks.

static constexpr Vector3 kUp{0, 1, 0};
// Degrees times this are radians; dividing by it, as `ReadFreeViewInput` does, turns radians into
// degrees.
static constexpr float kRadians = std::numbers::pi_v<float> / 180;
static constexpr float kAimPowerByKeys = 0.01f;

// ---- What is in the way

// The nearest solid thing, as far away as `length`; volumes that only notice whoever enters them are none.
static float FreeLength(const Vector3& from, const Vector3& direction, float length, std::uint32_t layers) {
  // Takes the first solid hit, so it relies on the hits coming nearest first. `kNoLimit` means a
  // free way, and callers compare with that, not with `length`.
  for (const CastHit& hit : RayCastAll(from, direction, length, layers)) {
    if (hit.collider && !hit.collider->isTrigger) return hit.distance;
  }
  return kNoLimit;
}

// Goes from the anchor up, sideways and then back, and returns a goal for the views to ease
// towards. A wall 6 behind the pivot gives 5.5; one at 1 gives the minimum of 2, and
// `KeepOutOfWalls` handles the rest.
float PlayerCamera::CheckCameraDistanceByObstacle(float camDistance) const {
  static constexpr float kMinCamDistance = 2, kGap = 0.5f;
  if (!anchorTransform) return camDistance;
  const Vector3 right = Host()->Right(), ahead = Host()->Forward();
  Vector3 pivot = anchorTransform->Position();
  if (isUsingObstacleAvoiding) {
    const std::uint32_t layers = LayerMask({"Default", "Fracture", "CameraBound"});
    pivot += kUp * TargetView_AnchorOffsetY;
    const float wall = FreeLength(pivot, right, TargetView_AnchorOffsetX, layers);
    pivot += right * (wall < kNoLimit ? wall - kGap : TargetView_AnchorOffsetX);
    const float behind = FreeLength(pivot, -ahead, camDistance, layers);
    if (behind < kNoLimit) return std::max(kMinCamDistance, behind - kGap);
  }
  if (isUsingEnemyBodyPenetrationAvoiding) {
    const float length = enemyBodyCheckDistance;
    // The ray starts far behind the camera's place and runs forward up to it, so it meets an enemy
    // from behind. With a length of 20, a distance of 10 and a hit at 17, the body reaches 3
    // behind that place, and the camera goes to 3 + 10 + 0.3 + 1 = 14.3, beyond it.
    const auto body = RayCast(pivot - ahead * (length + camDistance), ahead, length, LayerMask({"EnemyBody"}));
    if (body) return length - body->distance + camDistance + nearClipPlane + 1;
  }
  return camDistance;
}

// The view's own distance takes its time. This one holds at once: whatever solid lies between the character's head and
// the camera, the camera stays before it.
Vector3 PlayerCamera::KeepOutOfWalls(const Vector3& pivot, const Vector3& place) const {
  if (!isUsingObstacleAvoiding || !anchorTransform) return place;
  const std::uint32_t layers = LayerMask({"Default", "Fracture", "CameraBound", "Wall"});
  // Starts straight above the anchor and not at the pivot, whose sideways offset may itself lie in
  // a wall.
  const Vector3 head = anchorTransform->Position() + kUp * (pivot.y - anchorTransform->Position().y);
  const Vector3 way = place - head, direction = Normalize(way);
  const float gap = nearClipPlane + 0.2f, length = Length(way);
  // Longer by the gap, so that a wall just behind the camera counts too: with a gap of 0.5, a way
  // of 5 and a wall at 5.3 it stands at 4.8. A wall nearer than the gap puts it at the head.
  const float wall = FreeLength(head, direction, length + gap, layers);
  return wall < kNoLimit ? head + direction * std::max(0.0f, wall - gap) : place;
}

// ---- Both views

void PlayerCamera::SetViewMode(::ViewMode mode) {
  if (mode == currentViewMode_) return;
  currentViewMode_ = mode;
  Init_ViewMode();
}

void PlayerCamera::UpdateView() {
  if (!Global::IsGameStart || !anchorTransform) return;
  // Comes first because both views build their pivot from `anchorPlace_`.
  FollowAnchor();
  currentViewMode_ == ::ViewMode::FreeView ? UpdateFreeView() : UpdateTargetView();
}

void PlayerCamera::LookAtViewTarget() {
  if (!viewTargetTransform) return;
  const Vector3 way = viewTargetTransform->Position() - Host()->Position();
  Host()->SetRotation(LookRotation(way, Host()->Rotation()));
}

// Either view begins where the other one has left the camera, and goes to its own place from there.
void PlayerCamera::Init_ViewMode() {
  if (currentViewMode_ == ::ViewMode::FreeView) {
    InitFreeView();
    freeDistance_ = distance_;
  } else if (anchorTransform) {
    BeginTargetView(TargetView_AnchorOffsetX, TargetView_AnchorOffsetY);
  }
}

void PlayerCamera::BeginTargetView(float offsetX, float offsetY) {
  offsetX_ = offsetX;
  offsetY_ = offsetY;
  // Measured from the pivot to where the camera is now, so that `GlideTo` eases on from there. The
  // caller has to make sure that there is an anchor.
  distance_ = Distance(anchorTransform->Position() + Host()->Right() * offsetX + kUp * offsetY, Host()->Position());
  forward_ = Host()->Forward();
  forwardVelocity_ = {};
}

void PlayerCamera::Init_GameStartView() {
  if (currentViewMode_ == ::ViewMode::FreeView) return InitFreeView();
  if (!anchorTransform) return;
  const SceneObject& anchor = *anchorTransform;
  Host()->SetPosition(anchor.Position() - anchor.Forward() * startDistance + anchor.Right() * startOffsetX +
                      kUp * startOffsetY);
  Host()->SetRotation(LookRotation(anchor.Position() - Host()->Position(), Host()->Rotation()));
  // Without offsets the pivot is the anchor itself, which the camera already looks at, so the
  // glide begins at this very place. The default 10 back, 1 right and 1 up make a distance of
  // about 10.1.
  BeginTargetView(0, 0);
  isGliding_ = true;
}

// ---- The target view

PlayerCamera::Framing PlayerCamera::FramingNow() const {
  const CameraControlInfo& s = settings;
  const float sensitivity = isGliding_ ? gameStartSpeed : s.TargetView_PositionSensitivity;
  const float x = s.TargetView_Default_OffsetX, y = s.TargetView_Default_OffsetY;
  if (isSniperMode_) {
    const float field = isEventTargetView_ ? EventTargetViewFov : s.SniperMode_Fov;
    return {s.SniperMode_Dist,
            x + s.SniperMode_OffsetX,
            y + s.SniperMode_OffsetY,
            field,
            s.SniperMode_Fov - s.SniperMode_AimZoomFovTerm,
            sensitivity};
  }
  // Needs this frame's ratio: 0 gives the near values, 1 the far ones, and 0.5 makes 10 of the
  // distances 8 and 12. The event view replaces the usual field of view, but not that of aiming.
  const float ratio = nearFarRatio_;
  return {Lerp(s.TargetView_Near_CamDistance, s.TargetView_Far_CamDistance, ratio),
          x + Lerp(s.TargetView_Near_OffsetX, s.TargetView_Far_OffsetX, ratio),
          y + Lerp(s.TargetView_Near_OffsetY, s.TargetView_Far_OffsetY, ratio),
          isEventTargetView_ ? EventTargetViewFov : Lerp(s.TargetView_Near_Fov, s.TargetView_Far_Fov, ratio),
          Lerp(s.TargetView_Near_AimFov, s.TargetView_Far_AimFov, ratio),
          sensitivity};
}

void PlayerCamera::UpdateTargetView() {
  // The goal compared here is still that of the last frame, as `GlideTo` sets the new one later.
  if (isGliding_ && std::abs(TargetView_CurrentCamDistance - distance_) < 0.01f) isGliding_ = false;
  UpdateTargetNearFarRatio();
  if (!viewTargetTransform) return UpdateNoneTargetView();
  const Framing framing = FramingNow();
  UpdateTargetViewFov(framing);
  UpdateTargetViewRotate();
  // Comes after the turning, because the place is worked out from the camera's new directions.
  UpdateTargetViewPosition(framing);
}

void PlayerCamera::UpdateTargetNearFarRatio() {
  const Ref<Character> target = ownerCharacter_ ? ownerCharacter_->TargetCharacter() : nullptr;
  if (target) {
    // The space between both edges: centres 12 apart with boundaries of 1 each leave 10, which
    // limits of 5 and 15 turn into a ratio of 0.5. Without a target the last ratio stays.
    const float gap = Distance(ownerCharacter_->Host()->Position(), target->Host()->Position()) -
                      ownerCharacter_->Boundary() - target->Boundary();
    const float nearest = settings.TargetView_MinTargetDistance, furthest = settings.TargetView_MaxTargetDistance;
    const float beyond = Clamp(gap, nearest, furthest) - nearest;
    // The small threshold also avoids 0 / 0 when both limits are equal.
    nearFarRatio_ = beyond < 0.001f ? 0 : beyond / (furthest - nearest);
  }
  if (isSniperMode_ || isEventTargetView_) nearFarRatio_ = 1;
}

void PlayerCamera::UpdateTargetViewFov(const Framing& framing) {
  const IngameSetting& setting = CurrentIngameSetting();
  const IngameManager* battle = Level::IngameManager();
  const bool isAiming = setting.IsUsingAutoZoom && battle && battle->PlayerController && setting.IngameControl() &&
                        setting.IngameControl()->AimingStick().IsPressingTouchStick;
  const float goal = isAiming ? framing.aimFieldOfView : framing.fieldOfView;
  const float part = framing.sensitivity * Time().delta;
  // The recoil is laid over a value that is eased separately, so it doesn't build up from frame to
  // frame: a recoil of 2 at the default power widens 40 degrees to 50.
  if (recoilValue_ > 0) {
    steadyFieldOfView_ = Lerp(steadyFieldOfView_, goal, part);
    fieldOfView = steadyFieldOfView_ + recoilValue_ * recoilFovPower;
  } else if (std::abs(goal - fieldOfView) > 0.1f) {
    steadyFieldOfView_ = fieldOfView = Lerp(fieldOfView, goal, part);
  }
}

// Keeps the direction over the horizon within two angles.
static Vector3 LimitElevation(Vector3 direction, float lowest, float highest) {
  const float height = direction.y;
  float limit = 0;
  if (height > std::sin(highest * kRadians)) {
    limit = highest;
  } else if (height < std::sin(lowest * kRadians)) {
    limit = lowest;
  } else {
    return direction;
  }
  // Expects a unit vector, whose `y` is the sine of its elevation, and keeps its compass
  // direction. With a limit of 30 degrees (0.6, 0.8, 0) gets a height of 0.6 * 0.577 = 0.35, which
  // is 0.5 once normalized, the sine of 30.
  direction.y = std::sqrt(std::max(0.0f, 1 - height * height)) * std::tan(limit * kRadians);
  return Normalize(direction);
}

void PlayerCamera::UpdateTargetViewRotate() {
  if (!viewTargetTransform) return;
  Vector3 direction = Normalize(viewTargetTransform->Position() - Host()->Position());
  if (const Ref<BattleControl>& control = CurrentIngameSetting().IngameControl()) {
    const Vector2 stick = control->AimingStick().StickOffset;
    const Device& device = World::Current().thisDevice;
    const float sensitivity = settings.TargetView_AimingSensitivity;
    // Squared, so it fades downwards as well: 0.7 when level, 0.34 at a height of 0.6, and nothing
    // from about 57 degrees on.
    const float power = std::max(0.0f, 0.7f - direction.y * direction.y);  // less and less towards the zenith
    const float up = sensitivity * stick.y / static_cast<float>(device.screenHeight) +
                     kAimPowerByKeys * Axis(InputAxis::VerticalAim);
    const float right = sensitivity * stick.x / static_cast<float>(device.screenWidth) +
                        kAimPowerByKeys * Axis(InputAxis::HorizontalAim);
    direction += Host()->Up() * (power * Clamp(up, -0.7f, 0.7f)) + Host()->Right() * (power * Clamp(right, -1, 1));
    // This range holds whenever there are controls, also with the stick at rest.
    direction = LimitElevation(Normalize(direction), minAimAngle, MaxAimAngle());
  }
  const IngameManager* battle = Level::IngameManager();
  if (!battle || battle->RemainPlayCameraViewTargetTime() <= 0) {
    direction = LimitElevation(direction, minViewAngle, maxViewAngle);
  }
  float speed = maxinterpSpeed, smoothTime = 0.25f;
  if (isFastTurning_) {
    fastTurnTime_ += Time().delta;
    isFastTurning_ = fastTurnTime_ <= 1;
    speed *= 5;
    smoothTime = 0.025f;
  }
  // Smoothing between two unit vectors shortens the result, so it is normalized again before it
  // turns the camera.
  forward_ = Normalize(SmoothDamp(forward_, direction, forwardVelocity_, smoothTime, Time().delta, speed));
  Host()->SetRotation(LookRotation(forward_, Host()->Rotation()));
}

void PlayerCamera::OnChangeTargetInTargetCameraMode() {
  isFastTurning_ = true;
  fastTurnTime_ = 0;
}

void PlayerCamera::UpdateTargetViewPosition(const Framing& framing) {
  // Set before gliding, because `CheckCameraDistanceByObstacle` reads these goals and not the
  // eased offsets.
  TargetView_AnchorOffsetX = framing.offsetX;
  TargetView_AnchorOffsetY = framing.offsetY;
  GlideTo(framing.offsetX, framing.offsetY, framing.distance, framing.sensitivity);
}

void PlayerCamera::UpdateNoneTargetView() {
  GlideTo(NoneTargetViewOffsetX, NoneTargetViewOffsetY, NoneTargetViewDistance, NoneTargetViewSensitivity);
}

// Offsets and distance take their time; the camera follows its character without delay.
void PlayerCamera::GlideTo(float offsetX, float offsetY, float distance, float sensitivity) {
  const float part = Time().delta * sensitivity;
  offsetX_ = Lerp(offsetX_, offsetX, part);
  offsetY_ = Lerp(offsetY_, offsetY, part);
  TargetView_CurrentCamDistance = CheckCameraDistanceByObstacle(distance);
  distance_ = Lerp(distance_, TargetView_CurrentCamDistance, part);
  const Vector3 pivot = anchorPlace_ + Host()->Right() * offsetX_ + kUp * offsetY_;
  // `distance_` keeps its eased value when a wall cuts the way short, so the camera is back there
  // as soon as the way is free.
  Host()->SetPosition(KeepOutOfWalls(pivot, pivot - Host()->Forward() * distance_));
}

// ---- The free view

void PlayerCamera::InitFreeView() {
  const auto inCircle = [](float angle) { return Clamp(Repeat(angle, 360), 89, 269); };
  const Vector3 angles = ToEuler(Host()->Rotation());
  freeDirection_ = -Host()->Forward();
  horizontalAngle_ = Repeat(90 - angles.y, 360);
  // Looking 20 degrees down gives -200, which is 160 in the circle. With no sideways turn the
  // horizontal angle is 90, and `UpdateFreeView` makes (0, 0.34, -0.94) of both: behind and above
  // the anchor, like `freeDirection_`.
  verticalAngle_ = inCircle(-180 - angles.x);
  freeGoalDistance_ = Clamp(freeGoalDistance_, settings.FreeView_MinCamDistance, settings.FreeView_MaxCamDistance);
}

void PlayerCamera::ReadFreeViewInput() {
  const IngameSetting& setting = CurrentIngameSetting();
  const Ref<BattleControl>& control = setting.IngameControl();
  if (IsGameOverState || !control) return;
  const Device& device = World::Current().thisDevice;
  const TouchStick& screen = control->FullTouchStick();
  const TouchStick& aiming = control->AimingStick();
  Vector2 drag;
  float zoom = Axis(InputAxis::Wheel);
  if (screen.IsPressingTouchStick) {
    isTurningAtOnce_ = true;
    const IngameManager* battle = Level::IngameManager();
    const Ref<PlayerController> player = battle ? battle->PlayerController : nullptr;
    const bool isActing = player && (player->IsPressingSkillButtons() || player->IsPressingMeleeAttackButton());
    const Vector2 second = screen.SecondStickTouchPosition;  // that finger may hold another stick
    const bool isOnStick = control->MovingStick().StickTouchPosition == second || aiming.StickTouchPosition == second;
    if (screen.IsTwoTouchState && !isActing && !isOnStick) {
      zoom += screen.TwoTouchDistanceDelta * 0.01f;
    } else {
      drag = screen.StickOffsetDelta;
    }
  } else {
    drag = aiming.StickOffsetDelta;
  }
  if (std::abs(zoom) > 0.01f) isTurningAtOnce_ = true;
  // A drag across the whole screen turns by the sensitivity in radians: with 2, half the width
  // makes about 57 degrees.
  const float turn = settings.FreeView_RotationSensitivity / kRadians;
  const float right =
      drag.x / static_cast<float>(device.screenWidth) + kAimPowerByKeys * Axis(InputAxis::HorizontalAim);
  const float up = drag.y / static_cast<float>(device.screenHeight) + kAimPowerByKeys * Axis(InputAxis::VerticalAim);
  horizontalAngle_ -= right * turn;
  // At most 80 degrees above or below level. The cosine keeps its sign in this range, so the
  // camera never tips over the anchor.
  verticalAngle_ = Clamp(verticalAngle_ + up * turn, 100, 260);
  freeGoalDistance_ = Clamp(freeGoalDistance_ - zoom * settings.FreeView_CamDistanceSensitivity,
                            settings.FreeView_MinCamDistance, settings.FreeView_MaxCamDistance);
}

void PlayerCamera::UpdateFreeView() {
  const Vector3 pivot = anchorPlace_ + kUp * TargetView_AnchorOffsetY + Host()->Right() * TargetView_AnchorOffsetX;
  ReadFreeViewInput();
  // The way round an enemy's body can come out longer than asked for, so the maximum is applied
  // once more.
  const float allowed = std::min(CheckCameraDistanceByObstacle(freeGoalDistance_), settings.FreeView_MaxCamDistance);
  freeDistance_ = Lerp(freeDistance_, allowed, Time().delta * settings.FreeView_CamDistanceSensitivity);
  const float around = horizontalAngle_ * kRadians, over = verticalAngle_ * kRadians;
  const Vector3 goal{std::cos(around) * std::cos(over), std::sin(over), std::sin(around) * std::cos(over)};
  // A finger on the screen or a zoom sets the direction directly; otherwise it eases, by 5 percent
  // in a step of 1/60 s.
  freeDirection_ = Normalize(Slerp(freeDirection_, goal, isTurningAtOnce_ ? 1 : 3 * Time().delta));
  const Vector3 place = Lerp(Host()->Position(), pivot + freeDirection_ * freeDistance_, FreeView_PositionLerp);
  Host()->SetPosition(KeepOutOfWalls(pivot, place));
  // Turned last, from the place that the walls have left, so that the camera still faces the
  // pivot.
  Host()->SetRotation(LookRotation(pivot - Host()->Position(), Host()->Rotation()));
}
