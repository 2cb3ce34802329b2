/*
 * Shows one item of the bag under three tabs: OnSet opens the tab of the wanted type and finalizes
 * the other two. The item is kept only as a uid and looked up again for each use; when it is gone,
 * on opening or at a change of the player's data, the widget removes itself. SetButtons renews the
 * tab buttons and their notices, while OnSet swaps the content. The layer of the top bar is noted
 * on opening, and FinalizeWidget puts the bar back there.
 */
#include "screens/hero/ItemReinforcementWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "player/NotificationManager.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/items/EquipmentItemWindow.h"

using Database::game::t_inventory;
using enum ItemReinforcementToggleType;

static constexpr const char* kTopBar = "Widgets/HudWidget";

ComponentParts ItemReinforcementToggleElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(ItemReinforcementToggleElement, _itemReinforcementToggleType, _itemInforceButton, _toggleOnImage);
  return {fields, {}};
}

void ItemReinforcementToggleElement::Set(const t_inventory& inventory, Callback<ItemReinforcementToggleType> action) {
  action_ = std::move(action);
  if (!_itemInforceButton) return;
  // Zero means that nothing stands in the way; another number is the id of the text that the
  // locked button shows.
  if (const int lockText = ReinforcementLock(_itemReinforcementToggleType, inventory)) {
    _itemInforceButton->Lock(UIExtension::TextExtension::GetText(lockText));
  } else {
    _itemInforceButton->SetButtonAction(true, {this, &ItemReinforcementToggleElement::OnClick});
  }
}

void ItemReinforcementToggleElement::SetChosen(bool isChosen) const {
  if (_itemInforceButton) _itemInforceButton->SetChosen(isChosen);
  SetActive(_toggleOnImage, isChosen);
}

ComponentParts ItemReinforcementWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(ItemReinforcementWidget, _itemReinforcementToggleElements, _itemEnchantManagementWidget,
              _equippedItemGemWindowWidget, _itemSkillManagementWidget, _notifieObjects);
  return {fields, {}};
}

std::shared_ptr<t_inventory> ItemReinforcementWidget::FindItem() const {
  return DataExtension::Function::GetInventoryData(*Global::DataManager()->GameDataTable(), uid_);
}

void ItemReinforcementWidget::InitializeWidget(const Value& itemReinforcementTargetInfo) {
  const auto* const target = itemReinforcementTargetInfo.Get<ItemReinforcementTargetInfo>();
  uid_ = target ? target->GetinventoryUID() : 0;
  const auto item = FindItem();
  if (!item) return OnRemoveSelf();
  // Marks the buttons by the type_ of before; OnSet below marks them again for the wanted type.
  SetButtons(*item);
  Widget::InitializeWidget(itemReinforcementTargetInfo);
  OnSet(target->GetItemReinforcementToggleType());
  const Ref<Widget> bar = Global::PageManager()->GetWidget(kTopBar);
  // Read before AddWidget touches the bar, and not again until FinalizeWidget resets it, or a
  // second InitializeWidget would take the raised layer for the first one. A bar open at 30 gives
  // 30, an absent or inactive one 0.
  if (!barLayer_) barLayer_ = bar && bar->IsActive && bar->Canvas ? bar->Canvas->sortingOrder : 0;
  Global::PageManager()->AddWidget(kTopBar);
}

void ItemReinforcementWidget::FinalizeWidget() {
  // OnSet has finalized the closed tabs before, so a tab must bear being finalized twice.
  for (const auto& tab : {_itemEnchantManagementWidget, _equippedItemGemWindowWidget, _itemSkillManagementWidget}) {
    if (tab) tab->FinalizeWidget();
  }
  const Ref<Widget> bar = Global::PageManager()->GetWidget(kTopBar);
  // A noted 30 puts the bar back on layer 30, while 0 releases it. Without a noted layer, as when
  // the item wasn't found on opening, the bar is left alone.
  if (bar && barLayer_) *barLayer_ > 0 ? bar->SetUICamera(*barLayer_) : Global::PageManager()->ReleaseWidget(bar);
  barLayer_.reset();
  Widget::FinalizeWidget();
}

// Renews only the buttons and notices; the content of the open tab isn't touched here.
void ItemReinforcementWidget::OnCSChangeGameDataTable(const ChangedNames&) {
  const auto item = FindItem();
  if (!item) return OnRemoveSelf();
  SetButtons(*item);
}

void ItemReinforcementWidget::SetButtons(const t_inventory& item) {
  for (const auto& button : _itemReinforcementToggleElements) {
    button->Set(item, {this, &ItemReinforcementWidget::OnSet});
    button->SetChosen(button->_itemReinforcementToggleType == type_);
  }
  const auto* const found = Global::NotificationManager()->GetCharacterEquipmentNotify(uid_);
  // In the order of _notifieObjects. Without a notice for this uid all three are dark.
  const std::array isLit = {found && found->Enchant, found && found->Gem, found && found->Skill};
  for (std::size_t i = 0; i < isLit.size() && i < _notifieObjects.size(); ++i) SetActive(_notifieObjects[i], isLit[i]);
}

void ItemReinforcementWidget::OnSet(ItemReinforcementToggleType type) {
  const auto item = FindItem();
  if (!item) return;
  type_ = type;
  const auto show = [&](const Ref<Widget>& tab, ItemReinforcementToggleType its, const Value& data) {
    if (tab) its == type ? tab->InitializeWidget(data) : tab->FinalizeWidget();
  };
  show(_itemEnchantManagementWidget, enchant, uid_);
  // This tab gets the item itself, the other two its uid.
  show(_equippedItemGemWindowWidget, socket, item);
  show(_itemSkillManagementWidget, skill, uid_);
  for (const auto& button : _itemReinforcementToggleElements) {
    button->SetChosen(button->_itemReinforcementToggleType == type);
  }
}
