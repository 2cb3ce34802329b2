#include "screens/ScreenTypes.h"

void RegisterArenaScreens() {}
