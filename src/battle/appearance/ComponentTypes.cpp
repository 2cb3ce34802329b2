#include "battle/BattleTypes.h"

void RegisterAppearanceTypes() {}
