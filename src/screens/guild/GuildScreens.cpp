/*
 * Defines RegisterGuildScreens with an empty body, so calling it registers nothing.
 */
#include "screens/ScreenTypes.h"

void RegisterGuildScreens() {}
