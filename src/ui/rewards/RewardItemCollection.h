#pragma once
#include "base/List.h"
#include "tables/ItemTable.h"
#include "tables/KnownRows.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

enum class eRewardItemType : std::int32_t {
  None,
  ClassReward,
  HuntReward,
  DropGroupReward,
  RandomBoxReward,
  HuntEventExp,
  CampaignRank,
  CampaignMission,
  companionMission,
  CompanionPowerReward,
  DailyDungeonReward,
  MailReward,
  LowRaidReward,
  LoginEvent,
  LevelEvent,
  HotTimeEvent
};

struct RewardItemEntity {
  TBL::ItemTable::Item::Handle item;
  std::int64_t Quantity = 0;
  eRewardItemType RewardType = eRewardItemType::None;
  float EventRatio = 1;  // above 1 during a hot time
};

// What the player gets, or may get, in the order of adding. The same item is listed once, but for those out of random
// boxes. Ids without an item are left out.
class RewardItemCollection {
 public:
  void Additem(int itemID, std::int64_t quantity, eRewardItemType rewardType = eRewardItemType::None,
               float event_Ratio = 1);
  // Amounts of 0 are left out here: first gold, cash, experience and stamina, then the items.
  struct Amounts {
    std::int64_t gold = 0, cash = 0, exp = 0, stamina = 0;
  };
  struct Item {
    int id;
    std::int64_t quantity;
  };
  void AddRewards(const Amounts& amounts, std::span<const Item> items = {},
                  eRewardItemType kind = eRewardItemType::None, float ratio = 1);
  void AddCollection(const RewardItemCollection& rewardItemCollection);  // without its event ratios

  const RewardItemEntity* GetItem(int itemID) const;  // null for none
  const std::vector<RewardItemEntity>& GetList() const { return items_; }
  int Count() const { return static_cast<int>(items_.size()); }

 private:
  std::vector<RewardItemEntity> items_;
};
