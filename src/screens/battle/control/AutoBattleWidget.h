#pragma once
#include "battle/Forward.h"
#include "engine/ComponentType.h"
#include "engine/widgets/Toggle.h"

// Lets the machine fight for the player. The choice is kept for battles alone and for those with others. Meanwhile a
// button leads the camera from one companion to the next.
class AutoBattleWidget : public Component {
 public:
  // From its layout.
  Ref<Engine::Toggle> autoBattleToggle;
  Ref<SceneObject> checkMarkImage;
  Ref<Button> focusButton;

  void OnChangeAutoBattleToggle() { ImplChangeAutoBattleToggle(); }
  void ImplChangeAutoBattleToggle();
  void ShowFocusButton(bool show);
  void OnPressFocusButton() { ImplPressFocusButton(); }
  void ImplPressFocusButton();

  void OnStarted() override;
  void OnDisabled() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  void HandOver();
  void Show(bool isOn);
  Ref<PlayerController> playerController_;
};
