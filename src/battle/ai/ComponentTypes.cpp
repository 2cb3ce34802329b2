#include "battle/BattleTypes.h"

void RegisterAiTypes() {}
