/*
 * Shows one event offer and sells it. The event type picks an entry of the shops table, which
 * holds both the lookup for the offer and the request that buys it. Opening turns type and id into
 * an Offer and keeps the currency and price; the click on the buy button relies on these, so it
 * needs an opening that found its offer.
 */
#include "screens/shops/EventShopWindowWidget.h"

#include "core/Global.h"
#include "network/requests/ShopRequests.h"
#include "player/HeldItems.h"
#include "tables/ShopEventCharacterTable.h"
#include "tables/ShopEventItemTable.h"
#include "tables/ShopEventLevelupTable.h"
#include "tables/ShopEventQuestTable.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

namespace {

// The common form of the rows of four tables, so that the window needn't know them. Quantities
// belong to the items at the same place.
struct Offer {
  std::array<std::int32_t, 5> items, quantities;
  int paidWith, price;
  std::string title;
};

// Prices of these tables are in gold at 0, and in pearls at 1.
template <class Row>
std::optional<Offer> Find(int id) {
  const auto row = Row::Find(id);
  // A row with another price type counts as missing, since its currency is unknown: type 2 gives
  // no offer.
  if (!row || row->Price_Type < 0 || row->Price_Type > 1) return {};
  return Offer{row->Item_ID, row->Item_Quantity, row->Price_Type == 0 ? kGold : kCash, row->Price, row->Description};
}

struct Shop {
  std::optional<Offer> (*find)(int id);
  void (ShopRequests::*buy)(int id, ShopRequests::Bought received, RequestFailed exception);
};

// The order follows the event type, counted from 1: type 3 is entry 2, the character shop. Moving
// an entry would look up and buy from the wrong table.
constexpr Shop shops[] = {
    {Find<TBL::ShopEventLevelupTable::LevelupEventShop>, &ShopRequests::RequestEventShopLevelUpBuy},
    {Find<TBL::ShopEventQuestTable::QuestEventShop>, &ShopRequests::RequestEventShopQuestBuy},
    {Find<TBL::ShopEventCharacterTable::CharacterEventShop>, &ShopRequests::RequestEventShopCharacterBuy},
    {Find<TBL::ShopEventItemTable::ItemEventShop>, &ShopRequests::RequestEventShopItemBuy}};

}  // namespace

ComponentParts EventShopWindowWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(EventShopWindowWidget, _rewardItemElementUIModule, titleText, priceText);
  static constexpr NamedOperation operations[] = {OPERATION(EventShopWindowWidget, OnClickBuyEvent)};
  return {fields, operations};
}

// An offer that doesn't exist can't be bought.
void EventShopWindowWidget::InitializeWidget(const Value& eventShopItemEntity) {
  const auto* const entity = eventShopItemEntity.Get<EventShopItemEntity>();
  offer_ = entity ? *entity : EventShopItemEntity();
  const int shop = static_cast<int>(offer_.EventType) - 1;
  // A type of 0 gives -1 and finds nothing, as does one beyond the table; then the window closes.
  const auto offer = shop >= 0 && shop < std::ssize(shops) ? shops[shop].find(offer_.EventID) : std::nullopt;
  if (!offer) return OnRemoveSelf();
  paidWith_ = offer->paidWith;
  price_ = offer->price;
  SetText(titleText, offer->title);
  if (priceText) priceText->Show(paidWith_, price_);
  RewardItemCollection items;
  for (std::size_t i = 0; i < offer->items.size() && i < offer->quantities.size(); ++i) {
    items.Additem(offer->items[i], offer->quantities[i]);
  }
  if (_rewardItemElementUIModule) _rewardItemElementUIModule->SetInfo(items);
  Widget::InitializeWidget(eventShopItemEntity);
}

void EventShopWindowWidget::OnClickBuyEvent() {
  constexpr int kThanks = 11000102, kGoldShelf = 1, kPearlShelf = 2;
  UIManager& ui = *Global::UIManager();
  if (!HeldItems().CanPay(paidWith_, price_)) {
    // Nothing is requested here; the shop opens at the shelf of the currency that is lacking.
    return ui.OfferShop("Widgets/CashShopWidget", paidWith_ == kGold ? kGoldShelf : kPearlShelf);
  }
  const auto received = [this](GameSlice::eErrorCode, int, bool isDone) {
    // Without success the window stays open; otherwise it closes once the thanks have been
    // answered.
    if (!isDone) return;
    Global::UIManager()->OnPopUp(ePopup::OneBtn, UIExtension::TextExtension::GetMessageText(kThanks),
                                 {this, [this] { OnRemoveSelf(); }});
  };
  // The same index that was checked against the table at opening, so offer_ mustn't change in
  // between.
  const Shop& shop = shops[static_cast<int>(offer_.EventType) - 1];
  (Requests<ShopRequests>().*shop.buy)(offer_.EventID, {this, received}, ShowFailure());
}
