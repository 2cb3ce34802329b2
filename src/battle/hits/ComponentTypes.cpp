#include "battle/BattleTypes.h"

void RegisterHitsTypes() {}
