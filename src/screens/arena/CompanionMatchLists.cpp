/*
 * Fills two windows of the league when they open: the battles fought, from the player's record,
 * and the weekly rewards, from a table. The battles go to the grid that the room also uses for
 * opponents. For the rewards, one element is made for each row of the table and then sets itself
 * by the row's number.
 */
#include "screens/arena/CompanionMatchLists.h"

#include "core/Global.h"
#include "protocol/Arena.h"
#include "screens/arena/CompanionLeague.h"
#include "tables/CompanionBattle.h"
#include "tables/ItemTable.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using TBL::CompanionBattle::WeeklyReward;

ComponentParts CompanionMatchRecordWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(CompanionMatchRecordWidget, _winPer, _matchGrid, _emptyMessage);
  return {fields, {}};
}

void CompanionMatchRecordWidget::InitializeWidget() {
  Widget::InitializeWidget();
  SetText(_winPer, fmt::format("{}%", CompanionLeague::WinRate()));
  const auto& battles = CompanionLeague::Record().battle_log_list;
  if (_matchGrid) _matchGrid->Show(battles);
  SetActive(_emptyMessage, battles.empty());
}

ComponentParts CompanionMatchRewardListElement::Parts() {
  static constexpr Member fields[] = MEMBERS(CompanionMatchRewardListElement, _rank, _rewardIcon, _rewardCount);
  return {fields, {}};
}

void CompanionMatchRewardListElement::Set(int index) {
  const auto row = WeeklyReward::Find(index);
  if (!row) return;
  // A row from 1 to 10 reads "1 ~ 10 %".
  SetText(_rank, fmt::format("{} ~ {} %", row->Min_Group, row->Max_Group));
  for (std::size_t i = 0; i < _rewardIcon.size(); ++i) {
    const auto item = i < row->Reward_IDS.size() ? TBL::ItemTable::Item::Find(row->Reward_IDS[i]) : nullptr;
    SetActive(_rewardIcon[i], item != nullptr);
    if (item) UIExtension::ImageExtension::SetSprite(_rewardIcon[i], item->Icon_path);
    // Quantities are matched to the items by position, so a row needs at least as many of them as
    // it has ids. Counts without an item are blanked.
    if (i < _rewardCount.size()) SetText(_rewardCount[i], item ? fmt::format("x{}", row->Reward_quantitys[i]) : "");
  }
}

ComponentParts CompanionMatchRewardListWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(CompanionMatchRewardListWidget, _rewardListElement);
  return {fields, {}};
}

void CompanionMatchRewardListWidget::InitializeWidget() {
  Widget::InitializeWidget();
  const int count = static_cast<int>(WeeklyReward::Count());
  const auto elements = Global::UIManager()->GetListElementArray(_rewardListElement, count);
  // Rows are looked up by number from 1, so the table has to be numbered without gaps. Set leaves
  // an element untouched if its row isn't found.
  for (int i = 0; i < count; ++i) elements[static_cast<std::size_t>(i)]->Set(i + 1);
}
