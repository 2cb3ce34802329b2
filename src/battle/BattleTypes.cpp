/*
 * Registers the component types folder by folder, in the list's order.
 */
#include "battle/BattleTypes.h"

void RegisterBattleTypes() {
#define REGISTER(Folder) Register##Folder##Types();
  FOR_EACH_BATTLE_FOLDER(REGISTER)
#undef REGISTER
}
