/*
 * Edits a copy of the stored choice of potions. Taps on the list add to equippedItems_ and taps on
 * the slots take away from it, and after a change ShowChoice redraws both. Confirming sends the
 * copy to the server, and only a successful answer closes the widget.
 */
#include "screens/battle/control/InGameItemSettingWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/requests/TutorialRequests.h"
#include "player/DataExtension.h"
#include "player/HeldItems.h"
#include "protocol/Characters.h"
#include "protocol/ItemTypes.h"
#include "protocol/Items.h"
#include "screens/battle/control/InGameItemUIModule.h"
#include "ui/UIManager.h"

#include <algorithm>

ComponentParts InGameItemSettingWidget::Parts() {
  using Self = InGameItemSettingWidget;
  static constexpr Member fields[] =
      MEMBERS(Self, _equipped_InGamePotionElement, _inGamePotionElement, _confirm_buttonUIModule);
  return {fields, {}};
}

void InGameItemSettingWidget::InitializeWidget() {
  // Has to come before Set, which ends by drawing this choice.
  equippedItems_ = InGameItemUIModule::ChosenItems();
  Set();
  Widget::InitializeWidget();
}

void InGameItemSettingWidget::Set() {
  std::vector<int> owned;  // each potion once, in the order of the bag
  const auto& player = Global::DataManager()->GameDataTable();
  const int potion = static_cast<int>(GameSlice::eItemType::ITEM_TYPE_RECOVERY_REMEDY);
  for (const auto& item : DataExtension::Function::GetInventoryDataListWithType(*player, potion)) {
    // The bag can hold a potion in several entries: 7, 9, 7 becomes 7, 9.
    if (std::ranges::count(owned, item->item_id) == 0) owned.push_back(item->item_id);
  }
  list_ = Global::UIManager()->GetListElementArray(_inGamePotionElement, static_cast<int>(owned.size()));
  for (std::size_t i = 0; i < list_.size(); ++i) list_[i]->Set(owned[i], {this, &InGameItemSettingWidget::SelectItem});
  if (_confirm_buttonUIModule) {
    _confirm_buttonUIModule->SetButtonAction(true, {this, &InGameItemSettingWidget::RequestIngameItmeUseSelect});
  }
  ShowChoice();
}

// A chosen potion of which none is left shows as an empty slot.
void InGameItemSettingWidget::ShowChoice() {
  for (std::size_t i = 0; i < _equipped_InGamePotionElement.size(); ++i) {
    // An id of -1 stands for a slot without a choice.
    _equipped_InGamePotionElement[i]->Set(i < equippedItems_.size() ? equippedItems_[i] : -1,
                                          {this, &InGameItemSettingWidget::OnDeSelectItem});
  }
  // Must follow the filling of the list, since an element's Set clears its mark.
  for (const Ref<InGamePotionElement>& element : list_) element->OnBroadCastItemSetting(equippedItems_);
}

void InGameItemSettingWidget::SelectItem(int itemid) {
  if (std::ranges::count(equippedItems_, itemid) > 0) return;
  const HeldItems held;
  // A chosen potion that has run out gives up its place first, even if a slot is free. With 7 used
  // up and 9 in stock, a tap on 5 gives 5, 9. If both slots hold potions in stock, the tap changes
  // nothing.
  const auto used = std::ranges::find_if(equippedItems_, [&held](int chosen) { return held[chosen] <= 0; });
  if (used != equippedItems_.end()) {
    *used = itemid;
  } else if (std::ssize(equippedItems_) < kSlots) {
    equippedItems_.push_back(itemid);
  } else {
    return;
  }
  ShowChoice();
}

void InGameItemSettingWidget::OnDeSelectItem(int itemid) {
  const auto chosen = std::ranges::find(equippedItems_, itemid);
  // Later choices move up: taking 7 from 7, 9 leaves 9 in the first slot. The -1 of an empty slot
  // isn't found and removes nothing.
  if (chosen != equippedItems_.end()) equippedItems_.erase(chosen);
  ShowChoice();
}

void InGameItemSettingWidget::RequestIngameItmeUseSelect() {
  std::vector<int> items = equippedItems_;
  // The request carries one id per slot, with 0 for a free one, so a single 9 goes out as 9, 0.
  items.resize(kSlots);
  Requests<TutorialRequests>().RequestIngameItmeUseSelectAsync(
      items, {this, &InGameItemSettingWidget::ReceiveIngameItmeUseSelect}, ShowFailure());
}

void InGameItemSettingWidget::ReceiveIngameItmeUseSelect(bool result) {
  // After a refusal the widget stays open with the choice as it was.
  if (result) return OnRemoveSelf();
  Global::UIManager()->ShowError(GameSlice::eErrorCode::FAILURE);
}
