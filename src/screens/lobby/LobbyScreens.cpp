/*
 * Registers the lobby's components by type, most of them together with a second type, as LobbyPage
 * is with its two bases, Page and PointerHandler.
 */
#include "screens/ScreenTypes.h"
#include "screens/lobby/AccountOptionWidget.h"
#include "screens/lobby/HudWidget.h"
#include "screens/lobby/LobbyPage.h"
#include "screens/lobby/UserCenterButton.h"

void RegisterLobbyScreens() {
  RegisterComponent<DayOrNight>();
  RegisterComponent<PageMusic, EventHanlder>();
  RegisterComponent<LobbyCanvas>();
  RegisterComponent<LobbyPage, Page, PointerHandler>();
  RegisterComponent<HudWidget, Widget>();
  RegisterComponent<AccountOptionWidget, Widget>();
  RegisterComponent<UserCenterButton, EventHanlder>();
}
