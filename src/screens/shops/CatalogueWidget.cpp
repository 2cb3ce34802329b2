/*
 * Shows the cash shop's products a shelf at a time and sells them. Opening lists what the
 * DataManager already holds and then asks the server for the catalogue. Answers, those to
 * purchases included, go into the DataManager's table and not straight to the list; the change
 * handlers then call SettingWidget again with the shelf kept in category_.
 */
#include "screens/shops/CatalogueWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/ShopCatalogues.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using GameSlice::eErrorCode;
using StoreCommon::itemInfo;
using UIExtension::TextExtension;

ComponentParts CatalogueWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(CatalogueWidget, StoreList, _toggleButtons);
  return {fields, {}};
}

void CatalogueWidget::InitializeWidget(const Value& category) {
  Widget::InitializeWidget(category);
  DataManager& data = *Global::DataManager();
  // Only a missing table is set up, so a catalogue from an earlier opening can be shown until the
  // answer comes.
  if (!data.GameCashShopTable.table) data.Init(data.GameCashShopTable);
  // Without a number the last shelf stays. At first that is 0, which SettingWidget turns into 1.
  if (category.Is<int>()) category_ = category.As<int>();
  BindTabs();
  SettingWidget(category_);
  RequestCatalogue();
}

void CatalogueWidget::BindTabs() {
  constexpr int kNotOpen = 11000256;
  for (int category = 1; category <= std::ssize(_toggleButtons); ++category) {
    // Shelves count from 1 and buttons from 0: shelf 3 has the button at 2. An empty place is
    // passed over without shifting the others.
    const Ref<ButtonUIModule>& button = _toggleButtons[static_cast<std::size_t>(category - 1)];
    if (!button) continue;
    if (IsLocked(category)) {
      button->Lock(TextExtension::GetMessageText(kNotOpen));
    } else {
      button->SetButtonAction(true, {this, [this, category] { SettingWidget(category); }});
    }
  }
}

void CatalogueWidget::SettingWidget(int category) {
  // Zero and below become shelf 1. A number beyond the last tab is kept: its products are listed,
  // but no tab is marked.
  category_ = std::max(1, category);
  for (int tab = 1; tab <= std::ssize(_toggleButtons); ++tab) {
    const Ref<ButtonUIModule>& button = _toggleButtons[static_cast<std::size_t>(tab - 1)];
    if (button) button->SetChosen(tab == category_);
  }
  const auto& catalogue = Global::DataManager()->GameCashShopTable.table;
  if (!StoreList || !catalogue) return;
  std::vector<itemInfo> products;
  for (const auto& product : catalogue->m_t_cash_shop_List) {
    if (product->category == category_) StoreCommon::StoreUtil::GetItemInfo(*product, products.emplace_back());
  }
  StoreList->OnSet(std::move(products), {}, {this, &CatalogueWidget::OnPurchase});
}

// ---- What the server says

void CatalogueWidget::RequestCatalogue() {
  const auto received = [this](eErrorCode code, const auto& tables, bool isDone) {
    // An unfinished answer closes the window at once, whereas a failure shows its error first and
    // closes after that.
    isDone ? SetCashShopTable(code, tables) : OnRemoveSelf();
  };
  const auto failed = [this](eErrorCode code, const std::exception_ptr&) {
    Global::UIManager()->ShowError(code, {this, [this] { OnRemoveSelf(); }});
  };
  Requests<ShopRequests>().RequestCashShopInfo({this, received}, {this, failed});
}

// Either raises the event that lists the shelf anew.
void CatalogueWidget::SetCashShopTable(eErrorCode code, const ShopRequests::Catalogue& tables) {
  DataManager& data = *Global::DataManager();
  // This code brings a whole catalogue, so the old one is replaced; with another code the tables
  // are merged into what is held.
  if (code == eErrorCode::GAME_SHOP_INIT) {
    data.Replace(data.GameCashShopTable, tables);
  } else {
    data.Merge(data.GameCashShopTable, tables);
  }
}

// ---- Buying

void CatalogueWidget::OnPurchase(const itemInfo& product) {
  constexpr int kThanks = 11000102;
  const auto received = [this](eErrorCode code, const auto& tables, int, bool isDone) {
    // The tables are taken over even if the purchase isn't done; only the thanks depend on that.
    SetCashShopTable(code, tables);
    if (isDone) Global::UIManager()->OnPopUp(ePopup::OneBtn, TextExtension::GetMessageText(kThanks));
  };
  // The id is copied, because the purchase is sent after the question has been answered, when the
  // product may no longer be there.
  const auto buy = [this, received, id = product.server_id] {
    Requests<ShopRequests>().RequestCashShopBuyItem(id, {this, received}, ShowFailure());
  };
  Global::UIManager()->OnPopUp(ePopup::TwoBtn, product.Question(), {this, buy});
}

// ---- The one that others lead to

void WealthStoreWidget::InitializeWidget(const Value& category) {
  CatalogueWidget::InitializeWidget(category);
  if (!hiddenShopAlarm_) hiddenShopAlarm_ = FindObject("HiddenShopCanvas");
  SetActive(hiddenShopAlarm_, false);
}

void WealthStoreWidget::OnDisabled() {
  // Emptying the reference lets the next opening look for the notice anew, and keeps a second call
  // from showing this one again.
  SetActive(std::exchange(hiddenShopAlarm_, nullptr), true);
  Widget::OnDisabled();
}
