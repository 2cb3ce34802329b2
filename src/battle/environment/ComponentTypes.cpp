#include "battle/BattleTypes.h"

void RegisterEnvironmentTypes() {}
