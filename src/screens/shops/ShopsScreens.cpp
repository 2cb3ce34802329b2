#include "screens/ScreenTypes.h"

void RegisterShopsScreens() {}
