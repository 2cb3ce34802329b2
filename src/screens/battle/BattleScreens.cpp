#include "screens/ScreenTypes.h"

void RegisterBattleScreens() {}
