/*
 * Judges each item in the inventory that fits the player's character and finds what can be done
 * with it: evolve, enchant, raise its skill or fill a socket. ForEachEquipment filters the items
 * for both rules on equipment; the small tests after it compare one item with what is held. The
 * results go into a record by uid and into badges for each kind. Crafting is judged apart, from
 * the design scrolls.
 */
#include "player/HeldItems.h"
#include "player/Item.h"
#include "player/badges/Rules.h"
#include "protocol/Containers.h"
#include "protocol/ItemTypes.h"
#include "protocol/Items.h"
#include "tables/ItemTable.h"
#include "tables/TableIndex.h"

using Database::game::GameTables;
using Database::game::t_inventory;
using Tolvane::Item::eEquipmentType;
using Tolvane::Item::kEquipmentTypes;
using UIExtension::Table::Item::Function;
using enum ContentsConditionsAttrib;
using namespace TBL::ItemTable;

namespace {

// An item of a type that the player's character wears.
struct Equipment {
  const t_inventory& item;
  const Item& row;
  eEquipmentType kind;
  bool isWorn;
};

// Items without a row, or of a type that this character doesn't wear, are left out. Since types is
// filled in the order of kEquipmentTypes, a type's place in it gives the kind.
template <class Visit>
void ForEachEquipment(const GameTables& player, const Visit& visit) {
  std::array<int, kEquipmentTypes.size()> types{};
  std::ranges::transform(kEquipmentTypes, types.begin(), [&](eEquipmentType kind) {
    return DataExtension::Function::GetEquipmentItemType(player, kind);
  });
  const auto worn = DataExtension::Function::GetEquipItemUidList(player, -1);
  for (const auto& item : player.m_t_inventory_List) {
    const auto row = Item::Find(item->item_id);
    const auto type = row ? std::ranges::find(types, row->ItemType) : types.end();
    if (type == types.end()) continue;
    // Compared by uid: of two items with the same item_id, one can be worn and the other not.
    visit(Equipment{*item, *row, kEquipmentTypes[type - types.begin()], std::ranges::count(worn, item->item_uid) != 0});
  }
}

// Materials that the tables don't know are not asked for.
bool HasMaterial(const HeldItems& held, int item, int count) { return !Item::Find(item) || held[item] >= count; }

bool CanPay(const ItemEnchant& step, const HeldItems& held) {
  for (std::size_t i = 0; i < step.Material_IDS.size(); ++i) {
    if (!HasMaterial(held, step.Material_IDS[i], step.Material_quantitys[i])) return false;
  }
  // A price in cash takes the place of the gold: with Require_cash 5 and Require_gold 1000, 5 cash
  // are enough.
  return step.Require_cash > 0 ? held[kCash] >= step.Require_cash : held[kGold] >= step.Require_gold;
}

bool CanEnchant(const Equipment& each, const HeldItems& held) {
  const ItemEnchant* const next = Function::NextEnchant(each.item);
  return next && CanPay(*next, held);
}

bool CanEvolve(const Equipment& each, const HeldItems& held) {
  if (!Function::CanEvolve(each.item)) return false;
  const auto recipe = TableIndex<&ItemManufacture::Subject_item_ID>::Find(each.row.Next_itemID);
  const auto hasMaterial = [&](const ItemManufacture* material) {
    return HasMaterial(held, material->Material_item_ID, material->Material_quantity);
  };
  // all_of is true for an empty recipe, so that case is ruled out first. The gold is read from the
  // present item's row, not from the next one's.
  return !recipe.empty() && std::ranges::all_of(recipe, hasMaterial) && held[kGold] >= each.row.Manufacture_gold;
}

bool CanRaiseSkill(const Equipment& each, const HeldItems& held) {
  const auto next = Function::NextSkillLevel(each.item);
  // Here a material that the tables don't know means no, unlike in HasMaterial, because its type
  // is needed: all items of that type count toward the quantity.
  const auto material = next ? Item::Find(next->Material_ID) : nullptr;
  return material && each.row.Item_grade >= next->Possible_Item_Grade &&
         held.CountOfType(material->ItemType) >= next->Material_quantity && held[kGold] >= next->Cost_Gold;
}

// The first socket takes a gem of an attribute, the others any gem.
bool HasEmptySocket(const Equipment& each) {
  return Function::HasSocket(each.row) &&
         std::ranges::any_of(each.item.gem_sockets | std::views::drop(1), Function::IsEmpty);
}

bool HasEmptyAttributeSocket(const Equipment& each) {
  return each.row.Socket_quantity >= 1 && !each.item.gem_sockets.empty() && Function::IsEmpty(each.item.gem_sockets[0]);
}

}  // namespace

void Set_new_Character_Equipments(const GameTables& player, BadgeState& badges) {
  ForEachEquipment(player, [&](const Equipment& each) {
    // Kept by item_id, so a second copy of an item that was looked at isn't new. The sum needs a
    // family's badges to stand in the order of eEquipmentType, beginning with the weapon's.
    if (!each.isWorn) badges.open[new_character_equipment_Weapon + each.kind].push_back(each.item.item_id);
  });
}

void Set_Character_Equipments_Notify(const GameTables& player, BadgeState& badges) {
  using GameSlice::eItemGemType;
  using enum eItemGemType;
  // One count serves all items, and each is judged as if it were alone: gold for one enchantment
  // lights two items that need it.
  const HeldItems held;
  const auto hasType = [&](eItemGemType type) { return held.HasType(static_cast<int>(type)); };
  const bool hasGem = hasType(ITEM_GEM_GENERAL);
  const bool hasAttributeGem = std::ranges::any_of(
      std::array{ITEM_GEM_RUBY, ITEM_GEM_SAPPHIRE, ITEM_GEM_EMERALD, ITEM_GEM_DIAMOND, ITEM_GEM_AMBER}, hasType);
  // Badges::Run clears the badges and their lists but not these records, so items that are gone
  // would stay here.
  badges.equipment.clear();
  ForEachEquipment(player, [&](const Equipment& each) {
    const CharacterEquipmentNotify found{
        .Evolution = CanEvolve(each, held),
        .Enchant = CanEnchant(each, held),
        .Gem = hasGem && HasEmptySocket(each),
        .Skill = CanRaiseSkill(each, held),
        .AttribGem = hasAttributeGem && each.isWorn && HasEmptyAttributeSocket(each),
    };
    badges.equipment[each.item.item_uid] = found;
    if (found.Evolution || found.Enchant || found.Gem || found.Skill) {
      badges.Light(character_equipment_Weapon + each.kind);
    }
    if (found.AttribGem) badges.Light(character_attribGem_Weapon + each.kind);
  });
}

void Set_ManufactureItem_Notify(const GameTables& player, BadgeState& badges) {
  const auto isUnopened = [&](const ItemManufactureView* craftable) {
    const auto item = Item::Find(craftable->ItemID);
    if (!item || item->DesignScroll_ID <= 0) return false;
    const auto scroll =
        FindRow(player.m_t_design_scroll_List, &Database::game::t_design_scroll::item_id, item->DesignScroll_ID);
    // Neither a scroll that the player lacks nor one that is already open lights the badge; it
    // takes one held and still closed.
    return scroll && !scroll->is_open;
  };
  for (const eEquipmentType kind : kEquipmentTypes) {
    const int type = DataExtension::Function::GetEquipmentItemType(player, kind);
    if (std::ranges::any_of(TableIndex<&ItemManufactureView::ItemType>::Find(type), isUnopened)) {
      badges.Light(manufacture_equipment_Weapon + kind);
    }
  }
}
