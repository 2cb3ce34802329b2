#include "battle/BattleTypes.h"

void RegisterBuffsTypes() {}
