#pragma once
#include "battle/Forward.h"
#include "battle/control/PlayerControlInfo.h"
#include "engine/Math.h"

#include <string>

namespace GameSlice {
enum class eGameResult : std::int32_t;
}

// The camera of a battle: it follows one place and looks at another, both chosen by `IngameManager`.
class PlayerCamera : public Component {
 public:
  Ref<SceneObject> anchorTransform, viewTargetTransform, viewTargetRootTransform;
  float minAimAngle = -30, maxAimAngle = 30;
  float TargetView_CurrentCamDistance = 13;
  float fieldOfView = 33;
  bool IsFocusingPlayer = true;
  bool IsGameOverState = false;
  int CompanionIndex = -1;

  ::ViewMode ViewMode() const { return viewMode_; }
  void SetViewMode(::ViewMode mode) { viewMode_ = mode; }
  const Ref<::PlayerControlInfo>& PlayerControlInfo() const { return playerControlInfo_; }
  void SetPlayerControlInfo(const Ref<::PlayerControlInfo>& info) { playerControlInfo_ = info; }
  bool IsSniperMode() const { return isSniperMode_; }
  void SetIsSniperMode(bool isSniperMode) { isSniperMode_ = isSniperMode; }
  void SetIsEventTargetViewMode(bool /*isEventTargetView*/) {}

  void Init_ViewMode() {}
  void Init_GameStartView() {}
  void UpdateView() {}
  void SetAnchorTransform(const Ref<SceneObject>& anchor) { anchorTransform = anchor; }
  void SlowAnchorChasing(float /*chasingRatio*/, float /*sustainTime*/) {}
  void LookAtViewTarget() {}
  void OnChangeTargetInTargetCameraMode() {}
  void OnGameOverViewMode(GameSlice::eGameResult /*result*/) { IsGameOverState = true; }
  void ResetTargetView() {}
  void SynchronizePlayerCameraTargetView() {}
  void SetMotionBlur(bool /*state*/) {}
  void SetGrayScale(bool /*state*/) {}

  // Shakes; the text is that of animation events.
  void CameraShakePosRotTimeDist(const std::string& /*parameters*/) {}
  void AddShake(const std::string& /*shakeOscillatorName*/, float /*delayTime*/, float /*positionShakePower*/,
                float /*rotationShakePower*/, float /*shakeTime*/, float /*maxDistance*/,
                const Ref<SceneObject>& /*shakeSource*/) {}
  void AddRecoil(float /*power*/) {}

  void AttachToPlayer() {}
  void AttachToCompanion() {}
  void AttachToEnemyBoss() {}
  void Detach() { Host()->SetParent({}); }
  void DisableIngameControl(float /*sustainTime*/) {}
  void EnableIngameControl() {}
  void SetTimeStopPlayerAndAllCompanions(float sustainTime);

 private:
  ::ViewMode viewMode_ = ::ViewMode::TargetView;
  Ref<::PlayerControlInfo> playerControlInfo_;
  bool isSniperMode_ = false;
};
