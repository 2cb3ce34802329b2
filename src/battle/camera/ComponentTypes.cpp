#include "battle/BattleTypes.h"

void RegisterCameraTypes() {}
