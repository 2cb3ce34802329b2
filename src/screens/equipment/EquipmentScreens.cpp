#include "screens/ScreenTypes.h"

void RegisterEquipmentScreens() {}
