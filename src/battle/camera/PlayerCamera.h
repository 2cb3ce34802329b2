#pragma once
#include "battle/Forward.h"
#include "battle/camera/CameraShake.h"
#include "battle/control/PlayerControlInfo.h"
#include "engine/Math.h"

#include <string>
#include <vector>

class HDROutput;
namespace Engine {
class Camera;
}
namespace GameSlice {
enum class eGameResult : std::int32_t;
}

// The camera of a battle. It follows one place and looks at another, both chosen by `IngameManager`. The target view
// keeps both in the picture; the free view circles the first one as the player drags. Neither enters a wall.
class PlayerCamera : public Component {
 public:
  Ref<SceneObject> anchorTransform, viewTargetTransform, viewTargetRootTransform;
  CameraControlInfo settings;  // those of the character that it follows
  float fieldOfView = 40, nearClipPlane = 0.3f;
  float minViewAngle = -89, maxViewAngle = 89;  // of the view above the horizon
  float minAimAngle = -30, maxAimAngle = 30;    // while a stick aims
  float TargetView_CurrentCamDistance = 13;     // the goal of this frame, in front of what is in the way
  float TargetView_AnchorOffsetX = 0, TargetView_AnchorOffsetY = 2.5f;
  float FreeView_PositionLerp = 1;
  float NoneTargetViewOffsetX = 0, NoneTargetViewOffsetY = 2, NoneTargetViewDistance = 10,
        NoneTargetViewSensitivity = 3;
  float EventTargetViewMaxAimAngle = 15, EventTargetViewFov = 80;
  float startOffsetX = 1, startOffsetY = 1, startDistance = 10, gameStartSpeed = 1;
  float maxinterpSpeed = 4;
  float recoilFovPower = 5;
  bool isUsingObstacleAvoiding = true, isUsingEnemyBodyPenetrationAvoiding = true;
  float enemyBodyCheckDistance = 20;
  bool IsFocusingPlayer = true;
  bool IsGameOverState = false;
  bool UseLastTargetPosition = false;
  int CompanionIndex = -1;
  float IngameControlDisableRemainTime = 0;
  Ref<CameraShaker> shaker;                                         // how it can shake
  const Ref<::HDROutput>& HDROutput() const { return hdrOutput_; }  // or none

  ::ViewMode ViewMode() const { return currentViewMode_; }
  void SetViewMode(::ViewMode mode);
  const Ref<::PlayerControlInfo>& PlayerControlInfo() const { return playerControlInfo_; }
  void SetPlayerControlInfo(const Ref<::PlayerControlInfo>& info);
  void InitPlayerControllerInfo();
  bool IsSniperMode() const { return isSniperMode_; }
  void SetIsSniperMode(bool isSniperMode) { isSniperMode_ = isSniperMode; }
  void SetIsEventTargetViewMode(bool isEventTargetView) { isEventTargetView_ = isEventTargetView; }
  bool IsMetamorphosis() const;

  float MaxAimAngle() const { return isEventTargetView_ ? EventTargetViewMaxAimAngle : maxAimAngle; }

  void Init_ViewMode();
  void Init_GameStartView();  // behind the character; from there it glides to its place
  void UpdateView();
  float CheckCameraDistanceByObstacle(float camDistance) const;
  void SetAnchorTransform(const Ref<SceneObject>& anchor) { anchorTransform = anchor; }
  void SlowAnchorChasing(float chasingRatio, float sustainTime);
  void LookAtViewTarget();
  void OnChangeTargetInTargetCameraMode();  // turns to the new target faster, for a second
  void OnGameOverViewMode(GameSlice::eGameResult /*result*/) { IsGameOverState = true; }
  void ResetTargetView() {}
  void SynchronizePlayerCameraTargetView() {}
  void SetMotionBlur(bool state);
  void SetGrayScale(bool state);

  // "[NAME,] POWER, ROTATION POWER, SECONDS, METRES": the text is that of animation events.
  void CameraShakePosRotTimeDist(const std::string& parameters);
  // A time of 0 is that of the shake's own kind, a distance of 0 reaches everywhere.
  void AddShake(const std::string& shakeOscillatorName, float delayTime, float positionShakePower,
                float rotationShakePower, float shakeTime, float maxDistance, const Ref<SceneObject>& shakeSource);
  void AddRecoil(float recoilPower);
  float RecoilValue() const { return recoilValue_; }

  // For animation events.
  void AttachToPlayer();
  void AttachToCompanion();
  void AttachToEnemyBoss();
  void Detach() { Host()->SetParent({}); }
  void DisableIngameControl(float sustainTime);
  void EnableIngameControl();
  void SlowTime(const std::string& parameter);  // "SCALE, SECONDS"
  void SetTimeStopPlayerAndAllCompanions(float sustainTime);

  static ComponentParts Parts();
  void OnStarted() override;
  void Update() override;
  void LateUpdate() override;
  void OnDisabled() override;

 private:
  // What the smoothed view goes towards. Sniper and event views replace parts of the character's own settings.
  struct Framing {
    float distance, offsetX, offsetY, fieldOfView, aimFieldOfView, sensitivity;
  };
  Framing FramingNow() const;

  void UpdateTargetView();
  void UpdateTargetNearFarRatio();
  void UpdateTargetViewFov(const Framing& framing);
  void UpdateTargetViewRotate();
  void UpdateTargetViewPosition(const Framing& framing);
  void UpdateNoneTargetView();
  void UpdateFreeView();
  void ReadFreeViewInput();
  void InitFreeView();
  void BeginTargetView(float offsetX, float offsetY);
  void GlideTo(float offsetX, float offsetY, float distance, float sensitivity);
  Vector3 KeepOutOfWalls(const Vector3& pivot, const Vector3& place) const;
  void UpdateGroundCorrection();
  void ClearSight() const;
  void UpdateSlowChase();
  void FollowAnchor();
  void UpdateRecoil();
  void EndShake();
  void UpdateShake(float delta);
  void AddShakeImpl(const std::string& name, float power, float shakeTime, float maxDistance,
                    const Ref<SceneObject>& source);
  void AttachTo(const Ref<Character>& character);

  ::ViewMode currentViewMode_ = ::ViewMode::TargetView;
  Ref<Engine::Camera> eye_;  // that draws what this one sees
  Ref<::HDROutput> hdrOutput_;
  Ref<::PlayerControlInfo> playerControlInfo_;
  Ref<Character> ownerCharacter_;
  bool isSniperMode_ = false, isEventTargetView_ = false;

  float nearFarRatio_ = 0;  // 0 with the target near, 1 with it far away
  float offsetX_ = 0, offsetY_ = 0, distance_ = 13;
  float steadyFieldOfView_ = 40;  // without the recoil
  Vector3 forward_{0, 0, 1}, forwardVelocity_;
  bool isFastTurning_ = false;
  float fastTurnTime_ = 0;
  bool isGliding_ = false;  // to its first place of the battle

  float horizontalAngle_ = 0, verticalAngle_ = 160;  // degrees; 180 is level, less lies above the anchor
  Vector3 freeDirection_{0, 0, 1};
  float freeDistance_ = 0, freeGoalDistance_ = 0;
  bool isTurningAtOnce_ = false;

  Vector3 anchorPlace_;  // of the anchor, or behind it after a dash
  float chaseRatio_ = 1, slowChaseRatio_ = 1, slowChaseTime_ = 0, chaseRestoreTime_ = 0;
  float recoilValue_ = 0;
  std::vector<CameraShake> shakes_;
  struct Pose {
    Vector3 position;
    Quaternion rotation;
  } steady_, shaken_;  // before and after the shakes of the last frame
  bool isShaken_ = false;
};
