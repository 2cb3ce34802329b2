#pragma once
#include "player/DataExtension.h"
#include "tables/ItemTable.h"
#include "tables/SkillLevelTable.h"

namespace Database::game {
struct t_gem;
}

// A line of what an item gives: "Strength", "120".
struct ItemOptionEntity {
  std::string tag, title, valueText;
  float value = 0;
};

// What screens and badges ask about items, for the player who is signed in.
namespace UIExtension::Table::Item {

struct Function {
  // How many the player has in the inventory, over all stacks.
  static std::int64_t GetHolingCount(const TBL::ItemTable::Item& tbl_item);
  // Whether the player has that many. Gold and cash are items too, which the player's own record counts.
  static bool GetConditionSatisfy(const TBL::ItemTable::Item& tbl_item, int needCount);
  // Where a kind of item is worn; None for what nobody wears.
  static Tolvane::Item::eEquipmentType GetEquipmentType(int ItemType);

  // What the item gives at an enchant level: the options of its row, in the order of their rarity. None where the
  // tables don't know that level.
  static std::vector<ItemOptionEntity> GetItemOptionEntitys(const TBL::ItemTable::Item& tbl_item, int enchantlv,
                                                            bool IncludePrimaryOption);
  static ItemOptionEntity GetPrimaryOption(const TBL::ItemTable::Item& tbl_item, int enchantlv);

  // What an item can do next, whoever pays for it: buttons, their locks and badges ask the same. None at the end.
  static const TBL::ItemTable::ItemEnchant* NextEnchant(const Database::game::t_inventory& item);
  static TBL::SkillLevelTable::ItemSkill_Level::Handle NextSkillLevel(const Database::game::t_inventory& item);
  // Into the next item, once it is enchanted to the end.
  static bool CanEvolve(const Database::game::t_inventory& item);
  // For ordinary gems. The first socket of all is for one with an attribute.
  static bool HasSocket(const TBL::ItemTable::Item& tbl_item) { return tbl_item.Socket_quantity >= 2; }
  static bool IsEmpty(const std::shared_ptr<Database::game::t_gem>& socket);
};

}  // namespace UIExtension::Table::Item
