/*
 * Keeps the toggle, the controller's auto-battle flag and the stored setting in step. A change of
 * the toggle goes out to the controller and the setting, while a change made at the controller is
 * noticed by Update, which compares the two each frame. The controller may appear after the widget
 * or be replaced, so the last one seen is remembered.
 */
#include "screens/battle/control/AutoBattleWidget.h"

#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/GameManager.h"
#include "core/Global.h"

ComponentParts AutoBattleWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(AutoBattleWidget, autoBattleToggle, checkMarkImage, focusButton);
  return {fields, {}};
}

void AutoBattleWidget::OnStarted() {
  if (autoBattleToggle) autoBattleToggle->onValueChanged.Add({this, [this](bool) { OnChangeAutoBattleToggle(); }});
  const IngameManager* battle = Level::IngameManager();
  // In a tutorial the button gets no action.
  if (battle && !battle->IsTutorial && focusButton)
    focusButton->onClick.Add({this, &AutoBattleWidget::OnPressFocusButton});
  IngameSetting& setting = CurrentIngameSetting();
  setting.LoadAutoBattleMode();
  SetToggle(autoBattleToggle,
            setting.IsMultiPlayerGame() ? setting.NetworkAutoBattleMode : setting.LocalAutoBattleMode());
  ShowFocusButton(autoBattleToggle && autoBattleToggle->isOn);
}

void AutoBattleWidget::OnDisabled() { CurrentIngameSetting().SaveAutoBattleMode(); }

// A new controller gets the player's choice at once.
void AutoBattleWidget::Update() {
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  const Ref<PlayerController> controller = battle ? battle->PlayerController : nullptr;
  SetEnabled(autoBattleToggle, static_cast<bool>(controller));
  // At this moment the toggle wins over the controller; from the next frame on the controller wins
  // over the toggle. A change to null only drops the old reference, as HandOver then returns at
  // once.
  if (controller != playerController_) {
    playerController_ = controller;
    return HandOver();
  }
  if (!controller || !autoBattleToggle || autoBattleToggle->isOn == controller->IsAutoBattleMode) return;
  autoBattleToggle->isOn = controller->IsAutoBattleMode;  // a key has switched it
  Show(controller->IsAutoBattleMode);
}

void AutoBattleWidget::Show(bool isOn) {
  SetActive(checkMarkImage, isOn);
  ShowFocusButton(isOn);
  // Back to -1, so that the next press of the focus button, which adds 1, asks for index 0.
  if (const Ref<BattlePage>& page = CurrentIngameSetting().IngameBattlePage) page->SetFocusingIndex(-1);
}

void AutoBattleWidget::HandOver() {
  if (!playerController_ || !autoBattleToggle) return;
  playerController_->IsAutoBattleMode = autoBattleToggle->isOn;
  SetActive(checkMarkImage, playerController_->IsAutoBattleMode);
}

void AutoBattleWidget::ImplChangeAutoBattleToggle() {
  if (!autoBattleToggle) return;
  const bool isOn = autoBattleToggle->isOn;
  HandOver();
  Show(isOn);
  IngameSetting& setting = CurrentIngameSetting();
  // Without a battle page the switch still reaches the controller and the screen, but isn't
  // written to the setting.
  if (!setting.IngameBattlePage) return;
  if (setting.IsMultiPlayerGame()) {
    setting.NetworkAutoBattleMode = isOn;
  } else {
    setting.SetLocalAutoBattleMode(isOn);
  }
}

void AutoBattleWidget::ShowFocusButton(bool show) {
  // This option keeps the button visible even when auto battle is off, so a call with false
  // doesn't always hide it.
  const bool looksOn = Global::GameManager()->Setting()->_companionBattle;
  if (looksOn && Level::IngameManager()) Level::IngameManager()->TestCompanion();
  SetActive(focusButton, show || looksOn);
}

void AutoBattleWidget::ImplPressFocusButton() {
  const Ref<BattlePage>& page = CurrentIngameSetting().IngameBattlePage;
  if (page) page->SetFocusingIndex(page->FocusingIndex() + 1);
}
