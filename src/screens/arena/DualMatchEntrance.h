/*
 * Declares the duel part of the arena entrance, a component that the common ArenaEntrance
 * interface asks to refresh itself through RequestAndPrintAll. The answer arrives in
 * ReceiveDualMatchInfo, which calls the private Print methods; the time guide can also be opened
 * and closed by its own buttons.
 */
#pragma once
#include "screens/arena/ArenaEntrance.h"
#include "screens/arena/DisplayCahracterInfo.h"
#include "ui/DailyEntries.h"
#include "ui/data/ArenaData.h"

namespace DualMatchNamesForUI {
// Declaring the name is enough, since this header only takes it by reference.
struct DualmatchInfo;
}

// Duels with other players: where the player stands in the leagues, until when they are open, and the way to the next
// one.
class DualMatchEntrance : public Component, public ArenaEntrance {
 public:
  Ref<Text> _leagueNameText;
  std::vector<Ref<SceneObject>> _leagueMarkObjectList;  // from bronze to platinum
  Ref<Image> _matchingRamainTimeGaugeImage;
  Ref<Text> _matchingRemainTimeText;
  Ref<SceneObject> _matchingOpenStateGroupObject, _matchingCloseStateGroupObject, _matchingTimeHelpGroupObject;
  Ref<Text> _rankText, _scoreText, _winCountText, _drawCountText, _loseCountText, _streakWinText, _combatPowerText;
  Ref<ButtonUIModule> _rankButton, _battleStartButton;
  Ref<Text> _entryCountText;
  Ref<DisplayCahracterInfo> _displayCharacterInfo;

  void RequestAndPrintAll() override;
  void SetDisplayCharacterInfo();
  static DailyEntries Entries();

  void OnMatchingTimeHelpButton() { ShowMatchingTimeGuide(true); }
  void OnMatchingTimeHelpCloseButton() { ShowMatchingTimeGuide(false); }
  static ComponentParts Parts();

 private:
  void ReceiveDualMatchInfo(bool result, const DualMatchNamesForUI::DualmatchInfo& info);
  void PrintMatchingState(bool isOpened);
  void PrintStanding();
  void PrintLeague();
  void PrintEntryCount();
  void ShowMatchingTimeGuide(bool isShow) { SetActive(_matchingTimeHelpGroupObject, isShow); }
  void OnMatchingStartButton();

  // Holds the rank of the last answer, for PrintStanding and for the matching page that is opened
  // with it.
  GeneralClassForUI::DualMatchForUI _dualMatch;
};
