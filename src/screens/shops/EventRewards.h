#pragma once
#include "ui/rewards/RewardItemCollection.h"

// What a day of the login calendar or a level brings: one thing, money before an item.
template <class Row>
std::shared_ptr<RewardItemCollection> RewardOf(const Row& row, eRewardItemType kind) {
  const auto reward = std::make_shared<RewardItemCollection>();
  if (row.Reward_Gold > 0) {
    reward->Additem(kGoldItem, row.Reward_Gold, kind);
  } else if (row.Reward_Cash > 0) {
    reward->Additem(kCashItem, row.Reward_Cash, kind);
  } else {
    reward->Additem(row.Reward_ItemID, row.Reward_Item_Quantity, kind);
  }
  return reward;
}
