#include "screens/ScreenTypes.h"

void RegisterCommonScreens() {}
