#pragma once
#include "battle/Forward.h"
#include "engine/ComponentType.h"
#include "engine/widgets/Toggle.h"

class PlayerControlInfo;

// Chooses whether the camera keeps the target in view or turns as the player drags. Each character keeps its choice.
class TargetViewWidget : public Component {
 public:
  Ref<Engine::Toggle> targetViewToggle;
  Ref<SceneObject> checkMarkImage;

  void InitializeTargetViewMode();
  void OnChangeTargetViewToggle() { ImplChangeTargetViewToggle(); }
  void ImplChangeTargetViewToggle();
  void SetViewMode(bool isTargetView);

  void OnStarted() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  void Show(bool isTargetView) const;
  Ref<PlayerCamera> playerCamera_;
  Ref<PlayerControlInfo> playerControlInfo_;
};
