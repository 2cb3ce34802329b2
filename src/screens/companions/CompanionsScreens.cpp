#include "screens/ScreenTypes.h"

void RegisterCompanionsScreens() {}
