#include "battle/BattleTypes.h"

void RegisterControlTypes() {}
