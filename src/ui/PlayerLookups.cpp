/*
 * Answers what screens ask of the player's data and the tables: an item by its id, whether a price
 * can be paid, a character's class and level rows. Nothing is kept between calls.
 */
#include "ui/PlayerLookups.h"

#include "base/Entries.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"
#include "player/HeldItems.h"
#include "protocol/Characters.h"
#include "protocol/Items.h"
#include "tables/CharacterTable.h"
#include "tables/LevelTable.h"

namespace UIExtension::Table {

std::shared_ptr<Database::game::t_inventory> TableExtension::GetInventory(std::int64_t invenuid) {
  return DataExtension::Function::GetInventoryData(*Global::DataManager()->GameDataTable(), invenuid);
}

bool Common::CheckPrice(int priceType, int price) {
  // The order counts, as the price type is an index here. Type 2 has no entry, and the answer is
  // false before the holdings are asked.
  constexpr int money[] = {kGold, kCash};
  const int* const item = EntryOf(money, priceType);
  return item && HeldItems().CanPay(*item, price);
}

CharacterClass Character::Function::GetCharacterType(const Database::game::t_character& character) {
  const auto row = TBL::CharacterTable::Character::Find(character.character_id);
  // Without a row the answer is Tanker too, so callers can't tell the two apart.
  return row ? static_cast<CharacterClass>(row->class_type) : CharacterClass::Tanker;
}

std::vector<std::shared_ptr<const TBL::LevelTable::Character>> Character::Function::GetCharacterLevelList(
    const Database::game::t_character& character) {
  auto rows = TBL::LevelTable::Character::All();
  // Shortens the local list only; the rows left keep their order.
  std::erase_if(rows, [&](const auto& row) { return row->character_id != character.character_id; });
  return rows;
}

}  // namespace UIExtension::Table
