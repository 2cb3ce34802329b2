#include "battle/BattleTypes.h"

void RegisterActionsTypes() {}
