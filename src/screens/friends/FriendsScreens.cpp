#include "screens/ScreenTypes.h"

void RegisterFriendsScreens() {}
