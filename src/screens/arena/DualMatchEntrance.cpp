/*
 * Fills the entrance to the duels from the server's answer and leads on to the search for an
 * opponent. RequestAndPrintAll asks, and ReceiveDualMatchInfo keeps the rank, works out whether
 * duels are open, prints each part and binds the buttons. The start button first checks the
 * entries left, offering more if there are none, and then asks the server again before it opens
 * the matching page. The rank kept in _dualMatch travels with it to that page.
 */
#include "screens/arena/DualMatchEntrance.h"

#include "base/Entries.h"
#include "battle/stats/CombatPower.h"
#include "core/Global.h"
#include "network/requests/MatchRequests.h"
#include "player/OpeningHours.h"
#include "protocol/ContentTypes.h"
#include "protocol/Matches.h"
#include "screens/shops/EntryOffer.h"
#include "ui/Marks.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/controls/Countdown.h"

using DualMatchNamesForUI::DualmatchInfo;
using GeneralClassForUI::DualMatchForUI;
using UIExtension::TextExtension;

static constexpr auto kOpen = GameSlice::eMultiGameContentState::eMultiGameContentState_Open;

ComponentParts DualMatchEntrance::Parts() {
  static constexpr Member fields[] = MEMBERS(
      DualMatchEntrance, _leagueNameText, _leagueMarkObjectList, _matchingRamainTimeGaugeImage, _matchingRemainTimeText,
      _matchingOpenStateGroupObject, _matchingCloseStateGroupObject, _matchingTimeHelpGroupObject, _rankText,
      _scoreText, _winCountText, _drawCountText, _loseCountText, _streakWinText, _combatPowerText, _rankButton,
      _battleStartButton, _entryCountText, _displayCharacterInfo);
  static constexpr NamedOperation operations[] = {OPERATION(DualMatchEntrance, OnMatchingTimeHelpButton),
                                                  OPERATION(DualMatchEntrance, OnMatchingTimeHelpCloseButton)};
  return {fields, operations};
}

// The printed count and the check at the start button both come through here, so they follow the
// same limit.
DailyEntries DualMatchEntrance::Entries() {
  return DailyEntries::Get("DuelMatch_EntryCount", GameSlice::eContentType::CONTENT_ARENA_DUAL_MATCH);
}

void DualMatchEntrance::SetDisplayCharacterInfo() {
  if (_displayCharacterInfo) _displayCharacterInfo->Set();
  SetText(_combatPowerText, std::to_string(DataExtension::GetPlayerCombatPower()));
}

void DualMatchEntrance::RequestAndPrintAll() {
  Requests<MatchRequests>().RequestArenaDualMatchInfoAsync({this, &DualMatchEntrance::ReceiveDualMatchInfo},
                                                           ShowFailure());
}

void DualMatchEntrance::ReceiveDualMatchInfo(bool result, const DualmatchInfo& info) {
  if (!result) return GoBack();
  _dualMatch.ServerReceivedMyRank = info.out_rank;
  // Duels count as open only if the server says so and IsDualMatchOpen gives a window; otherwise
  // the closed group is shown and no countdown starts.
  const auto window = info.eDualmatch_State == kOpen ? IsDualMatchOpen() : std::nullopt;
  PrintMatchingState(window.has_value());
  if (window) {
    // The callback turns the display to closed without another request to the server.
    DayWindow::Show(_matchingRamainTimeGaugeImage, _matchingRemainTimeText, window->open, window->close,
                    {this, [this] { PrintMatchingState(false); }});
  }
  ShowMatchingTimeGuide(false);
  PrintStanding();
  PrintLeague();
  PrintEntryCount();
  SetDisplayCharacterInfo();
  if (_rankButton) _rankButton->SetButtonAction(true, {this, [] { OpenScreen("Widgets/DualMatchLeagueWidget"); }});
  if (_battleStartButton) _battleStartButton->SetButtonAction(true, {this, &DualMatchEntrance::OnMatchingStartButton});
  // Switched on last, when everything in it has been filled.
  SetActive(Host(), true);
}

void DualMatchEntrance::PrintMatchingState(bool isOpened) {
  SetActive(_matchingOpenStateGroupObject, isOpened);
  SetActive(_matchingCloseStateGroupObject, !isOpened);
}

void DualMatchEntrance::PrintStanding() {
  constexpr int kRank = 130301, kScore = 160225;
  const DualMatchForUI::Record record = DualMatchForUI::GetMyBattleScore();
  // Before the first duel a dash stands in place of the rank the server sent.
  SetText(_rankText,
          DualMatchForUI::IsFirstTime() ? "-" : TextExtension::GetText(kRank, _dualMatch.ServerReceivedMyRank));
  SetText(_scoreText, TextExtension::GetText(kScore, DualMatchForUI::GetMyScore()));
  SetText(_winCountText, std::to_string(record.won));
  SetText(_drawCountText, std::to_string(record.drawn));
  SetText(_loseCountText, std::to_string(record.lost));
  SetText(_streakWinText, std::to_string(DualMatchForUI::GetStreakWin()));
}

void DualMatchEntrance::PrintLeague() {
  const auto league = DualMatchForUI::GetMyLeague();
  const auto row = DualMatchForUI::CalcLeagueInfoRecord(league);
  SetText(_leagueNameText, row ? row->League_Name : "");
  // League values are one ahead of the list positions: value 3 lights mark 2.
  ShowOnly(_leagueMarkObjectList, static_cast<int>(league) - 1);
}

void DualMatchEntrance::PrintEntryCount() { SetText(_entryCountText, Entries().Text()); }

void DualMatchEntrance::OnMatchingStartButton() {
  constexpr int kBuyMatch = 11000258;
  if (Entries().left < 1) {
    // A purchase only renews the printed count. The player has to press start again to search.
    const auto refresh = [this](bool isBought) {
      if (isBought) PrintEntryCount();
    };
    return OfferEntries("DuelMatch_EntryCountSale01", kBuyMatch,
                        {this, [this, refresh] {
                           Requests<MatchRequests>().RequestArenaDualMatchEntryResetAsync({this, refresh},
                                                                                          ShowFailure());
                         }});
  }
  // Asks afresh because the duels may have closed since the entrance was printed. In that case the
  // guide to the opening times appears instead of the search.
  const auto start = [this](bool result, const DualmatchInfo& info) {
    if (!result || !IsThere()) return;
    if (info.eDualmatch_State != kOpen) return ShowMatchingTimeGuide(true);
    // This answer's rank isn't copied, so the page receives the one from the last
    // ReceiveDualMatchInfo.
    OpenScreen("DualMatchMatchingPage", _dualMatch);
  };
  Requests<MatchRequests>().RequestArenaDualMatchInfoAsync({this, start}, ShowFailure());
}
