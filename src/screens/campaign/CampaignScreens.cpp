#include "screens/ScreenTypes.h"

void RegisterCampaignScreens() {}
