#include "screens/ScreenTypes.h"

void RegisterSmithyScreens() {}
