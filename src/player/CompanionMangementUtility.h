#pragma once
#include "player/HeldItems.h"

namespace Database::game {
struct t_companion;
}
namespace TBL::CompanionGrowthTable {
struct CompanionGrowth;
}

// What the player who is signed in can do for a companion now. Whoever asks about many counts the held items once.
namespace CompanionMangementUtility {

// The player's own companion of that kind, or none.
std::shared_ptr<Database::game::t_companion> Owned(int characterid);

// What the tables say of a promotion level of a companion, and of the one that teaches a skill; null for none.
using CompanionGrowth = TBL::CompanionGrowthTable::CompanionGrowth;
const CompanionGrowth* GrowthAt(int characterid, int promotionLevel);
const CompanionGrowth* GrowthThatTeaches(int characterid, int skillId);

struct Function {
  // The stones for the next evolution, or for the summon of a companion whom the player doesn't have yet; -1 when he is
  // as far as he can be.
  static int GetNeedStonecost(int characterid);
  // For a companion whom the player doesn't have yet.
  static bool GetSummonPossable(int characterid, const HeldItems& held = {});
  static bool GetEvolutionPossable(int characterid, const HeldItems& held = {});
  // Whether all items of its present promotion level are put on.
  static bool WearsAll(const Database::game::t_companion& companion);
  // Whether that is so, and the player can pay for the next level.
  static bool CanPromote(const Database::game::t_companion& companion, const HeldItems& held = {});
  // Whether the player can craft an item.
  static bool GetManafacture(int itemid, const HeldItems& held = {});
};

}  // namespace CompanionMangementUtility
