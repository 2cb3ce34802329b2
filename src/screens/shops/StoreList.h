#pragma once
#include "player/HeldItems.h"
#include "ui/controls/PriceTag.h"
#include "ui/icons/ItemIcon.h"
#include "ui/lists/DynamicListGrid.h"

namespace Database::ad {
struct t_cash_shop;
}

namespace StoreCommon {

enum CategoryType { NONE = 0, Goods = 1, Honor = 2, Hidden = 3 };

// What any shop offers.
struct itemInfo {
  int server_id = 0, item_id = 0, count = 0;
  int price = 0, price_type = 0;          // 1 gold, 2 pearls, 100 money
  int bargain_price = 0;                  // 0 for no sale
  bool is_buy = false;                    // the player has bought it
  std::string icon_path = {}, name = {};  // where they aren't the item's own

  bool IsItemSale() const { return bargain_price != 0 && bargain_price < price; }
  int ToPay() const { return IsItemSale() ? bargain_price : price; }
  int PaidWith() const { return price_type == 1 ? kGold : price_type == 2 ? kCash : PriceTag::kMoney; }
  // False for what the client can't show: it isn't sold then.
  bool IsKnown() const;
  std::string Question() const;  // whether the player wants to pay that
  bool CanPay() const { return PaidWith() == PriceTag::kMoney || HeldItems().CanPay(PaidWith(), ToPay()); }
};

struct StoreUtil {
  // Of the offers of any of the player's own shops.
  static void GetItemInfo(const auto& offer, itemInfo& info) {
    info = {offer.id, offer.item_id, offer.count, offer.price, offer.price_type, offer.bargain_price, offer.is_buy};
  }
  static void GetItemInfo(const Database::ad::t_cash_shop& product, itemInfo& info);
  static std::string GetRefreshShopPriceUIText(int priceType, int price);  // "Gold : 500"
};

}  // namespace StoreCommon

// An offer: the thing, its name, its price.
class StoreListItemElement : public DynamicListElement {
 public:
  Ref<ItemIcon> itemIcon;
  Ref<Text> itemNameText, countText, saleInfoText;
  Ref<PriceTag> priceText;
  Ref<Button> buyButton;  // of a large one; else what is touched is told of first
  Ref<SceneObject> saleObject, selected, notEnoughMark;

  void Set(const StoreCommon::itemInfo& offer);
  void OnClick();
  void OnGUIPurchase();
  static ComponentParts Parts();
};

// The same as a card with a button, for what is sold at any time.
class CashShopListItemElement : public StoreListItemElement {};

// The offers of a shop.
class StoreList : public DynamicListGrid {
 public:
  using Offer = StoreCommon::itemInfo;

  // `touched` hears of a touch, by the offer's index; without it that one is merely marked.
  void OnSet(std::vector<Offer> offers, Callback<int> touched, Callback<const Offer&> bought = {});
  const std::vector<Offer>& Offers() const { return offers_; }
  void Touch(int index) { touched_ ? touched_(index) : Choose(index); }
  void Buy(int index) const { bought_(offers_[static_cast<std::size_t>(index)]); }

  void OnAddItem(const Ref<DynamicListElement>& element, int index) override;
  void Mark(const Ref<DynamicListElement>& element, bool isChosen) override;
  static ComponentParts Parts() { return {}; }

 private:
  std::vector<Offer> offers_;
  Callback<int> touched_;
  Callback<const Offer&> bought_;
};
