/*
 * Opens the shops and the event windows for hero 2. Each sample signs in at fresh servers and then
 * goes either to a page of its own or to the lobby with a widget over it. Both steps run frames
 * until they are done, so the code after them can use the page at once.
 */
#include "core/Global.h"
#include "screens/shops/EventShopWindowWidget.h"
#include "screens/shops/StorePage.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"

// Shops and events, for a character of some weeks who plays on the stand-in server. The trader with secret goods is
// there.

namespace {

template <StoreCommon::CategoryType category>
void ShowStore() {
  SignInAtServer(2);
  // The page receives the category as a plain int.
  GoTo("StorePage", int{category});
}

void ShowOffer() {
  ShowStore<StoreCommon::Goods>();
  // ShowStore has returned, so the store is the current page and its offers can be touched.
  CastTo<StorePage>(Global::PageManager()->CurrentPage())->offers->StoreList->Touch(1);
}

void OpenInTown(const char* widget, const Value& data) {
  SignInAtServer(2);
  GoTo("LobbyPage", {}, widget, data);
}
void ShowTreasury() { OpenInTown("Widgets/CashShopWidget", 2); }
void ShowProvisions() { OpenInTown("Widgets/WealthStoreWidget", 1); }
void ShowEventOffer() { OpenInTown("Widgets/EventShopWindowWidget", EventShopItemEntity{eEventShopType::Level, 5}); }
void ShowNews() { OpenInTown("Widgets/EventNotificationWidget", EventNotificationData{EventNotificationType::daily}); }
void ShowHotTime() {
  // Set before the sign-in, because the accounts read this clock from the start. It stays at this
  // time afterwards.
  today = DateTime(2026, 12, 24, 18);
  SignInAtServer(2);
  GoTo("LobbyPage");
}
void ShowTrader() {
  SignInAtServer(2);
  GoTo("LobbyPage");
}

void ShowOwnPage(const char* page) {
  SignInAtServer(2);
  GoTo(page);
}

// The constructor adds the list while statics are initialised, so nothing is opened here.
const AddSamples samples{{"store", ShowStore<StoreCommon::Goods>, true},
                         {"secret-goods", ShowStore<StoreCommon::Hidden>, true},
                         {"store-offer", ShowOffer, true},
                         {"day-goods", [] { ShowOwnPage("RandomShopPage"); }, true},
                         {"hidden-goods", [] { ShowOwnPage("HiddenShopPage"); }, true},
                         {"treasury", ShowTreasury, true},
                         {"provisions", ShowProvisions, true},
                         {"event-offer", ShowEventOffer, true},
                         {"event-news", ShowNews, true},
                         {"trader", ShowTrader, true},
                         {"lobby-hot", ShowHotTime, true}};

}  // namespace
