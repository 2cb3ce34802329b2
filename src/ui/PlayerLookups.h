#pragma once
#include "battle/character/CharacterTypes.h"

#include <memory>
#include <vector>

namespace Database::game {
struct t_character;
struct t_inventory;
}  // namespace Database::game
namespace TBL::LevelTable {
struct Character;
}

// Small questions about the player who is signed in, and about characters' rows.
namespace UIExtension::Table {

struct TableExtension {
  static std::shared_ptr<Database::game::t_inventory> GetInventory(std::int64_t invenuid);
};

struct Common {
  // Of type 0 in gold, of type 1 in pearls; nobody can pay another.
  static bool CheckPrice(int priceType, int price);
};

namespace Character {
struct Function {
  static CharacterClass GetCharacterType(const Database::game::t_character& character);
  // The steps of its levels, from the first one on.
  static std::vector<std::shared_ptr<const TBL::LevelTable::Character>> GetCharacterLevelList(
      const Database::game::t_character& character);
};
}  // namespace Character

}  // namespace UIExtension::Table
