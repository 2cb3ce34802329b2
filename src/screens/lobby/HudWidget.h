#pragma once
#include "tables/StaminaTable.h"
#include "ui/Widget.h"

// The top bar of the pages between battles: where the player is, what he has, and a panel of ways to other screens.
// It also lets the stamina grow while the server says nothing.
class HudWidget : public Widget {
 public:
  // From its layout.
  Ref<Text> _pageNameText;
  Ref<SceneObject> _userInfomationObject;
  Ref<Text> CashText, GoldText, StaminaText, StaminaRemainTimeText;
  Ref<ButtonUIModule> _pageShortCut_ButtonUIModule;  // a page may take it over until the next one opens
  Ref<Animator> _pageShortcutAnimator;               // of the panel: "openstate"

  TBL::StaminaTable::Stamina::Handle tbl_Stamina;
  bool _pageShortcutOpenstate = false;

  void InitializeWidget() override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  void Set();
  void SetPageShortCutState(bool isopen);
  void Update() override;
  static ComponentParts Parts();

 private:
  void SetButtons();
  void UpdateStamina();
  void ShowStamina(int point, int max, std::int64_t ticksToNext);

  static constexpr int kFull = -1, kNothing = -2;
  float _progresstime = 0;                                    // seconds since the stamina was looked at
  int shownPoint_ = 0, shownMax_ = 0, shownTime_ = kNothing;  // as minutes and seconds, in seconds
};
