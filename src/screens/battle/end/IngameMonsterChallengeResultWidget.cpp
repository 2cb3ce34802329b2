/*
 * Shows whether a round of the monster challenge was won and, after a win, its rewards and number.
 * InitializeWidget takes the outcome from the value it is given, but round and rewards come from
 * the current battle's setting, which must still describe that battle. OnConfirm runs the action
 * set from outside and then removes the widget.
 */
#include "screens/battle/end/IngameMonsterChallengeResultWidget.h"

#include "base/Entries.h"
#include "battle/level/IngameSetting.h"
#include "protocol/Matches.h"
#include "tables/ArenaChallengeTable.h"
#include "ui/UIExtension.h"
#include "ui/data/ArenaData.h"

ComponentParts IngameMonsterChallengeResultWidget::Parts() {
  using Widget = IngameMonsterChallengeResultWidget;
  static constexpr Member fields[] = MEMBERS(Widget, GameResultImages, _rewardElementUIModule, _roundText);
  static constexpr NamedOperation operations[] = {OPERATION(Widget, OnConfirm), OPERATION(Widget, OnExitButton)};
  return {fields, operations};
}

void IngameMonsterChallengeResultWidget::InitializeWidget(const Value& battleResultData) {
  if (const auto result = ResultIn(battleResultData)) Init(*result);
  Widget::InitializeWidget(battleResultData);
}

void IngameMonsterChallengeResultWidget::Init(const BattleResultData& result) {
  const bool isWin = result.GameResult == GameSlice::eGameResult::GameResult_Win;
  // The enum's values are positions in the list, 0 for won and 1 for lost.
  if (const auto* const image = EntryOf(GameResultImages, kWin)) SetActive(*image, isWin);
  if (const auto* const image = EntryOf(GameResultImages, kLose)) SetActive(*image, !isWin);
  if (!isWin) return;
  SetReward();
  PrintRoundInfo();
}

void IngameMonsterChallengeResultWidget::SetReward() {
  const auto& challenge = CurrentIngameSetting().tbl_ArenaChallenge;
  // Rounds count from 0. A negative one becomes huge as size_t and so fails the range test below.
  const auto round = static_cast<std::size_t>(CurrentIngameSetting().ArenaChallengeRound);
  if (!_rewardElementUIModule) return;
  RewardItemCollection rewards;
  // The other reward arrays must be at least as long as RewardGold, whose size is the one tested.
  if (challenge && round < std::size(challenge->RewardGold)) {
    const RewardItemCollection::Item items[] = {
        {kArenaPointItem, challenge->RewardArenaPoint[round]},
        {challenge->RewardItem_ID[round], challenge->RewardItem_Quantity[round]}};
    rewards.AddRewards({.gold = challenge->RewardGold[round], .cash = challenge->RewardCash[round]}, items);
  }
  _rewardElementUIModule->SetInfo(rewards);
}

void IngameMonsterChallengeResultWidget::PrintRoundInfo() {
  constexpr int kRound = 120126;
  SetText(_roundText, UIExtension::TextExtension::GetText(kRound, CurrentIngameSetting().ArenaChallengeRound + 1));
}

void IngameMonsterChallengeResultWidget::OnConfirm() {
  // The action is a member, so it runs before the widget is removed.
  _action();
  OnRemoveSelf();
}

void IngameMonsterChallengeResultWidget::OnExitButton() {
  OnPageTransition("ArenaPage", ArenaShortcut::kMonsterChallenge_Ready);
}
