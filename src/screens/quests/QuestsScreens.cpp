#include "screens/ScreenTypes.h"

void RegisterQuestsScreens() {}
