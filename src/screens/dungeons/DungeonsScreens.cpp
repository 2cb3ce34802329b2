#include "screens/ScreenTypes.h"

void RegisterDungeonsScreens() {}
