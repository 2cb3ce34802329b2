/*
 * Registers the component types of the login screens together with the base types listed for each;
 * LoginPage, for one, is entered with its event handler, page and popup bases.
 */
#include "screens/ScreenTypes.h"
#include "screens/login/LoginPage.h"
#include "screens/login/SplashPage.h"
#include "screens/login/TestPage.h"
#include "screens/login/TitleScenery.h"

void RegisterLoginScreens() {
  RegisterComponent<SplashPage, EventHanlder>();
  RegisterComponent<ServerListElement>();
  RegisterComponent<ServerListPanel>();
  RegisterComponent<AssetBundleLoadingWidget, Widget>();
  RegisterComponent<NoticePopupWidget, Widget>();
  RegisterComponent<TitleScenery>();
  RegisterComponent<LoginPage, EventHanlder, ScenePage, PopupPage>();
  RegisterComponent<TestPage, Page>();
}
