#include "screens/ScreenTypes.h"

void RegisterCharactersScreens() {}
