/*
 * Opens and closes the two pause panels and carries out what their buttons ask for. OnEnabled
 * hides both panels, then binds the buttons, and the kind of battle at that moment decides which
 * panel the pause button opens. Only the panel for one player touches the clock, and it does so
 * through ActiveSinglePausePanel, so showing that panel any other way would leave the pause state
 * behind.
 */
#include "screens/battle/control/PausePanel.h"

#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "network/requests/PartyRaidRequests.h"
#include "platform/PluginManager.h"
#include "protocol/Matches.h"

#include <algorithm>

ComponentParts PausePanel::Parts() {
  static constexpr Member fields[] =
      MEMBERS(PausePanel, _pauseMenuButton, _singlePausePanel, _singleResumeButton, _singleQuitButton, _victorytestBtn,
              _multiPausePanel, _multiconfirmButton, _multicancelButton);
  return {fields, {}};
}

void PausePanel::OnEnabled() {
  Init();
  Set();
  if (Global::PluginManager()) Global::PluginManager()->OnPauseMenu = {this, &PausePanel::OnPauseMenu};
}

// A battle that ends under the panel, such as by a login elsewhere, must not leave the clock standing.
void PausePanel::OnDisabled() {
  if (_singlePausePanel && _singlePausePanel->IsActiveSelf()) ActiveSinglePausePanel(false);
  if (Global::PluginManager()) Global::PluginManager()->OnPauseMenu = {};
}

void PausePanel::Init() {
  // The panels are hidden directly, without ActiveSinglePausePanel, so that enabling this leaves
  // the battle's pause state alone.
  SetActive(_singlePausePanel, false);
  SetActive(_multiPausePanel, false);
  const bool isDeveloping = Global::GameManager()->Setting()->buildConfig == BuildConfig::DEBUG;
  SetActive(_victorytestBtn, isDeveloping && kThisBuild == BuildConfig::DEBUG);
  CurrentIngameSetting().PausePanel = this;
}

void PausePanel::Set() {
  // The action may be a method or a lambda; buttons that the layout lacks are passed over.
  const auto bind = [this](const Ref<ButtonUIModule>& button, auto action) {
    if (button) button->SetButtonAction(true, {this, action});
  };
  if (CurrentIngameSetting().IsMultiPlayerGame()) {
    bind(_pauseMenuButton, &PausePanel::OnMultiPopUp);
  } else {
    bind(_pauseMenuButton, &PausePanel::OnSinglePausePanel);
  }
  bind(_singleResumeButton, &PausePanel::OnResume);
  bind(_singleQuitButton, [this] { OnQuit(false); });
#ifndef NDEBUG  // no setting may bring victories for nothing into the players' build
  bind(_victorytestBtn, [this] { OnQuit(true); });
#endif
  bind(_multiconfirmButton, &PausePanel::OnGiveUP);
  bind(_multicancelButton, [this] { ActiveMultiPausePanel(false); });
}

bool PausePanel::IsEnable() {
  // Without a manager the answer is yes while in game, so OnQuit has to test for one itself.
  return Global::IsInGame() && (!Level::IngameManager() || Level::IngameManager()->IsInBattle());
}

// While the display is hidden, as in a cutscene, time would stand still under a panel that nobody sees.
static bool MayOpen() {
  return PausePanel::IsEnable() && (!Level::IngameManager() || Level::IngameManager()->ShowIngameUIs());
}

void PausePanel::ActiveSinglePausePanel(bool ison) {
  // Without a panel the battle isn't paused either, or there would be no button to resume it.
  if (!_singlePausePanel) return;
  SetActive(_singlePausePanel, ison);
  if (Level::IngameManager()) Level::IngameManager()->SetIsPaused(ison);
}

void PausePanel::OnPauseMenu() {
  // Going through the button makes the back key take the path that Set has bound, with the same
  // tests as a tap.
  if (_pauseMenuButton) _pauseMenuButton->OnClick();
}

void PausePanel::OnSinglePausePanel() {
  if (MayOpen()) ActiveSinglePausePanel(true);
}

void PausePanel::OnResume() { ActiveSinglePausePanel(false); }

void PausePanel::OnQuit(bool huntingSuccess) {
  // The panel closes and the clock runs again before the tests, so this happens even when the
  // battle is already decided and nothing is left to quit.
  ActiveSinglePausePanel(false);
  IngameManager* const battle = Level::IngameManager();
  if (!IsEnable() || !battle) return;
  // A win counts at least one second: 0.3 becomes 1, while 42 stays 42.
  if (huntingSuccess) battle->BattleElapsedTime = std::max(1.0f, battle->BattleElapsedTime);
  battle->GameOver(huntingSuccess ? GameSlice::eGameResult::GameResult_Win : GameSlice::eGameResult::GameResult_Lose);
}

void PausePanel::OnMultiPopUp() {
  if (MayOpen()) ActiveMultiPausePanel(true);
}

void PausePanel::OnGiveUP() {
  // In a LowRaid one leaves the party by a request of its own; other battles give up through their
  // manager. The panel closes right after, without waiting for an answer.
  if (CurrentIngameSetting().IngameBattleType == IngameBattleType::LowRaid) {
    Requests<PartyRaidRequests>().RequestMonsterAssaultDenPartyLeave();
  } else if (Level::IngameManager()) {
    Level::IngameManager()->RequestGiveup();
  }
  ActiveMultiPausePanel(false);
}
