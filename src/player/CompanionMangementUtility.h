#pragma once
#include "player/HeldItems.h"

namespace Database::game {
struct t_companion;
}

// What the player who is signed in can do for a companion now. Whoever asks about many counts the held items once.
namespace CompanionMangementUtility {

struct Function {
  // For a companion whom the player doesn't have yet.
  static bool GetSummonPossable(int characterid, const HeldItems& held = {});
  static bool GetEvolutionPossable(int characterid, const HeldItems& held = {});
  // Whether all items of its present promotion level are put on, and the player can pay for the next level.
  static bool CanPromote(const Database::game::t_companion& companion, const HeldItems& held = {});
  // Whether the player can craft an item.
  static bool GetManafacture(int itemid, const HeldItems& held = {});
};

}  // namespace CompanionMangementUtility
