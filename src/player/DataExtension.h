#pragma once
#include "protocol/PlayerState.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

namespace Tolvane::Item {
enum class eEquipmentType { None = -1, Weapon, Armor, BRACELET, EARRINGS, NECKLACE, RING, SUB_PARTS };
inline constexpr std::array kEquipmentTypes{
    eEquipmentType::Weapon,   eEquipmentType::Armor, eEquipmentType::BRACELET, eEquipmentType::EARRINGS,
    eEquipmentType::NECKLACE, eEquipmentType::RING,  eEquipmentType::SUB_PARTS};
}  // namespace Tolvane::Item

// What many screens ask about the player's state, which is to be arranged (protocol/Containers.h). None, an empty list
// or 0 says that there is no such thing.
namespace DataExtension {

struct Function {
  using GameTables = Database::game::GameTables;
  using Item = std::shared_ptr<Database::game::t_inventory>;

  static std::shared_ptr<Database::game::t_companion> GetCompanionData(const GameTables& tables, int characterId);
  static Item GetInventoryData(const GameTables& tables, std::int64_t uid);
  static std::vector<Item> GetInventoryDataList(const GameTables& tables, int itemId);
  static std::vector<Item> GetInventoryDataListWithType(const GameTables& tables, int itemType);

  // The item type that the player's character wears there; -1 for none.
  static int GetEquipmentItemType(const GameTables& tables, Tolvane::Item::eEquipmentType slot);
  // In whichever preset.
  static bool IsEquipped(const GameTables& tables, const Database::game::t_inventory& item);
  // The items of a preset, by their uids; a negative index is the preset in use.
  static std::vector<std::int64_t> GetEquipItemUidList(const GameTables& tables, int index);
  // The same by equipment slot.
  static std::array<std::int64_t, 7> GetEquipItemSetArray(const GameTables& tables, int index);

  static std::string GetMonsterElementName(std::int16_t element);
};

}  // namespace DataExtension
