/*
 * Fills the league's panel from the server's answer and leads on to the room. The tab asks through
 * RequestAndPrintAll, a shortcut through OnClickShortCut, and both end in
 * ReceiveCompanionBattleUserInfo. That keeps the answer in _battleInfo, which OnClickReady hands
 * to the room, so the room must not be opened before an answer has come.
 */
#include "screens/arena/CompanionMatchEntrance.h"

#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/CompanionBattleRequests.h"
#include "screens/arena/CompanionLeague.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"

using UIExtension::TextExtension;

ComponentParts CompanionMatchEntrance::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CompanionMatchEntrance, _companionIcon, _emptyIcon, _timeGauge, _remainTime, _myRank, _myRankPer,
              _winText, _drawText, _loseText, _winPer, _battlePower);
  static constexpr NamedOperation operations[] = {OPERATION(CompanionMatchEntrance, OnClickReady),
                                                  OPERATION(CompanionMatchEntrance, OnClickRewardList)};
  return {fields, operations};
}

void CompanionMatchEntrance::RequestAndPrintAll() {
  Requests<CompanionBattleRequests>().RequestCompanionBattleUserCheckAsync(
      {this, &CompanionMatchEntrance::ReceiveCompanionBattleUserInfo}, ShowFailure(GoBack));
}

void CompanionMatchEntrance::OnClickShortCut() {
  const auto received = [this](bool success, const Standing& info) {
    // This comes first because it stores the standing that OnClickReady passes on.
    ReceiveCompanionBattleUserInfo(success, info);
    if (success && IsThere()) OnClickReady();
  };
  const auto ask = [this, received] {
    // Checked again because the player may have left while the call waited for the network.
    if (!IsThere()) return;
    Requests<CompanionBattleRequests>().RequestCompanionBattleUserCheckAsync({this, received}, ShowFailure(GoBack));
  };
  Global::NetworkManager()->WhenFree({this, ask});
}

void CompanionMatchEntrance::ReceiveCompanionBattleUserInfo(bool success, const Standing& info) {
  constexpr int kRank = 160353, kTop = 160354, kWon = 160356;
  if (!success || !info) return GoBack();
  _battleInfo = info;
  // Rank and percentage come from the answer, but the battles and the party come from the player's
  // own record.
  const auto& record = CompanionLeague::Record();
  SetText(_myRank, TextExtension::GetText(kRank, info->ranking));
  SetText(_myRankPer, TextExtension::GetText(kTop, info->rank_per));
  SetText(_winText, std::to_string(record.win));
  SetText(_drawText, std::to_string(record.draw));
  SetText(_loseText, std::to_string(record.lose));
  SetText(_winPer, TextExtension::GetText(kWon, CompanionLeague::WinRate()));
  SetText(_battlePower, std::to_string(CompanionLeague::PartyPower()));
  const std::vector<int> party = CompanionLeague::Party();
  for (std::size_t i = 0; i < _companionIcon.size(); ++i) {
    // Icons beyond the party's size get no row. With two companions and three icons, the third is
    // hidden and the empty mark beside it is shown.
    const auto row = i < party.size() ? TBL::CharacterTable::Character::Find(party[i]) : nullptr;
    SetActive(_companionIcon[i], row != nullptr);
    if (i < _emptyIcon.size()) SetActive(_emptyIcon[i], !row);
    if (row && _companionIcon[i]) _companionIcon[i]->SetIcon(row);
  }
  CompanionLeague::ShowHours(_timeGauge, _remainTime);
  // ArenaPage has hidden the panel. It is shown last, when its contents are set, and stays hidden
  // if the request failed.
  SetActive(Host(), true);
}

void CompanionMatchEntrance::OnClickReady() { OpenScreen("Widgets/CompanionMatchRoomWidget", _battleInfo); }
void CompanionMatchEntrance::OnClickRewardList() { OpenScreen("Widgets/CompanionMatchRewardListWidget"); }
