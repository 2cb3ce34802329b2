/*
 * Fills the screen that follows a duel from the result handed to it on entry. Entry keeps the
 * result, wires two buttons and prints the title, score, record, reward and the player's own
 * character; without a result it turns to the arena's page instead. The score and medals come from
 * the result itself, while rank, record and streak are asked of DualMatchForUI, and gold is worked
 * out from two states of the player's tables. Leaving ends the network session and gives the
 * character's model back.
 */
#include "screens/arena/DualMatchResultSettlePage.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "protocol/Battles.h"
#include "protocol/Matches.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "screens/friends/UserInfoWidget.h"
#include "ui/Marks.h"
#include "ui/PageManager.h"
#include "ui/PlayerProfile.h"
#include "ui/UIExtension.h"
#include "ui/data/ArenaData.h"
#include "ui/rewards/RewardItemElement.h"

using GameSlice::eGameResult;
using GeneralClassForUI::DualMatchForUI;
using UIExtension::TextExtension;

ComponentParts DualMatchResultSettlePage::Parts() {
  static constexpr Member fields[] = MEMBERS(DualMatchResultSettlePage, _myCharacterUISlot, _titleObjectList, _rankText,
                                             _addScoreText, _battleScoreText, _streakWinText, _rewardItemUIModule);
  return {fields, {}};
}

Task DualMatchResultSettlePage::OnEnterPage(Value battleResultData) {
  // Print and its helpers dereference this pointer without a test, so they may run only in the
  // branch where it is set.
  _battleResultData = ResultIn(battleResultData);
  if (_battleResultData) {
    SetCustomButton(0, {this, &DualMatchResultSettlePage::OnUserInfo});
    SetCustomButton(1, {this, [this] { OnPageTransition("ArenaPage"); }});
    Print();
  } else {
    OnPageTransition("ArenaPage");
  }
  co_await Page::OnEnterPage(battleResultData);
}

// The duel's room ends with it.
void DualMatchResultSettlePage::OnExitPage() {
  if (const auto& room = Global::NetworkManager()->NetworkGameSessionProxy()) room->EndSession();
  // Besides giving the model back, this makes visible again the weapon that Fighter::Show hid.
  _myCharacter.Release();
  Page::OnExitPage();
}

void DualMatchResultSettlePage::Print() {
  constexpr int kRank = 160221, kRecord = 160381, kStreak = 160360;
  const DualMatchForUI::Record record = DualMatchForUI::GetMyBattleScore();
  PrintTitle();
  SetText(_rankText, TextExtension::GetText(kRank, DualMatchForUI::GetMyRank()));
  PrintAddScore();
  SetText(_battleScoreText, TextExtension::GetText(kRecord, record.won, record.lost, record.drawn));
  SetText(_streakWinText, TextExtension::GetText(kStreak, DualMatchForUI::GetStreakWin()));
  PrintReward();
  _myCharacter.Show(_myCharacterUISlot, *Global::DataManager()->GameDataTable()->m_t_character);
}

void DualMatchResultSettlePage::PrintTitle() {
  const eGameResult result = _battleResultData->GameResult;
  // The enumerators serve as indices into the list. Whatever is neither a win nor a draw is shown
  // as a defeat.
  ShowOnly(_titleObjectList, result == eGameResult::GameResult_Win    ? Win
                             : result == eGameResult::GameResult_Draw ? Draw
                                                                      : Lose);
}

void DualMatchResultSettlePage::PrintAddScore() {
  constexpr int kScore = 160225;
  const int added = _battleResultData->addScore;
  // A gain of 12 is passed on as "+12" in green, a loss of 5 as "-5" in red and 0 as "0" in white;
  // only the plus sign has to be added by hand.
  const char* const colour = added > 0 ? "green" : added < 0 ? "red" : "white";
  const std::string score = added > 0 ? fmt::format("+{}", added) : std::to_string(added);
  SetText(_addScoreText, fmt::format("<color={}>{}</color>", colour, TextExtension::GetText(kScore, score)));
}

void DualMatchResultSettlePage::PrintReward() {
  const auto& before = _battleResultData->before_GameTables;  // the answer doesn't tell of gold
  // Gold held now less gold held before: 1500 now and 1200 before give 300. Without the earlier
  // tables the reward shows 0.
  const std::int64_t gold =
      before ? Global::DataManager()->GameDataTable()->m_t_player->gold - before->m_t_player->gold : 0;
  const RewardItemCollection::Item medals[] = {{kArenaPointItem, _battleResultData->addArenaPoint}};
  RewardItemCollection rewards;
  rewards.AddRewards({.gold = gold}, medals);
  if (_rewardItemUIModule) _rewardItemUIModule->SetInfo(rewards);
}

void DualMatchResultSettlePage::OnUserInfo() {
  const std::int64_t own = Global::DataManager()->GameDataTable()->uid;
  for (const auto& player : _battleResultData->MatchedPalyers) {
    // The first entry that is neither null nor the player's own is taken as the opponent, and the
    // loop ends with it. A uid of 0 opens no profile.
    if (!player || player->uid == own) continue;
    if (player->uid == 0) return;
    return PlayerProfile::Open(
        player->uid, {this, [] {
                        // Looked up only when the callback runs, and the widget may not be found
                        // then.
                        const auto profile = Global::PageManager()->GetWidget<UserInfoWidget>("Widgets/UserInfoWidget");
                        if (profile) profile->SetEnableCloseButton();
                      }});
  }
}
