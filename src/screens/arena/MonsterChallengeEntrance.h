#pragma once
#include "screens/arena/ArenaEntrance.h"
#include "ui/DailyEntries.h"
#include "ui/controls/TabButtons.h"
#include "ui/data/ArenaData.h"

// The challenge: its difficulties, of which the next one opens above the levels of the one before, and the way in.
class MonsterChallengeEntrance : public Component, public ArenaEntrance {
 public:
  Ref<ButtonUIModule> _entryButton;
  Ref<Text> _entryTicketText;
  Ref<ButtonUIModule> _difficulty1Button, _difficulty2Button, _difficulty3Button;

  void RequestAndPrintAll() override;
  // The rounds of the run in progress, at once.
  void OpenReadyWidgetWhenShortcut();
  static DailyEntries Entries();
  static ComponentParts Parts();

 private:
  void ReceiveChallengeInfo(bool result);
  void SetDifficultyButtons();
  void OnDifficultyButton(int difficulty);
  void SetChallengeRecordByDifficulty(int difficulty);
  void SetEnableEntryButton();
  void OpenReadyWidget();

  GeneralClassForUI::MonsterChallengeForUI _monsterChallenge;
  TabButtons difficulties_;
};
