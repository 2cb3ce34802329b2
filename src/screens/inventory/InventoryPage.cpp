/*
 * Shows the bag by kind and sells several stacks at once. The state is isMulti_ and the uids in
 * chosen_: a touch goes through OnInventoryItem, which changes the choice, and ShowChosen then
 * draws the marks, the selling panel and the info panel from it. With isMulti_ off, the choice is
 * one stack at most and InventoryInfo describes it; with it on, the panel lists the chosen stacks
 * and their price, and RequestSellAllItem asks before it sells them.
 */
#include "screens/inventory/InventoryPage.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/ItemRequests.h"
#include "player/DataExtension.h"
#include "protocol/ItemRequests.h"
#include "ui/PageManager.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/messages/PopupWidget.h"

using UIExtension::TextExtension;

static std::vector<OwnedItem> ItemsOf(const ChosenItems& chosen) {
  std::vector<OwnedItem> items;
  for (const std::int64_t uid : chosen) {
    // Null for a uid that is gone, and the callers dereference the results. So chosen_ may hold
    // only stacks that still exist.
    items.push_back(DataExtension::Function::GetInventoryData(*Global::DataManager()->GameDataTable(), uid));
  }
  return items;
}

static std::int64_t PriceOfAll(const std::vector<OwnedItem>& items) {
  std::int64_t price = 0;
  // Priced by what can be sold and not by what is held, to match the request: 40,000 pieces at 2
  // count as 65,534.
  for (const OwnedItem& item : items) price += PriceOf(*item, CountToSell(*item));
  return price;
}

// ---- Several to sell

ComponentParts InventoryMultiSelectPanel::Parts() {
  static constexpr Member fields[] =
      MEMBERS(InventoryMultiSelectPanel, _inventoryList, _emptyNotify, _costtext, _sellButtonUIModule);
  return {fields, {}};
}

void InventoryMultiSelectPanel::Set(const ChosenItems& chosen, Callback<const OwnedItem&> action,
                                    Callback<> sellaction) {
  constexpr int kNothing = 160178;
  SetActive(Host(), true);
  const auto items = ItemsOf(chosen);
  const std::int64_t price = PriceOfAll(items);
  // No marks are given, as everything in this list is chosen. A touch here takes the stack out of
  // the choice again.
  if (_inventoryList) _inventoryList->Set(items, {}, std::move(action));
  SetActive(_emptyNotify, items.empty());
  SetText(_costtext, Numbers::Format(price, "n0"));
  if (!_sellButtonUIModule) return;
  // A price of 0 means that nothing is chosen, because OnInventoryItem keeps things without a
  // price out.
  price > 0 ? _sellButtonUIModule->SetButtonAction(true, std::move(sellaction))
            : _sellButtonUIModule->Lock(TextExtension::GetText(kNothing));
}

// ---- The page

ComponentParts InventoryPage::Parts() {
  static constexpr Member fields[] =
      MEMBERS(InventoryPage, _inventoryList, _invenTypeButtons, _inventoryInfo, _inventoryMultiSelectPanel,
              _extractButtonUIModule, _multiSelectButtonUIModule, _emptyMessage);
  return {fields, {}};
}

Task InventoryPage::OnEnterPage(Value data) {
  constexpr int kNothingToExtract = 160240;
  for (const auto& tab : _invenTypeButtons) {
    tab->SetCount();
    // Takes the type by value, since the press comes after the loop is over.
    const auto choose = [this, type = tab->_eInventoryType] { SetInventoryList(type); };
    if (tab->_buttonUIModule) tab->_buttonUIModule->SetButtonAction(true, {this, choose});
  }
  if (_extractButtonUIModule && GeneralClassForUI::ItemForUI::CheckHaveAllowExtractItem()) {
    _extractButtonUIModule->SetButtonAction(true, {this, [] { OpenScreen("Widgets/SmithyExtractWidget"); }});
  } else if (_extractButtonUIModule) {
    _extractButtonUIModule->Lock(TextExtension::GetText(kNothingToExtract));
  }
  if (_multiSelectButtonUIModule) {
    // Reads isMulti_ at the press and not now, so that one button switches both ways.
    _multiSelectButtonUIModule->SetButtonAction(true, {this, [this] { SetMultiSelectState(!isMulti_); }});
  }
  // Opens the kind in type_, which SetInventoryList keeps at the last one chosen, and fills the
  // page before the base class enters it.
  SetInventoryList(type_);
  co_await Page::OnEnterPage(data);
}

void InventoryPage::SetInventoryList(eInventoryType type) {
  type_ = type;
  for (const auto& tab : _invenTypeButtons) {
    if (tab->_buttonUIModule) tab->_buttonUIModule->SetChosen(tab->_eInventoryType == type);
  }
  auto items = ItemsOfKind(type);
  // Taken before the items are moved into the list.
  const OwnedItem first = items.empty() ? nullptr : items[0];
  SetActive(_emptyMessage, items.empty());
  if (_inventoryList) _inventoryList->Set(std::move(items), {}, {this, &InventoryPage::OnInventoryItem});
  // Before the first item is chosen, for two reasons: it clears the choice, and with isMulti_
  // still on a first item without a price would be refused.
  SetMultiSelectState(false);
  if (first) OnInventoryItem(first);
}

void InventoryPage::SetMultiSelectState(bool isMulti) {
  isMulti_ = isMulti;
  chosen_.clear();
  if (_multiSelectButtonUIModule) _multiSelectButtonUIModule->SetChosen(isMulti);
  ShowChosen();
}

void InventoryPage::OnInventoryItem(const OwnedItem& item) {
  // Refused only while several are being sold; otherwise a thing without a price can be chosen and
  // looked at.
  if (isMulti_ && PriceOf(*item, 1) == 0) return Global::UIManager()->ShowToast(NobodyBuysIt());
  // With several, a touch toggles: 7 and 9 become 9 after a touch on 7. With one, a touch replaces
  // the choice, and a second touch on the same item leaves it chosen.
  const bool wasChosen = std::erase(chosen_, item->item_uid) > 0;
  if (!isMulti_) chosen_.clear();
  if (!isMulti_ || !wasChosen) chosen_.push_back(item->item_uid);
  ShowChosen();
}

void InventoryPage::ShowChosen() {
  if (_inventoryList) _inventoryList->OnRefresh(chosen_);
  SetActive(_inventoryMultiSelectPanel, isMulti_);
  if (isMulti_ && _inventoryMultiSelectPanel) {
    _inventoryMultiSelectPanel->Set(chosen_, {this, &InventoryPage::OnInventoryItem},
                                    {this, &InventoryPage::RequestSellAllItem});
  }
  if (!_inventoryInfo) return;
  // Index 0 is enough, as the choice holds a single uid when isMulti_ is off.
  isMulti_ || chosen_.empty() ? _inventoryInfo->OnHide() : _inventoryInfo->Set(ItemsOf(chosen_)[0]);
}

// What has been sold or used up is no longer chosen.
void InventoryPage::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  const auto& player = *Global::DataManager()->GameDataTable();
  // Must come before ShowChosen, which looks up the chosen uids and dereferences the stacks.
  std::erase_if(chosen_, [&](std::int64_t uid) { return !DataExtension::Function::GetInventoryData(player, uid); });
  // New stacks are counted at once, but they enter the list only when SetInventoryList fills it
  // again, since OnRefresh adds none.
  for (const auto& tab : _invenTypeButtons) tab->SetCount();
  ShowChosen();
  Page::OnCSChangeGameDataTable(modifiedDataTypes);
}

void InventoryPage::RequestSellAllItem() {
  constexpr int kQuestion = 160182;
  const auto items = ItemsOf(chosen_);
  if (items.empty()) return;
  List<std::shared_ptr<GameSlice::ItemSellInfo>> sales;
  for (const OwnedItem& item : items) {
    const auto sale = std::make_shared<GameSlice::ItemSellInfo>();
    sale->item_uid = item->item_uid;
    sale->sell_count = static_cast<std::int16_t>(CountToSell(*item));
    sales.Items().push_back(sale);
  }
  // The sales are gathered before the question is shown, so the answer sells just what was asked
  // about. Success needs no action here: stacks that are gone leave the choice at the next change
  // of data.
  const auto sell = [sales] { Requests<ItemRequests>().RequestSellAllItem(sales, {}, ShowFailure()); };
  const PopupData question{.eui = ePopup::TwoBtn,
                           .Contents = TextExtension::GetText(kQuestion, std::ssize(items)),
                           .OkButtonAction = {this, sell},
                           .CancelButtonAction = {},
                           .fontsize = 32};
  // The price is worked out now, together with the sales, and handed over once the popup exists.
  const auto showPrice = [price = PriceOfAll(items)](const Ref<Widget>& popup) {
    if (const auto sellPopup = CastTo<SellPopupWidget>(popup)) sellPopup->SetCost(price);
  };
  Global::PageManager()->AddWidget("Widgets/SellPopupWidget", question, {this, showPrice});
}
