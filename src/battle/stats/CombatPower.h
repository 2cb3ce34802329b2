#pragma once
#include <memory>

namespace Database::game {
struct t_companion;
}

// How strong the player who is signed in is, as screens show it.
namespace DataExtension {

int GetPartyCombatPower();           // the player's character with the companions of the hunting group
int GetCompanionGroupCombatPower();  // these companions alone
int GetPlayerCombatPower();          // the player's character alone
int GetCombatPower(const std::shared_ptr<Database::game::t_companion>& companion);

}  // namespace DataExtension
