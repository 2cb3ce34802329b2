/*
 * Gathers rewards into one list, merging by item id. Every way of adding ends in Additem, so its
 * rules for merging and for unknown ids hold for single items, amounts of money and whole
 * collections alike.
 */
#include "ui/rewards/RewardItemCollection.h"

#include <algorithm>
#include <utility>

// Five of an item and then three more give one entry of 8, which keeps the type and ratio it was
// first added with. A RandomBoxReward gets an entry of its own even if the id is known.
void RewardItemCollection::Additem(int itemID, std::int64_t quantity, eRewardItemType rewardType, float event_Ratio) {
  const auto known = std::ranges::find(items_, itemID, [](const auto& entity) { return entity.item->Item_ID; });
  if (known != items_.end() && rewardType != eRewardItemType::RandomBoxReward) {
    known->Quantity += quantity;
  } else if (auto item = TBL::ItemTable::Item::Find(itemID)) {
    items_.push_back({std::move(item), quantity, rewardType, event_Ratio});
  }
}

void RewardItemCollection::AddRewards(const Amounts& amounts, std::span<const Item> items, eRewardItemType kind,
                                      float ratio) {
  const auto add = [&](int id, std::int64_t quantity) {
    if (quantity != 0) Additem(id, quantity, kind, ratio);
  };
  add(kGoldItem, amounts.gold);
  add(kCashItem, amounts.cash);
  add(kExpItem, amounts.exp);
  add(kStaminaItem, amounts.stamina);
  for (const Item& item : items) add(item.id, item.quantity);
}

void RewardItemCollection::AddCollection(const RewardItemCollection& rewardItemCollection) {
  // Adding to the list that is being walked could move its entries and break the loop, hence the
  // copy.
  const std::vector<RewardItemEntity> added = rewardItemCollection.items_;  // it may be this one
  for (const RewardItemEntity& entity : added) Additem(entity.item->Item_ID, entity.Quantity, entity.RewardType);
}

// The pointer leads into the list, so a later Additem may invalidate it.
const RewardItemEntity* RewardItemCollection::GetItem(int itemID) const {
  const auto found = std::ranges::find(items_, itemID, [](const auto& entity) { return entity.item->Item_ID; });
  return found == items_.end() ? nullptr : &*found;
}
