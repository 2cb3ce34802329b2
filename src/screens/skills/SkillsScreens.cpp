#include "screens/ScreenTypes.h"

void RegisterSkillsScreens() {}
