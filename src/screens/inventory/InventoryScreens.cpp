#include "screens/ScreenTypes.h"

void RegisterInventoryScreens() {}
