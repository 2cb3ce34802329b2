/*
 * Holds the settings of one character that its controller and the camera work with: attack names,
 * ranges and camera framing. They are plain values with defaults, apart from the view ratio, which
 * is kept in range by its setter.
 */
#pragma once
#include "battle/Forward.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <string>

enum class ViewMode : std::int32_t { FreeView = 0, TargetView = 1 };

// How the camera frames a character. Near and far are the ends of the distance to its target.
struct CameraControlInfo {
  ViewMode viewMode = ViewMode::TargetView;
  float TargetView_BaseCamDistance = 10;
  float TargetView_MinTargetDistance = 5, TargetView_MaxTargetDistance = 30;
  // The camera stands further back for a near target, 11, than for a far one, 8.
  float TargetView_Near_CamDistance = 11, TargetView_Far_CamDistance = 8;
  float TargetView_Default_OffsetX = 0, TargetView_Default_OffsetY = 0;
  float TargetView_Near_OffsetX = 2, TargetView_Near_OffsetY = 1;
  float TargetView_Far_OffsetX = 1, TargetView_Far_OffsetY = 2;
  float TargetView_Near_AimFov = 35, TargetView_Far_AimFov = 25;
  float TargetView_Near_Fov = 33, TargetView_Far_Fov = 22;
  float TargetView_AimingSensitivity = 1, TargetView_PositionSensitivity = 3;
  float FreeView_MinCamDistance = 15, FreeView_MaxCamDistance = 30;
  float FreeView_RotationSensitivity = 1, FreeView_CamDistanceSensitivity = 1;
  float SniperMode_Dist = 3, SniperMode_OffsetX = 2, SniperMode_OffsetY = 1.5f;
  float SniperMode_Fov = 60, SniperMode_Sensitivity = 6, SniperMode_AimZoomFovTerm = 8;
};

// What steering, aiming and the camera must know of the character that they serve.
class PlayerControlInfo : public Component {
 public:
  // The controller passes these names to the battle to run, stop or cancel an attack.
  std::string meleeAttackTriggerName = "MeleeAttack", rangeAttackTriggerName = "RangeAttack";
  std::int32_t MeleeAttackTriggerNameHash = 0, RangeAttackTriggerNameHash = 0;
  float recognizeMaxDistance = 200, recognizeDistanceIgnoreAngle = 2, recognizeAngle = 90;
  float recognizeMinHeight = 0, recognizeMaxHeight = 3;
  // Seconds between two searches for someone to revive.
  float reviveEnableUpdateCycleTime = 0.5f;
  // When false, a range attack without a lock-on goes straight ahead instead of towards the
  // crosshair.
  bool isRangeFreeTargetMode = false;
  CameraControlInfo cameraControlInfo, defaultCameraControlInfo;
  // Empty until OnStarted.
  Ref<Character> OwnerCharacter;
  float TargetViewFrontViewDistanceRatio() const { return targetViewFrontViewDistanceRatio_; }
  // Outside values are moved to the nearer end: 1.4 is kept as 1.
  void SetTargetViewFrontViewDistanceRatio(float ratio) { targetViewFrontViewDistanceRatio_ = Clamp01(ratio); }

  void OnStarted() override;

 private:
  float targetViewFrontViewDistanceRatio_ = 0;
};
