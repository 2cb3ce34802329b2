/*
 * Fills a pop-up with the rewards of the ranking, one element for each row of HuntRank.
 * InitializeWidget() asks the UI manager for as many elements as the table has rows and hands them
 * out by index. An element then prints the name, picks one icon group, fills the reward module and
 * turns itself on last.
 */
#include "screens/campaign/CampaignRankRewardWidget.h"

#include "core/Global.h"
#include "core/LogManager.h"
#include "ui/Marks.h"
#include "ui/UIManager.h"

using TBL::HuntTable::HuntRank;

ComponentParts CampaignRankRewardListElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignRankRewardListElement, _rankIconGroupObjectList, _beginRankTextOfRankIcon, _endRankTextOfRankIcon,
              _percentRankTextOfRankIcon, _rewardNameText, _rewardElementUIModule);
  return {fields, {}};
}

void CampaignRankRewardListElement::Set(const HuntRank& bracket) {
  SetText(_rewardNameText, bracket.RankName);
  PrintRankIcon(bracket);
  SetRewardModule(bracket);
  SetActive(Host(), true);
}

void CampaignRankRewardListElement::PrintRankIcon(const HuntRank& bracket) {
  enum Group { kRanks = 3, kPercentage = 4, kGroups = 5 };
  const auto& groups = _rankIconGroupObjectList;
  // ShowOnly() gets an index of up to 4, so five groups must be there and none may be null.
  // Otherwise the icon part is logged and left out, while the name and the rewards still appear.
  if (groups.size() < kGroups || std::ranges::count(groups, nullptr) > 0) {
    return Global::LogManager()->AddLog(LOG_TYPE::ERROR, "CampaignRankRewardListElement ");
  }
  const bool isPodium = bracket.StartRank >= 1 && bracket.StartRank <= 3;
  // StartRank alone decides: 2 shows group 1, 4 shows group 3, and 0 shows the percentage in group
  // 4.
  const int shown = isPodium ? bracket.StartRank - 1 : bracket.StartRank != 0 ? kRanks : kPercentage;
  ShowOnly(groups, shown);
  SetText(_beginRankTextOfRankIcon, std::to_string(bracket.StartRank));
  SetText(_endRankTextOfRankIcon, std::to_string(bracket.EndRank));
  SetText(_percentRankTextOfRankIcon, std::to_string(bracket.RankRangePercent));
}

void CampaignRankRewardListElement::SetRewardModule(const HuntRank& bracket) {
  if (!_rewardElementUIModule) return;
  RewardItemCollection rewards;
  rewards.AddRewards({.gold = bracket.Reward_Gold, .cash = bracket.Reward_Cash});
  for (std::size_t i = 0; i < bracket.RewardItem_ID.size(); ++i) {
    // An ID of 0 is an unused slot. The quantity is read at the same index, so its array must be
    // at least as long.
    if (bracket.RewardItem_ID[i] != 0) rewards.Additem(bracket.RewardItem_ID[i], bracket.RewardItem_quantity[i]);
  }
  _rewardElementUIModule->SetInfo(rewards);
}

ComponentParts CampaignRankRewardWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(CampaignRankRewardWidget, _rewardListElement);
  return {fields, {}};
}

void CampaignRankRewardWidget::InitializeWidget(const Value& data) {
  Widget::InitializeWidget(data);
  SetCustomButton(0, {this, &CampaignRankRewardWidget::OnRemoveSelf});
  const auto brackets = HuntRank::Rows();
  const auto elements =
      Global::UIManager()->GetListElementArray(_rewardListElement, static_cast<int>(HuntRank::Count()));
  for (std::size_t i = 0; i < elements.size(); ++i) elements[i]->Set(brackets[i]);
}
