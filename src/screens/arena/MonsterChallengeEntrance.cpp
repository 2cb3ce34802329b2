/*
 * Runs the way into the challenge: the entries left, three difficulties and an entry button whose
 * action depends on both. The server is asked first; its answer updates the rounds, prints the
 * entries, then binds and locks the difficulties and selects the first. Choosing a difficulty sets
 * the record in _monsterChallenge, which is what the ready widget receives when it opens. While a
 * run is in progress, entry is open only at that run's difficulty.
 */
#include "screens/arena/MonsterChallengeEntrance.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/requests/ChallengeRequests.h"
#include "protocol/Characters.h"
#include "protocol/ContentTypes.h"
#include "protocol/PlayerState.h"
#include "screens/shops/EntryOffer.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"

using GeneralClassForUI::MonsterChallengeForUI;
using UIExtension::TextExtension;

static int PlayerLevel() { return Global::DataManager()->GameDataTable()->m_t_character->level; }

// The highest level that a difficulty is made for; 0 where the tables have none.
static int TopLevelOf(int difficulty) {
  int top = 0;
  for (const auto& row : TBL::ArenaChallengeTable::ArenaChallenge::Rows()) {
    if (row.Difficuty_Level == difficulty) top = std::max<int>(top, row.Player_LV);
  }
  return top;
}

ComponentParts MonsterChallengeEntrance::Parts() {
  static constexpr Member fields[] = MEMBERS(MonsterChallengeEntrance, _entryButton, _entryTicketText,
                                             _difficulty1Button, _difficulty2Button, _difficulty3Button);
  return {fields, {}};
}

DailyEntries MonsterChallengeEntrance::Entries() {
  return DailyEntries::Get("Arena_Challenge_EntryCount", GameSlice::eContentType::CONTENT_ARENA_SINGLE);
}

void MonsterChallengeEntrance::RequestAndPrintAll() {
  Requests<ChallengeRequests>().RequestArenaGameChallengeInfoAsync(
      {this, &MonsterChallengeEntrance::ReceiveChallengeInfo}, ShowFailure(GoBack));
}

void MonsterChallengeEntrance::ReceiveChallengeInfo(bool result) {
  if (!result) return GoBack();
  _monsterChallenge.UpdateRoundsInfo();
  SetText(_entryTicketText, Entries().Text());
  SetDifficultyButtons();
  // Comes last, so that the texts and buttons are set by the time the host is turned on.
  SetActive(Host(), true);
}

void MonsterChallengeEntrance::SetDifficultyButtons() {
  constexpr int kClearFirst = 11000212, kClearSecond = 11000213;
  // The tabs count from 0 and the difficulties from 1.
  difficulties_.Bind({_difficulty1Button, _difficulty2Button, _difficulty3Button},
                     {this, [this](int index) { OnDifficultyButton(index + 1); }});
  const auto lock = [](const Ref<ButtonUIModule>& button, int difficultyBefore, int message) {
    // Locked up to and including the top level of the difficulty before: if that is 30, level 30
    // is kept out and level 31 gets in. Where the tables have no rows for it the top is 0, and a
    // positive level passes.
    if (button && PlayerLevel() <= TopLevelOf(difficultyBefore)) button->Lock(TextExtension::GetMessageText(message));
  };
  lock(_difficulty2Button, 1, kClearFirst);
  lock(_difficulty3Button, 2, kClearSecond);
  difficulties_.Select(0);
}

void MonsterChallengeEntrance::OnDifficultyButton(int difficulty) {
  constexpr int kFinishOther = 11000217;
  // With a run in progress at difficulty 2, choosing 1 or 3 locks the entry button and leaves the
  // record as it was; choosing 2 goes on as usual.
  const bool isOther =
      MonsterChallengeForUI::IsProceedChallenge() && MonsterChallengeForUI::GetProceedDifficulty() != difficulty;
  if (!isOther) {
    SetChallengeRecordByDifficulty(difficulty);
    SetEnableEntryButton();
  } else if (_entryButton) {
    _entryButton->Lock(TextExtension::GetMessageText(kFinishOther));
  }
}

void MonsterChallengeEntrance::SetChallengeRecordByDifficulty(int difficulty) {
  // The record is found by level, so the player's level is capped at the top of the difficulty:
  // with a top of 30, level 45 asks for 30 and level 20 for 20.
  _monsterChallenge.SetChallengeRecordByLevel(std::min(PlayerLevel(), TopLevelOf(difficulty)));
}

// A run in progress goes on without another entry.
void MonsterChallengeEntrance::SetEnableEntryButton() {
  constexpr int kBuyEntry = 11000211;
  if (!_entryButton) return;
  const bool canEnter = Entries().left > 0 || MonsterChallengeForUI::IsProceedChallenge();
  if (canEnter) return _entryButton->SetButtonAction(true, {this, &MonsterChallengeEntrance::OpenReadyWidget});
  // After a purchase this runs SetEnableEntryButton again, which replaces the buying action by the
  // entering one if entries are now left.
  const auto bought = [this](bool result) {
    if (!result) return;
    SetText(_entryTicketText, Entries().Text());
    SetEnableEntryButton();
  };
  const auto buy = [this, bought] {
    Requests<ChallengeRequests>().RequestArenaGameChallengeEntryResetAsync({this, bought}, ShowFailure());
  };
  _entryButton->SetButtonAction(
      false, {this, [this, buy] { OfferEntries("Arena_Challenge_EntryCountSale01", kBuyEntry, {this, buy}); }});
}

void MonsterChallengeEntrance::OpenReadyWidget() {
  OpenScreen("Widgets/MonsterChallengeReadyWidget", _monsterChallenge);
}

void MonsterChallengeEntrance::OpenReadyWidgetWhenShortcut() {
  // No button has chosen a difficulty on this way in, so the record must be set from the run
  // before the widget receives _monsterChallenge.
  SetChallengeRecordByDifficulty(MonsterChallengeForUI::GetProceedDifficulty());
  OpenReadyWidget();
}
