/*
 * Describes what a shop offers and draws it as a list. GetItemInfo turns a product of the
 * catalogue into an itemInfo, which also tells whether it can be shown with a price and how to ask
 * before the purchase. StoreList keeps the offers and the callbacks; its elements draw an offer
 * without keeping it and report a touch by their position in the list.
 */
#include "screens/shops/StoreList.h"

#include "protocol/ShopCatalogues.h"
#include "tables/ItemTable.h"
#include "ui/UIExtension.h"

using StoreCommon::itemInfo;
using StoreCommon::StoreUtil;
using TBL::ItemTable::Item;

// ---- What is offered

bool itemInfo::IsKnown() const {
  // An offer needs both a price type from this list and something to show it by: its own icon or a
  // row in the item table. Set locks the button of the others, and OfferPanel opens no tooltip for
  // them.
  const bool isPriced = price_type == 1 || price_type == 2 || price_type == 100;
  return isPriced && (!icon_path.empty() || Item::Find(item_id));
}

std::string itemInfo::Question() const {
  constexpr int kForMoney = 11000101, kForPearls = 11000104, kForGold = 11000162;
  const int paidWith = PaidWith();
  const std::string text = UIExtension::TextExtension::GetMessageText(paidWith == kGold   ? kForGold
                                                                      : paidWith == kCash ? kForPearls
                                                                                          : kForMoney);
  // Money is formatted before it goes into the question, so 5 arrives as "$ 5"; other prices go in
  // as bare numbers, which the text itself may format.
  return paidWith == PriceTag::kMoney ? StringUtil::Format(text, StringUtil::Format("$ {0:n0}", ToPay()))
                                      : StringUtil::Format(text, ToPay());
}

// A package is more than the one thing that stands for it.
void StoreUtil::GetItemInfo(const Database::ad::t_cash_shop& product, itemInfo& info) {
  // Assigning the whole struct also resets the fields not listed here, so an info used before
  // carries nothing over.
  info = {product.id, product.item_id, product.item_quantity, product.price, product.price_type};
  info.icon_path = product.icon_path;
  // Otherwise the name stays empty, and the element takes the one from the item table.
  if (!product.package_list.empty() || !Item::Find(product.item_id)) info.name = product.desc;
}

std::string StoreUtil::GetRefreshShopPriceUIText(int priceType, int price) {
  constexpr int names[] = {110159, 110160};
  // Keeps the index below within the two names: type 1 reads the first, type 2 the second.
  if (priceType != 1 && priceType != 2) return "";
  return StringUtil::Format("{0} : {1}", UIExtension::TextExtension::GetText(names[priceType - 1]), price);
}

// ---- An offer

ComponentParts StoreListItemElement::Parts() {
  using Element = StoreListItemElement;
  static constexpr Member fields[] = MEMBERS(Element, itemIcon, itemNameText, countText, saleInfoText, priceText,
                                             buyButton, saleObject, selected, notEnoughMark);
  static constexpr NamedOperation operations[] = {OPERATION(StoreListItemElement, OnClick),
                                                  OPERATION(StoreListItemElement, OnGUIPurchase)};
  return {fields, operations};
}

void StoreListItemElement::Set(const itemInfo& offer) {
  constexpr int kPlain = 10;
  const auto item = Item::Find(offer.item_id);
  if (itemIcon) {
    // The offer's own icon goes before the item's. Without a row in the item table there is no
    // grade either, and kPlain stands in.
    itemIcon->SetIconByData(!offer.icon_path.empty() ? offer.icon_path
                            : item                   ? item->Icon_path
                                                     : "",
                            item ? item->Item_grade : kPlain);
  }
  SetText(itemNameText, !offer.name.empty() ? offer.name : item ? item->Name : "");
  SetText(countText, StringUtil::Format("{0:n0}", offer.count));
  SetActive(countText, offer.count > 1);
  SetActive(saleObject, offer.IsItemSale());
  SetText(saleInfoText, StringUtil::Format("{0:n0}", offer.bargain_price));
  SetActive(priceText, offer.IsKnown());
  const bool canPay = offer.CanPay();
  const bool isRed = !canPay && !buyButton;  // a button that can't be pressed says enough
  if (priceText) priceText->Show(offer.PaidWith(), offer.price, isRed, offer.IsItemSale());
  UIExtension::ButtonExtension::SetInteractable(buyButton, offer.IsKnown() && canPay);
  // Despite the mark's name, what turns it on is that the offer has been bought, not a lack of
  // means.
  SetActive(notEnoughMark, offer.is_buy);
}

void StoreListItemElement::OnClick() {
  if (const auto list = CastTo<StoreList>(ParentDynamicListGrid())) list->Touch(SeqNumber);
}

void StoreListItemElement::OnGUIPurchase() {
  if (const auto list = CastTo<StoreList>(ParentDynamicListGrid())) list->Buy(SeqNumber);
}

// ---- All of them

void StoreList::OnSet(std::vector<Offer> offers, Callback<int> touched, Callback<const Offer&> bought) {
  offers_ = std::move(offers);
  touched_ = std::move(touched);
  bought_ = std::move(bought);
  // Comes last, because filling the list leads to OnAddItem, which reads offers_ by index.
  SetContents(static_cast<int>(offers_.size()));
}

void StoreList::OnAddItem(const Ref<DynamicListElement>& element, int index) {
  if (const auto its = CastTo<StoreListItemElement>(element)) its->Set(offers_[static_cast<std::size_t>(index)]);
}

void StoreList::Mark(const Ref<DynamicListElement>& element, bool isChosen) {
  if (const auto its = CastTo<StoreListItemElement>(element)) SetActive(its->selected, isChosen);
}
