#include "screens/ScreenTypes.h"

void RegisterLobbyScreens() {}
