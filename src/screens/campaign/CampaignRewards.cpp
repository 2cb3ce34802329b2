/*
 * Turns table rows into rewards for the campaign's screens: the class reward of a stage, the star
 * reward of a chapter tier, and the sum of the missions a battle has completed. The first two
 * return what they find, while the last shows its pop-up itself.
 */
#include "screens/campaign/CampaignRewards.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/BattleResultData.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "tables/CharacterTable.h"
#include "tables/HuntMissionTable.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using namespace TBL::HuntTable;

std::optional<RewardItemEntity> FindClassReward(const MonsterHunt& stage) {
  const int id = Global::DataManager()->GameDataTable()->m_t_character->character_id;
  const auto character = TBL::CharacterTable::Character::Find(id);
  const auto reward = !character ? nullptr : ClassRewards::FindIf([&](const ClassRewards& row) {
    // A Class_Type of 0 fits any class, so one row can serve them all.
    const bool isForClass = row.Class_Type == 0 || row.Class_Type == character->class_type;
    return row.ClassReward_Group == stage.Class_Reward[0] && isForClass;
  });
  const auto item = reward ? TBL::ItemTable::Item::Find(reward->Item_ID) : nullptr;
  // An unknown character, no fitting row and an unknown item all end here as no reward.
  if (!item) return std::nullopt;
  return RewardItemEntity{item, reward->Item_Quantity, eRewardItemType::ClassReward};
}

RewardItemCollection GetRewardCollection(const ChapterInfo& tier) {
  std::vector<RewardItemCollection::Item> items;
  for (std::size_t i = 0; i < tier.StarReward_ItemID.size(); ++i) {
    // Item and quantity share an index, so the quantities need at least as many entries.
    items.push_back({tier.StarReward_ItemID[i], tier.StarReward_quantity[i]});
  }
  RewardItemCollection rewards;
  rewards.AddRewards({.gold = tier.StarReward_Gold, .cash = tier.StarReward_Cash}, items, eRewardItemType::HuntReward);
  return rewards;
}

void ShowCompletedMissions(const BattleResultData& result, eRewardItemType itemKind) {
  constexpr int kMissionIsDone = 120135;
  // Without a completed mission no pop-up opens.
  if (result.huntMissionList.empty()) return;
  const auto rewards = std::make_shared<RewardItemCollection>();
  for (const int id : result.huntMissionList) {
    const auto mission = TBL::HuntMissionTable::HuntMission::Find(id);
    // An id that the table doesn't know adds nothing, but the pop-up still opens for the rest.
    if (!mission) continue;
    rewards->AddRewards({.gold = mission->Reward_gold});
    rewards->Additem(mission->Reward_item, mission->Reward_quantity, itemKind);
  }
  Global::UIManager()->ShowRewards(UIExtension::TextExtension::GetText(kMissionIsDone), rewards);
}
