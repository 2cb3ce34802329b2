/*
 * Shows the duel leagues in a window with three tabs: the ranking, the rewards and a general view.
 * OnInfoTypeButton hides both panels and opens the chosen one. DualMatchLeaguePanel does what the
 * two share: it keeps the league shown, binds the arrows and calls PrintAll, which each panel
 * fills in its own way. The ranking is drawn from the list kept in UIManager first and again when
 * the server answers. The player's card at the end is independent of the window.
 */
#include "screens/arena/DualMatchLeagueWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/requests/MatchRequests.h"
#include "protocol/PlayerState.h"
#include "ui/Marks.h"
#include "ui/PlayerProfile.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/data/ArenaData.h"

using GeneralClassForUI::DualMatchForUI;
using UIExtension::TextExtension;

// ---- Players

ComponentParts DualMatchRankListUIElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(DualMatchRankListUIElement, _topRankIconImageList, _ratingText, _levelText, _nickText, _scoreText,
              _battleScoreText, _meMarkImage, _meBackgroundImage, _buttonUIModule);
  return {fields, {}};
}

void DualMatchRankListUIElement::Set(const GameSlice::MatchRankInfo& player) {
  constexpr int kRecord = 160381;
  // Ranks count from 1 and icons from 0: rank 1 lights icon 0, while rank 4 gives index 3, beyond
  // the first three.
  ShowOnly(_topRankIconImageList, player.rank - 1);
  SetText(_ratingText, StringUtil::Format("{0:n0}", player.rank));
  SetText(_levelText, UIManager::ChangeLevelToString(player.level));
  UIExtension::SetPlayerText(_nickText, player.nick_name);
  SetText(_scoreText, std::to_string(player.score));
  SetText(_battleScoreText, TextExtension::GetText(kRecord, player.win_count, player.lose_count, player.draw_count));
  // The player's own row is found by nickname, whereas the profile below is opened by uid.
  const bool isMe = player.nick_name == Global::DataManager()->GameDataTable()->nick_name;
  SetActive(_meMarkImage, isMe);
  SetActive(_meBackgroundImage, isMe);
  if (!_buttonUIModule) return;
  // The uid is copied into the callback, which may run long after the reference to the player has
  // ended.
  _buttonUIModule->SetButtonAction(true, {this, [uid = player.uid] { PlayerProfile::Open(uid); }});
}

// ---- A league

ComponentParts DualMatchLeaguePanel::Parts() {
  static constexpr Member fields[] =
      MEMBERS(DualMatchLeaguePanel, _leagueNameText, _prevLeagueButton, _nextLeagueButton);
  return {fields, {}};
}

// Each opening starts again from the player's own league, whatever was shown before.
void DualMatchLeaguePanel::Open() {
  const auto lead = [this](League (*next)(League)) {
    // The step is worked out at the touch, from the league shown then, so repeated touches walk on
    // from league to league instead of returning to the same neighbour.
    return Callback<>(this, [this, next] { Show(next(_leagueType)); });
  };
  if (_prevLeagueButton) _prevLeagueButton->SetButtonAction(true, lead(DualMatchForUI::GetPrevLeague));
  if (_nextLeagueButton) _nextLeagueButton->SetButtonAction(true, lead(DualMatchForUI::GetNextLeague));
  SetActive(Host(), true);
  Show(DualMatchForUI::GetMyLeague());
}

void DualMatchLeaguePanel::Show(League league) {
  // Has to be set before PrintAll, because the ranking's answer is compared with Shown().
  _leagueType = league;
  const auto row = DualMatchForUI::CalcLeagueInfoRecord(league);
  SetText(_leagueNameText, row ? row->League_Name : "");
  PrintAll(league);
}

ComponentParts DualMatchLeagueRankPanel::Parts() {
  static constexpr Member fields[] = MEMBERS(DualMatchLeagueRankPanel, _rankListUI);
  return {fields, {}};
}

// As it was told last, until the answer is there. That belongs to the league that was asked for.
void DualMatchLeagueRankPanel::PrintAll(League league) {
  UIManager& ui = *Global::UIManager();
  const auto& known = ui.GetDualMatchRankList(league);
  if (_rankListUI) _rankListUI->Set(known);
  const auto received = [this, league](const MatchRequests::Ranking& players, bool isDone) {
    // Until the request reports that it is done, the list is neither stored nor drawn.
    if (!isDone) return;
    Global::UIManager()->SetDualMatchRankList(league, players);
    // If the player moves from league 2 to 3 before the answer for 2 arrives, that ranking is
    // stored for later but the list on screen stays that of 3.
    if (league == Shown() && _rankListUI) _rankListUI->Set(Global::UIManager()->GetDualMatchRankList(league));
  };
  // The first argument tells the request whether there is nothing to show yet for this league.
  Requests<MatchRequests>().RequestArenaDualMatchRankingList(known.empty(), league, {this, received}, ShowFailure());
}

ComponentParts DualMatchLeagueRewardPanel::Parts() {
  static constexpr Member fields[] = MEMBERS(DualMatchLeagueRewardPanel, _leagueRewardItemUIModule,
                                             _rankRewardItemUIModuleList, _rankRewardRankNameText);
  return {fields, {}};
}

void DualMatchLeagueRewardPanel::PrintAll(League league) {
  constexpr int kRank = 130301;
  const auto row = DualMatchForUI::CalcLeagueInfoRecord(league);
  // Without a row the rewards printed before stay as they are.
  if (!row) return;
  // Arena points aren't a currency field here; they are added as an item, next to the gold and
  // cash.
  const auto show = [](const Ref<RewardItemUIModule>& module, int gold, int cash, int points) {
    const RewardItemCollection::Item item{kArenaPointItem, points};
    RewardItemCollection rewards;
    rewards.AddRewards({.gold = gold, .cash = cash}, std::span(&item, 1));
    if (module) module->SetInfo(rewards);
  };
  show(_leagueRewardItemUIModule, row->League_RewardGold, row->League_RewardCash, row->League_RewardArenaPoint);
  // The gold list decides how many ranks there are, so the cash and point lists must be at least
  // as long. With three modules and two gold entries, two modules are filled and the third is left
  // untouched.
  const std::size_t ranks = std::min(_rankRewardItemUIModuleList.size(), row->League_RankRewardGold.size());
  for (std::size_t i = 0; i < ranks; ++i) {
    show(_rankRewardItemUIModuleList[i], row->League_RankRewardGold[i], row->League_RankRewardCash[i],
         row->League_RankRewardArenaPoint[i]);
    if (i < _rankRewardRankNameText.size()) SetText(_rankRewardRankNameText[i], TextExtension::GetText(kRank, i + 1));
  }
}

// ---- The window

ComponentParts DualMatchLeagueWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(DualMatchLeagueWidget, _rankPanel, _rewardPanel, _leagueInfoGroupObject);
  return {fields, {}};
}

void DualMatchLeagueWidget::InitializeWidget(const Value& data) {
  constexpr int kClose = 3;
  Widget::InitializeWidget(data);
  SetCustomButton(kClose, {this, &DualMatchLeagueWidget::OnRemoveSelf});
  // Buttons 0 to 2 are the tabs, in the order of eInfoType, and button 3 closes. The smaller size
  // is taken because first() must not be asked for more buttons than the list has.
  tabs_.Bind(std::span(ButtonList).first(std::min<std::size_t>(kClose, ButtonList.size())),
             {this, &DualMatchLeagueWidget::OnInfoTypeButton});
  // _infoType is static, so a new window begins with the tab that was chosen last.
  tabs_.Select(_infoType);
}

void DualMatchLeagueWidget::OnInfoTypeButton(int type) {
  _infoType = type;
  // Both are hidden before one is opened; Open switches its own panel on again and prints it anew.
  SetActive(_rankPanel, false);
  SetActive(_rewardPanel, false);
  SetActive(_leagueInfoGroupObject, type == kLeague);
  if (type == kRank && _rankPanel) _rankPanel->Open();
  if (type == kReward && _rewardPanel) _rewardPanel->Open();
}

// ---- A player's card

ComponentParts DualMatchPlayerMatchInfoPanel::Parts() {
  static constexpr Member fields[] =
      MEMBERS(DualMatchPlayerMatchInfoPanel, _nickText, _levelText, _combatPowerText, _rankText);
  return {fields, {}};
}

// Also makes the card visible, which Init had hidden.
void DualMatchPlayerMatchInfoPanel::Print(const std::string& nick, int level, int combatPower, int rank) {
  constexpr int kRank = 160221;
  UIExtension::SetPlayerText(_nickText, nick);
  SetText(_levelText, UIManager::ChangeLevelToString(level));
  SetText(_combatPowerText, std::to_string(combatPower));
  SetText(_rankText, TextExtension::GetText(kRank, rank));
  SetActive(Host(), true);
}

void DualMatchPlayerMatchInfoPanel::Print(const GameSlice::DisplayGameTables& playerInfo) {
  Print(playerInfo.name, playerInfo.level, playerInfo.battle_power, playerInfo.rank);
}
