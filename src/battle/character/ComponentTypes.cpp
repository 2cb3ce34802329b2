#include "battle/BattleTypes.h"

void RegisterCharacterTypes() {}
