#include "core/Global.h"
#include "network/NetworkManager.h"
#include "screens/shops/EventShopWindowWidget.h"
#include "screens/shops/StorePage.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"

// Shops and events, for a character of some weeks who plays on the stand-in server. The trader with secret goods is
// there.

namespace {

void Settle() {
  RunUntil([] { return !Global::PageManager()->IsChangingPage() && !Global::NetworkManager()->IsNotworkProcessing(); });
}

template <StoreCommon::CategoryType category>
void ShowStore() {
  SignInAtServer(2);
  Global::PageManager()->TransitionWithData("StorePage", int{category});
  Settle();
}

void ShowOffer() {
  ShowStore<StoreCommon::Goods>();
  CastTo<StorePage>(Global::PageManager()->CurrentPage())->offers->StoreList->Touch(1);
}

void OpenInTown(const char* widget, Value data) {
  SignInAtServer(2);
  Global::PageManager()->Transition("LobbyPage");
  Settle();
  Global::PageManager()->AddWidget(widget, std::move(data));
  Settle();
}
void ShowTreasury() { OpenInTown("Widgets/CashShopWidget", 2); }
void ShowProvisions() { OpenInTown("Widgets/WealthStoreWidget", 1); }
void ShowEventOffer() { OpenInTown("Widgets/EventShopWindowWidget", EventShopItemEntity{eEventShopType::Level, 5}); }
void ShowNews() { OpenInTown("Widgets/EventNotificationWidget", EventNotificationData{EventNotificationType::daily}); }
void ShowHotTime() {
  today = DateTime(2026, 12, 24, 18);
  SignInAtServer(2);
  Global::PageManager()->Transition("LobbyPage");
}
void ShowTrader() {
  SignInAtServer(2);
  Global::PageManager()->Transition("LobbyPage");
}

void ShowOwnPage(const char* page) {
  SignInAtServer(2);
  Global::PageManager()->Transition(page);
  Settle();
}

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
