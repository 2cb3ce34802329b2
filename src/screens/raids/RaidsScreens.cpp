#include "screens/ScreenTypes.h"

void RegisterRaidsScreens() {}
