#pragma once

// How strong the player who is signed in is, as screens show it.
namespace DataExtension {

int GetPartyCombatPower();           // the player's character with the companions of the hunting group
int GetCompanionGroupCombatPower();  // these companions alone

}  // namespace DataExtension
