#include "screens/ScreenTypes.h"
#include "screens/shops/CashPopupWidget.h"

void RegisterShopsScreens() { RegisterComponent<CashPopupWidget, Widget>(); }
