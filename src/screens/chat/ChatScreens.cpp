#include "screens/ScreenTypes.h"

void RegisterChatScreens() {}
