/*
 * Works out which kind of element opened the tooltip, takes the item id from it, and passes the
 * name and description to SetData, which also places the tooltip by that element.
 */
#include "ui/items/ItemToolTipWidget.h"

#include "tables/ItemTable.h"
#include "ui/Tooltips.h"
#include "ui/items/MaterialElements.h"
#include "ui/rewards/RewardItemElement.h"

ComponentParts ItemToolTipWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(ItemToolTipWidget, _descText, _tooltipObject);
  return {fields, {}};
}

void ItemToolTipWidget::InitializeWidget(const Value& slot) {
  Ref<Component> shown;
  int itemId = 0;
  if (const auto* const reward = slot.Get<Ref<RewardItemElement>>(); reward && *reward) {
    shown = *reward;
    itemId = (*reward)->_itemid;
  } else if (const auto* const material = slot.Get<Ref<MaterialDynamicListElement>>(); material && *material) {
    shown = *material;
    itemId = (*material)->GetItemid();
  }
  // Whoever opens it without a slot says with SetData what to show.
  const auto item = TBL::ItemTable::Item::Find(itemId);
  // A slot that holds neither kind leaves the id at 0. If the tables have no item for the id of a
  // given slot, the widget removes itself before the base is initialized.
  if (!slot.IsEmpty() && !item) return OnRemoveSelf();
  Widget::InitializeWidget(slot);
  if (item) SetData(shown, fmt::format("{}\n{}", item->Name, item->Description));
}

void ItemToolTipWidget::SetData(const Ref<Component>& of, std::string desc) {
  SetText(_descText, std::move(desc));
  if (of) PlaceTooltip(_tooltipObject, of);
}
