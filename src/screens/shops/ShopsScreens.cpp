#include "screens/ScreenTypes.h"
#include "screens/shops/CashPopupWidget.h"
#include "screens/shops/EventModule.h"
#include "screens/shops/LevelUpEventWidget.h"
#include "screens/shops/LoginEventWidget.h"

void RegisterShopsScreens() {
  RegisterComponent<CashPopupWidget, Widget>();
  RegisterComponent<LoginEventModule>();
  RegisterComponent<LoginEventElement>();
  RegisterComponent<LoginEventWidget, Widget>();
  RegisterComponent<LevelUpEventModule>();
  RegisterComponent<LevelUpEventElement>();
  RegisterComponent<LevelUpEventWidget, Widget>();
  RegisterComponent<LevelUpWidget, Widget>();
}
