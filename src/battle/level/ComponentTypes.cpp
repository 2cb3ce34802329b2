#include "battle/BattleTypes.h"

void RegisterLevelTypes() {}
