#pragma once
#include "engine/widgets/Pointers.h"
#include "screens/lobby/LobbyCanvas.h"
#include "screens/lobby/LobbySurvey.h"
#include "ui/Page.h"

// Where all ways begin: the player's party by day or by night, buttons to the other screens, and what awaits a player
// who has just come in.
class LobbyPage : public Page, public PointerHandler {
 public:
  // From its layout.
  Ref<Button> surveyButton;
  std::vector<Ref<LobbyCanvas>> LobbyCanvasList;  // by day, by night
  Ref<ButtonUIModule> _eventButtonUIModule;
  Ref<Animator> _eventButtonAnimator;  // of the menu that this button opens: "Isopen"

  int currentCanvas = -1;  // before the first entry

  Task OnEnterPage(Value data) override;
  void OnExitPage() override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  void OnSdkG3dWebViewNativeCall(int code, const std::string& data) override;
  void OnSdkG3dTimeOut(int code, const std::string& data) override;
  void OnSdkG3dLogout(int code, const std::string& data) override;

  // A touch reaches whoever stands there.
  PointerKinds Handles() const override { return static_cast<PointerKinds>(PointerKind::Click); }
  void OnPointer(const PointerEvent& event) override;

  // Places the party anew. While that goes on a further call only has it begin once more.
  Task Refresh();
  void UpdateHDROption();  // the glow of the picture, by its quality
  static ComponentParts Parts();

 private:
  Ref<LobbyCanvas> Canvas() const;
  void BindButtons();
  void ChooseCanvas();
  void CheckLoginReward();
  void CheckHiddenShop();

  LobbySurvey survey_{this};
  bool isPlacing_ = false, placesAgain_ = false;
};
