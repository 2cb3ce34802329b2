#include "screens/ScreenTypes.h"

void RegisterMailScreens() {}
