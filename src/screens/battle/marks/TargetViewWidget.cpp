/*
 * Keeps a toggle, the camera's view mode and the choice stored in the character's control info in
 * step. Update watches for another camera or control info and then carries the stored mode to the
 * camera and the toggle. A change of the toggle goes the other way, into the camera and the info.
 * Both ways end in Show.
 */
#include "screens/battle/marks/TargetViewWidget.h"

#include "battle/camera/PlayerCamera.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/Global.h"

ComponentParts TargetViewWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(TargetViewWidget, targetViewToggle, checkMarkImage);
  return {fields, {}};
}

void TargetViewWidget::OnStarted() {
  if (targetViewToggle) targetViewToggle->onValueChanged.Add({this, [this](bool) { OnChangeTargetViewToggle(); }});
}

void TargetViewWidget::Update() {
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  const Ref<PlayerCamera> camera = battle ? battle->PlayerCamera : nullptr;
  SetEnabled(targetViewToggle, static_cast<bool>(camera));
  // While camera and info stay the same the toggle isn't touched, so the player's choice isn't
  // overwritten each frame. Two missing cameras also count as the same.
  if (camera == playerCamera_ && (!camera || camera->PlayerControlInfo() == playerControlInfo_)) return;
  playerCamera_ = camera;
  InitializeTargetViewMode();
}

// The camera goes on as the player has last seen this character.
void TargetViewWidget::InitializeTargetViewMode() {
  if (!playerCamera_) return;
  playerControlInfo_ = playerCamera_->PlayerControlInfo();
  if (playerControlInfo_) playerCamera_->SetViewMode(playerControlInfo_->cameraControlInfo.viewMode);
  // Asked of the camera, so that the toggle is right even where there is no control info to read.
  const bool isTargetView = playerCamera_->ViewMode() == ViewMode::TargetView;
  SetToggle(targetViewToggle, isTargetView);
  Show(isTargetView);
}

void TargetViewWidget::Show(bool isTargetView) const {
  SetActive(checkMarkImage, isTargetView);
  const Ref<BattleControl>& control = CurrentIngameSetting().IngameControl();
  if (control) control->SetActiveFullTouchStick(!isTargetView);
}

void TargetViewWidget::ImplChangeTargetViewToggle() {
  if (!targetViewToggle || !playerCamera_) return;
  const bool isTargetView = targetViewToggle->isOn;
  playerCamera_->SetViewMode(isTargetView ? ViewMode::TargetView : ViewMode::FreeView);
  if (playerControlInfo_) playerControlInfo_->cameraControlInfo.viewMode = playerCamera_->ViewMode();
  Show(isTargetView);
}

void TargetViewWidget::SetViewMode(bool isTargetView) {
  SetToggle(targetViewToggle, isTargetView);
  // Called outright, so that the camera follows whether or not setting the toggle raises its
  // event.
  ImplChangeTargetViewToggle();
}
