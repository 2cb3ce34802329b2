/*
 * Turns table rows and mails into reward collections that the screens can show. Each overload for
 * a row adds the amounts of money first, where the row has them, and then the items, which fixes
 * the order of display. Merging of equal items and dropping of unknown ids are left to the
 * collection. Mails take their texts from the mail itself or from the row of its kind, and their
 * attachments are sorted by type before they are added.
 */
#include "ui/rewards/Rewards.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Characters.h"
#include "protocol/MailTypes.h"
#include "protocol/PlayerState.h"
#include "tables/DropgroupTable.h"
#include "tables/MailTable.h"
#include "tables/TableIndex.h"
#include "ui/UIExtension.h"

using Item = RewardItemCollection::Item;

namespace {

// Ids of 0 stand for no item.
template <std::size_t count>
void AddItems(RewardItemCollection& rewards, const std::array<std::int32_t, count>& ids,
              const std::array<std::int32_t, count>& quantities, int least = 1) {
  for (std::size_t i = 0; i < count; ++i) {
    // With the usual least of 1, an id whose quantity is 0 is skipped; with a least of 0 it is
    // listed with that quantity.
    if (ids[i] != 0 && quantities[i] >= least) rewards.Additem(ids[i], quantities[i]);
  }
}

}  // namespace

RewardItemCollection GetRewardCollection(const TBL::QuestTable::QuestTable& tbl_quest) {
  RewardItemCollection rewards;
  rewards.AddRewards({.gold = tbl_quest.Reward_gold,
                      .cash = tbl_quest.Reward_cash,
                      .exp = tbl_quest.Reward_EXP,
                      .stamina = tbl_quest.Reward_Stamina});
  AddItems(rewards, tbl_quest.Reward_item, tbl_quest.Reward_quantity);
  return rewards;
}

RewardItemCollection GetRewardCollection(const TBL::TutorialInfoTable::Tutorial& tbl_tutorial) {
  RewardItemCollection rewards;
  rewards.AddRewards({.gold = tbl_tutorial.TutorialReward_Gold, .cash = tbl_tutorial.TutorialReward_Cash});
  AddItems(rewards, tbl_tutorial.TutorialReward_ID, tbl_tutorial.TutorialReward_Count);
  return rewards;
}

RewardItemCollection GetRewardCollection(const TBL::MissionTable::Mission& tbl_mission) {
  RewardItemCollection rewards;
  rewards.AddRewards(
      {.gold = tbl_mission.RewardGold, .cash = tbl_mission.RewardCash, .stamina = tbl_mission.RewardStamina});
  // The item is added directly, so a quantity of 0 would still be listed, unlike the amounts
  // above, which AddRewards leaves out when they are 0.
  if (tbl_mission.RewardItem != 0) rewards.Additem(tbl_mission.RewardItem, tbl_mission.RewardQuntity);
  return rewards;
}

RewardItemCollection GetRewardCollection(const TBL::MissionTable::MissionReward& tbl_missionReward) {
  RewardItemCollection rewards;
  rewards.Additem(tbl_missionReward.Item_ID, tbl_missionReward.Item_Quantity);
  return rewards;
}

RewardItemCollection GetRewardCollection(const TBL::AchievementTable::Achievement& tbl_achievement) {
  RewardItemCollection rewards;
  rewards.AddRewards({.gold = tbl_achievement.Reward_gold, .cash = tbl_achievement.Reward_cash});
  AddItems(rewards, tbl_achievement.Reward_item, tbl_achievement.Reward_quantity, 0);  // also those without an amount
  return rewards;
}

RewardItemCollection GetRewardCollection(const TBL::GuildRaidTable::GuildRaidTable& tbl_guild_raid) {
  RewardItemCollection rewards;
  std::vector<Item> items;
  for (std::size_t i = 0; i < tbl_guild_raid.DefaultReward.size(); ++i) {
    // The two arrays belong together by index, so Reward_quantity must be at least as long as
    // DefaultReward.
    items.push_back({tbl_guild_raid.DefaultReward[i], tbl_guild_raid.Reward_quantity[i]});
  }
  rewards.AddRewards({.gold = tbl_guild_raid.Default_goldreward, .cash = tbl_guild_raid.Default_cashreward}, items);
  return rewards;
}

RewardItemCollection GetRewardCollection(const TBL::MonsterTable::Monster& tbl_monster) {
  using Raid = TBL::GuildRaidTable::GuildRaidTable;
  RewardItemCollection rewards;
  for (const Raid* raid : TableIndex<&Raid::MonsterID>::Find(tbl_monster.Monster_ID)) {
    for (const std::int32_t item : raid->DefaultReward) {
      // Several raids may give the same item. Without the check Additem would sum them up, and an
      // item of two raids would show 2 instead of 1.
      if (!rewards.GetItem(item)) rewards.Additem(item, 1);
    }
  }
  return rewards;
}

RewardItemCollection GetRewardCollection(const TBL::HuntTable::MonsterHunt& tbl_hunt) {
  using TBL::DropgroupTable::Dropgroup;
  constexpr auto kind = eRewardItemType::DropGroupReward;
  // Needs a character in the game data, so this overload can't be used before one is loaded.
  const int character = Global::DataManager()->GameDataTable()->m_t_character->character_id;
  RewardItemCollection rewards;
  rewards.AddRewards({.gold = tbl_hunt.Hunt_Reward_Gold, .exp = tbl_hunt.Hunt_Reward_Exp}, {}, kind);
  for (const std::int32_t group : tbl_hunt.Hunt_Reward) {
    for (const Dropgroup* drop : TableIndex<&Dropgroup::Dropgroup_number>::Find(group)) {
      // A Class_type below 1 is for everyone. For character 2, drops of type 0 and 2 are listed
      // and those of type 3 are not.
      const bool isForOthers = drop->Class_type >= 1 && drop->Class_type != character;
      // The quantity 0 says that the amount is open. It also keeps an item found in several groups
      // at 0 when its entries are merged.
      if (!isForOthers) rewards.Additem(drop->Item_ID, 0, kind);
    }
  }
  return rewards;
}

namespace UIExtension::Table::MailBox {

namespace {

using Row = TBL::MailTable::Mail;

// The mail's own text, or what its kind says.
template <class Text>
std::string TextOf(const Function::Mail& mail, const std::string& own, const Text& textOfKind) {
  // The table is asked only when the mail has no text of its own. If its kind has no row either,
  // the result is the empty text.
  const auto kind = own.empty() ? Row::Find(mail.type) : nullptr;
  return kind ? textOfKind(*kind) : own;
}

}  // namespace

std::string Function::GetMailTitle(const Mail& mail) {
  return TextOf(mail, mail.title, [](const Row& kind) { return TextExtension::GetMessageText(kind.Title_ID); });
}
std::string Function::GetMailContents(const Mail& mail) {
  return TextOf(mail, mail.message, [](const Row& kind) { return TextExtension::GetMessageText(kind.Message_ID); });
}
std::string Function::GetMailSender(const Mail& mail) {
  return TextOf(mail, mail.sender_name, [](const Row& kind) { return kind.Sender_name; });
}

// Money first, then items in the order of the attachments.
RewardItemCollection Function::GetMailBoxItems(const Mail& mail) {
  using enum GameSlice::eMailBoxItemType;
  constexpr auto kind = eRewardItemType::MailReward;
  // The order of these pairs is the order in which the amounts are listed, whatever the order of
  // the attachments.
  constexpr std::pair<GameSlice::eMailBoxItemType, int> amounts[] = {
      {MAIL_BOX_ITEM_TYPE_GOLD, kGoldItem},
      {MAIL_BOX_ITEM_TYPE_CASH, kCashItem},
      {MAIL_BOX_ITEM_TYPE_STAMINA, kStaminaItem},
      {MAIL_BOX_ITEM_TYPE_ARENA_POINT, kArenaPointItem},
      {MAIL_BOX_ITEM_TYPE_FRIENDSHIP_POINT, kFriendshipItem}};
  RewardItemCollection rewards;
  // Walks through all attachments once for each type. That way the types come out grouped, while
  // those of one type keep their order.
  const auto addAll = [&](GameSlice::eMailBoxItemType type, const auto& add) {
    for (const auto& item : mail.box_items) {
      if (item->type == static_cast<int>(type)) add(*item);
    }
  };
  for (const auto& [type, id] : amounts) {
    // For these types the value is the amount itself: a gold attachment with value 500 adds 500 of
    // kGoldItem.
    addAll(type, [&, id = id](const auto& item) { rewards.Additem(id, item.value, kind); });
  }
  // Here the value is the item's id and the count its quantity: value 7 with count 3 adds three of
  // item 7.
  addAll(MAIL_BOX_ITEM_TYPE_NEW_ITEM, [&](const auto& item) { rewards.Additem(item.value, item.count, kind); });
  return rewards;
}

RewardItemCollection Function::GetMailBoxItems(const List<std::shared_ptr<Mail>>& mails) {
  RewardItemCollection rewards;
  for (const auto& mail : mails) {
    // A mail whose item_get is set is passed over. Equal items are merged across mails, so 100
    // gold in one and 50 in another show as a single entry of 150.
    if (!mail->item_get) rewards.AddCollection(GetMailBoxItems(*mail));
  }
  return rewards;
}

}  // namespace UIExtension::Table::MailBox
