#pragma once
#include "ui/controls/ButtonUIModule.h"

// The pause button of a battle and what it opens: a battle of one player stands still under its panel; in a battle with
// others, which goes on, the player can give up. The device's back button presses it too.
class PausePanel : public Component {
 public:
  Ref<ButtonUIModule> _pauseMenuButton;
  Ref<SceneObject> _singlePausePanel;
  Ref<ButtonUIModule> _singleResumeButton, _singleQuitButton;
  Ref<ButtonUIModule> _victorytestBtn;  // of development builds
  Ref<SceneObject> _multiPausePanel;
  Ref<ButtonUIModule> _multiconfirmButton, _multicancelButton;

  void OnEnabled() override;
  void OnDisabled() override;
  void OnPauseMenu();
  void OnResume();
  void OnQuit(bool huntingSuccess);
  void OnGiveUP();
  // Whether the battle may be paused and quit: not before it has begun, and not once it is decided.
  static bool IsEnable();
  static ComponentParts Parts();

 private:
  void Init();
  void Set();
  void OnSinglePausePanel();
  void OnMultiPopUp();
  void ActiveSinglePausePanel(bool ison);
  void ActiveMultiPausePanel(bool ison) { SetActive(_multiPausePanel, ison); }
};
