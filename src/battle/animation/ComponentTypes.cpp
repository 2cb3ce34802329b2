#include "battle/BattleTypes.h"

void RegisterAnimationTypes() {}
