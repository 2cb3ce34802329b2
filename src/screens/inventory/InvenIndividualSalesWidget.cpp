/*
 * Lets the player pick how many of a stack to sell, and asks the server to sell them.
 * InitializeWidget keeps the stack first, since the slider and the sell button work on it later.
 * OnSetValueChange keeps the count and the shown price in step, and RequestSellItem sends that
 * count.
 */
#include "screens/inventory/InvenIndividualSalesWidget.h"

#include "base/Numbers.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/ItemRequests.h"
#include "screens/inventory/InventoryList.h"
#include "ui/UIManager.h"

ComponentParts InvenIndividualSalesWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(InvenIndividualSalesWidget, _ItemIcon, _sliderUIModule, _itemNametext, _selectCounttext, _holdtext,
              _salesCosttext, _sellButtonUIModule, _cancelButtonUIModule);
  return {fields, {}};
}

void InvenIndividualSalesWidget::InitializeWidget(const Value& inventory) {
  const auto* const item = inventory.Get<OwnedItem>();
  // Null for a value of another type, for an empty item and for one that the table doesn't know.
  const auto row = item && *item ? TBL::ItemTable::Item::Find((*item)->item_id) : nullptr;
  if (!row) return OnRemoveSelf();
  inventory_ = *item;
  if (_ItemIcon) _ItemIcon->SetIcon(*inventory_);
  SetText(_itemNametext, row->Name);
  SetText(_holdtext, "/" + Numbers::Format(std::int64_t{inventory_->count}, "n0"));
  const auto bind = [this](const Ref<ButtonUIModule>& button, auto action) {
    if (button) button->SetButtonAction(true, {this, action});
  };
  bind(_sellButtonUIModule, &InvenIndividualSalesWidget::RequestSellItem);
  bind(_cancelButtonUIModule, &InvenIndividualSalesWidget::OnRemoveSelf);
  // Called by hand once, so that count and texts are right even without a slider.
  OnSetValueChange(1);
  if (_sliderUIModule) {
    // A stack of 40,000 can be moved only up to 32,767.
    _sliderUIModule->Set(CountToSell(*inventory_), {this, &InvenIndividualSalesWidget::OnSetValueChange});
  }
  Widget::InitializeWidget(inventory);
}

void InvenIndividualSalesWidget::OnSetValueChange(float value) {
  // Rounds to the nearest whole, as the cast cuts off: 2.4 gives 2 and 2.6 gives 3.
  count_ = static_cast<int>(value + 0.5f);
  SetText(_selectCounttext, Numbers::Format(std::int64_t{count_}, "n0"));
  SetText(_salesCosttext, Numbers::Format(PriceOf(*inventory_, count_), "n0"));
}

void InvenIndividualSalesWidget::RequestSellItem() {
  // Where the answer was lost, the bag shows what became of it: a second touch would sell as many again.
  const auto received = [this](bool result) {
    const bool isRefused = !result && !Global::NetworkManager()->IsAnswerLost();
    // A refusal leaves the widget open for another try.
    isRefused ? Global::UIManager()->ShowError(GameSlice::eErrorCode::FAILURE) : OnRemoveSelf();
  };
  Requests<ItemRequests>().RequestSellItem(inventory_->item_uid, count_, {this, received}, ShowFailure());
}
