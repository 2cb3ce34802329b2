/*
 * Makes the components of the shop and event screens known to the UI, naming the base class of
 * those that build on another component.
 */
#include "screens/ScreenTypes.h"
#include "screens/shops/CashPopupWidget.h"
#include "screens/shops/CatalogueWidget.h"
#include "screens/shops/EventMarks.h"
#include "screens/shops/EventModule.h"
#include "screens/shops/EventShopWindowWidget.h"
#include "screens/shops/LevelUpEventWidget.h"
#include "screens/shops/LoginEventWidget.h"
#include "screens/shops/StorePage.h"
#include "screens/shops/TraderPages.h"

// A base from this list stands above the types built on it, such as StoreListItemElement above
// CashShopListItemElement and OfferPage above StorePage. A new type fits in below its base.
void RegisterShopsScreens() {
  RegisterComponent<StoreListItemElement, DynamicListElement>();
  RegisterComponent<CashShopListItemElement, StoreListItemElement>();
  RegisterComponent<StoreList, DynamicListGrid>();
  // The form with a single argument serves types that derive straight from Component, as
  // OfferPanel and LoginEventElement do.
  RegisterComponent<OfferPanel>();
  RegisterComponent<OfferPage, Page>();
  RegisterComponent<StorePage, OfferPage>();
  RegisterComponent<RandomShopPage, OfferPage>();
  RegisterComponent<HiddenShopPage, OfferPage>();
  RegisterComponent<HiddenShopNoticeWidget, Widget>();
  RegisterComponent<CatalogueWidget, Widget>();
  RegisterComponent<CashShopWindowWidget, CatalogueWidget>();
  RegisterComponent<WealthStoreWidget, CatalogueWidget>();
  RegisterComponent<EventShopWindowWidget, Widget>();
  RegisterComponent<EventNotificationWidget, Widget>();
  RegisterComponent<EventButtonNotify, EventHanlder>();
  RegisterComponent<HotTimeEventModule>();
  RegisterComponent<CashPopupWidget, Widget>();
  RegisterComponent<LoginEventModule>();
  RegisterComponent<LoginEventElement>();
  RegisterComponent<LoginEventWidget, Widget>();
  RegisterComponent<LevelUpEventModule>();
  RegisterComponent<LevelUpEventElement>();
  RegisterComponent<LevelUpEventWidget, Widget>();
  RegisterComponent<LevelUpWidget, Widget>();
}
