/*
 * Answers questions about the player's tables that are passed in, joining them with the static
 * item and character tables, and changes neither. Presets are lists of items known by uid:
 * GetEquipItemUidList chooses the preset, and GetEquipItemSetArray sorts its uids into slots. That
 * sorting reads kParts backwards, from item type to slot, while GetEquipmentItemType reads it
 * forwards, so both depend on its order matching eEquipmentType.
 */
#include "player/DataExtension.h"

#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Containers.h"
#include "protocol/Items.h"
#include "tables/CharacterTable.h"
#include "tables/ItemTable.h"
#include "tables/MessageTable.h"

#include <algorithm>

using Tolvane::Item::eEquipmentType;

namespace DataExtension {

namespace {

constexpr int kClasses = 4;
constexpr int kPresets = 3;

// An item type is the character class times 1000 and one of these, which stand in the order of the slots.
constexpr std::array<int, 7> kParts{1, 2, 6, 4, 3, 5, 7};

// An item without a row in the item table is left out whatever the test says. The result shares
// its items with the inventory; they are not copies.
template <class Test>
std::vector<Function::Item> FindItems(const Function::GameTables& tables, const Test& test) {
  std::vector<Function::Item> found;
  std::ranges::copy_if(tables.m_t_inventory_List, std::back_inserter(found), [&](const Function::Item& item) {
    const auto row = TBL::ItemTable::Item::Find(item->item_id);
    return row && test(*row);
  });
  return found;
}

}  // namespace

std::shared_ptr<Database::game::t_companion> Function::GetCompanionData(const GameTables& tables, int characterId) {
  return FindRow(tables.m_t_companion_List, &Database::game::t_companion::character_id, characterId);
}

Function::Item Function::GetInventoryData(const GameTables& tables, std::int64_t uid) {
  return FindRow(tables.m_t_inventory_List, &Database::game::t_inventory::item_uid, uid);
}

std::vector<Function::Item> Function::GetInventoryDataList(const GameTables& tables, int itemId) {
  return FindItems(tables, [=](const TBL::ItemTable::Item& row) { return row.Item_ID == itemId; });
}

std::vector<Function::Item> Function::GetInventoryDataListWithType(const GameTables& tables, int itemType) {
  return FindItems(tables, [=](const TBL::ItemTable::Item& row) { return row.ItemType == itemType; });
}

int Function::GetEquipmentItemType(const GameTables& tables, eEquipmentType slot) {
  const auto index = static_cast<std::size_t>(slot);
  // None is -1, which turns into a huge index in the cast and so fails the range check too.
  if (!tables.m_t_character || index >= kParts.size()) return -1;
  const auto character = TBL::CharacterTable::Character::Find(tables.m_t_character->character_id);
  if (!character || character->class_type < 1 || character->class_type > kClasses) return -1;
  // For class 2 and BRACELET, which is slot 2, this is 2 * 1000 + 6 = 2006.
  return character->class_type * 1000 + kParts[index];
}

bool Function::IsEquipped(const GameTables& tables, const Database::game::t_inventory& item) {
  return std::ranges::any_of(tables.m_t_equip_preset_List, [&](const auto& preset) {
    // Compares uids, so another piece of the same item doesn't count as worn.
    return std::ranges::any_of(preset->item_list, [&](const Item& worn) { return worn->item_uid == item.item_uid; });
  });
}

std::vector<std::int64_t> Function::GetEquipItemUidList(const GameTables& tables, int index) {
  if (index >= 0) {
    // An index beyond the last preset means the last one: 5 becomes 2.
    index = std::min(index, kPresets - 1);
  } else if (tables.m_t_character) {
    // The character's group uid serves as a position in the preset list. Without a character the
    // index stays negative and the result is empty.
    index = tables.m_t_character->equip_group_uid;
  }
  std::vector<std::int64_t> uids;
  // The list may hold fewer presets than kPresets, so the clamped index is checked against its
  // real size.
  if (index < 0 || static_cast<std::size_t>(index) >= tables.m_t_equip_preset_List.size()) return uids;
  for (const Item& item : tables.m_t_equip_preset_List[index]->item_list) uids.push_back(item->item_uid);
  return uids;
}

std::array<std::int64_t, 7> Function::GetEquipItemSetArray(const GameTables& tables, int index) {
  // Slots that nothing fills keep the uid 0.
  std::array<std::int64_t, 7> worn{};
  for (const std::int64_t uid : GetEquipItemUidList(tables, index)) {
    const Item item = GetInventoryData(tables, uid);
    const auto row = item ? TBL::ItemTable::Item::Find(item->item_id) : nullptr;
    // Skips uids that are no longer in the inventory, and types outside the classes' blocks, 1000
    // to 4999.
    if (!row || row->ItemType < 1000 || row->ItemType >= (kClasses + 1) * 1000) continue;
    const auto part = std::ranges::find(kParts, row->ItemType % 1000);
    // Type 2006 leaves 6, which stands at position 2 of kParts, the slot of BRACELET. If two items
    // share a part, the later one stays.
    if (part != kParts.end()) worn[part - kParts.begin()] = uid;
  }
  return worn;
}

std::string Function::GetMonsterElementName(std::int16_t element) {
  // Elements 0 and 1 share one text. A number outside 0 to 6, or a text without a row, gives an
  // empty name.
  static constexpr std::array<int, 7> texts{110026, 110026, 110021, 110022, 110023, 110024, 110025};
  if (element < 0 || static_cast<std::size_t>(element) >= texts.size()) return {};
  const auto row = TBL::MessageTable::UIText::Find(texts[element]);
  return row ? row->Text : std::string();
}

}  // namespace DataExtension
