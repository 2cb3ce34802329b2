/*
 * Shows the totals of one battle result: its experience and gold, what each character gained, and
 * the items of all its turns in one collection. The result is kept from opening to closing,
 * because the completed missions are read from it only when the widget closes.
 */
#include "screens/campaign/FastClearResultWidget.h"

#include "base/Numbers.h"
#include "protocol/Rewards.h"
#include "screens/campaign/CampaignRewards.h"
#include "screens/campaign/ExpGauges.h"
#include "ui/UIExtension.h"

ComponentParts FastClearResultWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(FastClearResultWidget, _characterExpGauges, _rewardItemUIModule,
                                             _moppingUpResultText, _expText, _goldText);
  return {fields, {}};
}

void FastClearResultWidget::InitializeWidget(const Value& battleResultData) {
  using UIExtension::TextExtension;
  constexpr int kClearedTimes = 130342, kExperience = 130343, kGold = 130344;
  _battleResultData = ResultIn(battleResultData);
  // A value that holds no result removes the widget before the base is initialized. The member is
  // null then, and FinalizeWidget skips the missions.
  if (!_battleResultData) return OnRemoveSelf();
  Widget::InitializeWidget(battleResultData);
  const auto amount = [](int title, int value) {
    return fmt::format("{} {}", TextExtension::GetText(title), Numbers::Format(std::int64_t{value}, "n0"));
  };
  SetText(_expText, amount(kExperience, _battleResultData->resultExp));
  SetText(_goldText, amount(kGold, _battleResultData->resultGold));
  // The number of clears is the number of entries in rewardItemInfo, so three turns are shown as
  // 3.
  SetText(_moppingUpResultText, TextExtension::GetText(kClearedTimes, _battleResultData->rewardItemInfo.size()));
  ShowGains(_characterExpGauges, *_battleResultData->before_GameTables);
  RewardItemCollection items;
  for (const auto& turn : _battleResultData->rewardItemInfo) {
    for (const auto& item : turn->reward_items) {
      items.Additem(item->item_id, item->item_count, eRewardItemType::HuntReward);
    }
  }
  if (_rewardItemUIModule) _rewardItemUIModule->SetInfo(items);
}

void FastClearResultWidget::FinalizeWidget() {
  Widget::FinalizeWidget();
  // The member is emptied before the missions are shown, so a second call finds null and doesn't
  // show them again.
  if (const auto result = std::exchange(_battleResultData, nullptr)) {
    ShowCompletedMissions(*result, eRewardItemType::None);
  }
}
