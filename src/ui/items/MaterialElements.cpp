/*
 * Shows materials in three forms: rows of a long list with the held count, elements that compare
 * held with needed, and an icon whose counts are set from outside. The first two look the item up
 * by id in the item table and read the held count when they are filled, so a later change shows
 * only after another call. The long list keeps its own copy of the materials, because its rows are
 * filled from it by index.
 */
#include "ui/items/MaterialElements.h"

#include "base/Numbers.h"
#include "core/Global.h"
#include "player/HeldItems.h"
#include "ui/PageManager.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/data/AcquisitionPathData.h"

using TBL::ItemTable::Item;

ComponentParts MaterialDynamicListElement::Parts() {
  static constexpr Member fields[] = MEMBERS(MaterialDynamicListElement, Itemicon, ItemCounttext, ItemNametext);
  static constexpr NamedOperation operations[] = {OPERATION(MaterialDynamicListElement, OnTooltip)};
  return {fields, operations};
}

void MaterialDynamicListElement::SetInfo(int itemid) {
  itemId_ = itemid;
  const auto item = Item::Find(itemid);
  if (!item) return;
  if (Itemicon) Itemicon->SetIconByTable(item.get());
  SetText(ItemCounttext, Numbers::Format(HeldItems()[itemid], "n0"));
  SetText(ItemNametext, item->Name);
}

void MaterialDynamicListElement::OnTooltip() {
  // The element hands over itself, not the id, so the tooltip has both the item and the place to
  // appear beside.
  Global::PageManager()->AddWidget("Widgets/ItemToolTipWidget", Ref<MaterialDynamicListElement>(this));
}

void MaterialDynamicList::Set(std::vector<MaterialItem> materialItemCollection) {
  // The entries must be in place before SetContents(), whose callback reads them by index through
  // OnAddItem().
  materials_ = std::move(materialItemCollection);
  SetContents(static_cast<int>(materials_.size()));
}

void MaterialDynamicList::OnAddItem(const Ref<DynamicListElement>& element, int index) {
  const auto row = CastTo<MaterialDynamicListElement>(element);
  if (row) row->SetInfo(materials_[static_cast<std::size_t>(index)].first);
}

ComponentParts MaterialItemElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(MaterialItemElement, Itemicon, ItemCounttext, ItemNametext, _buttonUIModule, EnchantFx);
  return {fields, {}};
}

void MaterialItemElement::Set(int itemid, int needcount, AcquisitionLinkState acquisitionLinkState,
                              std::int64_t invenuid) {
  if (!_buttonUIModule) _buttonUIModule = Host()->Get<ButtonUIModule>();
  // An element can be set again for another material, so an effect left on from before is put out
  // first.
  SetFX(false);
  const auto item = Item::Find(itemid);
  SetActive(Host(), item != nullptr);
  if (!item) return;
  if (Itemicon) Itemicon->SetIconByTable(item.get());
  SetText(ItemNametext, item->Name);
  SetText(ItemCounttext, UIExtension::CountText(HeldItems()[itemid], needcount));
  // The data is built now and kept by value in the action, so a later press opens the widget with
  // the ids and counts of this call.
  const auto ask = [data = AcquisitionPathData(itemid, needcount, invenuid, acquisitionLinkState)] {
    OpenScreen("Widgets/AcquisitionPathWidget", data);
  };
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, ask});
}

std::vector<Ref<MaterialItemElement>> MaterialItemElement::ShowAll(const Ref<MaterialItemElement>& element,
                                                                   const std::vector<MaterialItem>& materials,
                                                                   AcquisitionLinkState acquisitionLinkState,
                                                                   std::int64_t invenuid) {
  const auto elements = Global::UIManager()->GetListElementArray(element, static_cast<int>(materials.size()));
  for (std::size_t i = 0; i < elements.size(); ++i) {
    elements[i]->Set(materials[i].first, materials[i].second, acquisitionLinkState, invenuid);
  }
  return elements;
}

ComponentParts MaterialItemIcon::Parts() {
  static constexpr Member fields[] = MEMBERS(MaterialItemIcon, _itemIcon, _countText);
  return {fields, {}};
}

void MaterialItemIcon::PrintCount() {
  // Exactly enough counts as enough: 3 of 5 gives a red 3 and "/5", while 5 of 5 gives a yellow 5.
  SetText(_countText,
          fmt::format("<color={}>{}</color>/{}", HaveCount < RequireCount ? "red" : "yellow", HaveCount, RequireCount));
}
