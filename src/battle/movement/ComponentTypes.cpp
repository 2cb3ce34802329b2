#include "battle/BattleTypes.h"

void RegisterMovementTypes() {}
