/*
 * Shows the goods of one trader's shop and sells them. An OfferShop supplies what differs between
 * the shops, such as where the offers are read and which request buys them; the panel treats both
 * alike. A touch on an offer opens the tooltip, whose button leads to Purchase; that checks the
 * means and may ask first, and OnPurchase sends the request. Show has to come before any of this,
 * as it sets shop_, and Leave clears it again.
 */
#include "screens/shops/OfferPanel.h"

#include "base/Random.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/requests/ShopRequests.h"
#include "protocol/Items.h"
#include "protocol/PlayerState.h"
#include "protocol/Shops.h"
#include "tables/ItemTable.h"
#include "ui/NpcConversationWidget.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using GameSlice::eErrorCode;
using StoreCommon::itemInfo;
using UIExtension::TextExtension;

// ---- The shops

static std::vector<itemInfo> OffersOf(const auto& shop) {
  std::vector<itemInfo> offers;
  if (!shop) return offers;
  for (const auto& offer : shop->item_list) StoreCommon::StoreUtil::GetItemInfo(*offer, offers.emplace_back());
  return offers;
}

// The functions capture nothing, so they fit plain function pointers, and the buying one reduces
// its request's answer to a code and whether it was done. The answer is tied to the UI manager
// rather than the panel, so that it can be reported when the panel has gone.
const OfferShop kGoodsShop{[](const Database::game::GameTables& player) { return OffersOf(player.m_t_random_shop); },
                           [](int id, const OfferShop::Told& told, const RequestFailed& failed) {
                             const auto received = [told](eErrorCode code, const auto&, int, bool isDone) {
                               told(code, isDone);
                             };
                             Requests<ShopRequests>().RequestRandomShopBuy(id, {Global::UIManager(), received}, failed);
                           },
                           146009};
const OfferShop kHiddenShop{[](const Database::game::GameTables& player) { return OffersOf(player.m_t_hidden_shop); },
                            [](int id, const OfferShop::Told& told, const RequestFailed& failed) {
                              const auto received = [told](eErrorCode code, int, bool isDone) { told(code, isDone); };
                              Requests<ShopRequests>().RequestHiddenShopBuy(id, {Global::UIManager(), received},
                                                                            failed);
                            },
                            147009};

// ---- Its goods and its trader

ComponentParts OfferPanel::Parts() {
  static constexpr Member fields[] =
      MEMBERS(OfferPanel, StoreList, foot, tooltip, tooltip_ItemIcon, tooltip_gradeImage, tooltip_ItemNameText,
              tooltip_ItemStatusText, tooltip_ItemDescText, tooltip_CostText, tooltip_PurchaseButton, _npcSlotTransform,
              _detailViewerButton, _npcConversation, richShop, saysThanks);
  static constexpr NamedOperation operations[] = {OPERATION(OfferPanel, OnClickCloseTooltip)};
  return {fields, operations};
}

// Telling another shop from the same one matters because this runs after each data change: the
// same shop keeps its scroll position and the trader's words, another starts afresh. A null shop
// empties the list and the words.
void OfferPanel::Show(const OfferShop* shop) {
  const bool isAnother = std::exchange(shop_, shop) != shop;
  OnClickCloseTooltip();
  if (StoreList) {
    const auto offers = shop ? shop->offers(*Global::DataManager()->GameDataTable()) : std::vector<itemInfo>();
    StoreList->OnSet(offers, {this, &OfferPanel::OnPurchaseTooltip});
    if (isAnother) StoreList->ResetPosition();
  }
  if (isAnother && _npcConversation) {
    shop ? _npcConversation->SetInit(shop->npcLines) : _npcConversation->SetEmptyConverationText();
  }
  // A missing model is asked for again even if the shop is the same.
  if (shop && (isAnother || !npc_.Model())) ShowTrader();
}

void OfferPanel::ShowTrader() {
  const auto view = [this](const Ref<SceneObject>& model) {
    ShowViewer(_detailViewerButton, model);
    if (_npcConversation) _npcConversation->SetNpc(model);
  };
  npc_.Show(NpcStand::IndexOfSpeaker(shop_->npcLines), _npcSlotTransform, {this, view});
}

void OfferPanel::Leave() {
  npc_.Release();
  // Makes the next Show treat its shop as another one, and a late OnPurchase do nothing.
  shop_ = nullptr;
}

void OfferPanel::NpcPlayAnimation() {
  constexpr const char* joys[] = {"goodjob", "cheerup", "clear"};
  const Ref<Animator> animator = npc_.Model() ? npc_.Model()->GetBelow<Animator>() : nullptr;
  SetTrigger(animator, NameHash(joys[SharedRandom().Between(0, 3)]));
}

// ---- What is told of an offer

void OfferPanel::OnClickCloseTooltip() {
  SetActive(tooltip, false);
  SetActive(_npcConversation, true);
  // No offer has the index -1, so this clears the choice.
  if (StoreList) StoreList->Choose(-1);
}

std::string OfferPanel::GetItemStatusText(int item_id) {
  constexpr int kExtraStats = 130178;
  const auto item = TBL::ItemTable::Item::Find(item_id);
  // Both ends of the range count. A gem with a quantity of 2 yields the text followed by 2, and
  // one with 0 yields nothing.
  const bool isGem = item && item->ItemType >= 301 && item->ItemType <= 306;
  if (!isGem || item->Sub_stats_quantity <= 0) return "";
  return StringUtil::Format("{0} {1}", TextExtension::GetText(kExtraStats), item->Sub_stats_quantity);
}

void OfferPanel::OnPurchaseTooltip(int index) {
  OnClickCloseTooltip();
  // A copy, because the button's action keeps the offer while a data change may replace the list.
  const itemInfo offer = StoreList->Offers()[static_cast<std::size_t>(index)];
  const auto item = TBL::ItemTable::Item::Find(offer.item_id);
  // An offer without a price, already bought, or of an unknown kind or item leaves the tooltip
  // closed, as the first line has just shut it.
  if (offer.price == 0 || offer.is_buy || !offer.IsKnown() || !item) return;
  StoreList->Choose(index);
  if (tooltip_ItemIcon) tooltip_ItemIcon->SetIconByTable(item.get());
  UIExtension::SetColor(tooltip_gradeImage,
                        UIGlobalReferValue::GetIconGradeColor(UIManager::GetGradeType(item->Item_grade)));
  SetText(tooltip_ItemNameText, item->Name);
  const std::string status = GetItemStatusText(offer.item_id);
  SetText(tooltip_ItemStatusText, status);
  SetActive(tooltip_ItemStatusText, !status.empty());
  SetText(tooltip_ItemDescText, item->Description);
  if (tooltip_CostText) tooltip_CostText->Show(offer.PaidWith(), offer.ToPay(), false);
  if (tooltip_PurchaseButton) {
    // Otherwise the button would also buy the offers touched before this one.
    tooltip_PurchaseButton->onClick.RemoveAll();
    tooltip_PurchaseButton->onClick.Add({this, [this, offer] { Purchase(offer); }});
  }
  SetActive(_npcConversation, false);
  SetActive(tooltip, true);
}

// ---- Buying

// Gold goes at once; pearls only after a question.
void OfferPanel::Purchase(const itemInfo& offer) {
  UIManager& ui = *Global::UIManager();
  if (!offer.CanPay()) return ui.OfferShop(richShop, offer.price_type);
  const auto buy = [this, id = offer.server_id] { OnPurchase(id); };
  if (offer.PaidWith() == kGold) return buy();
  ui.OnPopUp(ePopup::TwoBtn, offer.Question(), {this, buy});
}

// The answer may have been lost, and the player's state tells what became of it.
static bool IsBought(const OfferShop& shop, int serverid) {
  const auto offers = shop.offers(*Global::DataManager()->GameDataTable());
  const auto offer = std::ranges::find(offers, serverid, &itemInfo::server_id);
  // An offer that has left the shop counts as not bought.
  return offer != offers.end() && offer->is_buy;
}

void OfferPanel::OnPurchase(int serverid) {
  if (!shop_) return;
  // The shop is captured by itself, since Leave may have cleared shop_ by the time the answer
  // comes.
  const auto told = [panel = Ref<OfferPanel>(this), shop = shop_, serverid](eErrorCode code, bool isDone) {
    constexpr int kThanks = 11000102;
    UIManager& ui = *Global::UIManager();
    // FAILURE is the one code that is checked against the player's state; with any other, a
    // purchase that wasn't done is reported at once.
    if (!isDone && !(code == eErrorCode::FAILURE && IsBought(*shop, serverid))) return ui.ShowError(code);
    if (!panel) return;
    panel->NpcPlayAnimation();
    if (panel->saysThanks) ui.OnPopUp(ePopup::OneBtn, TextExtension::GetMessageText(kThanks));
  };
  shop_->buy(serverid, told, ShowFailure());
}
