#include "screens/ScreenTypes.h"

void RegisterLoginScreens() {}
