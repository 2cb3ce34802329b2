/*
 * Shows what can be made in one category at a time. Opening picks the category through the tabs,
 * whose callback stores it and prints; a change of tables prints again. Printing turns the fitting
 * table rows into lines of item ids, a line for a group, and gives each line to a list element.
 * The element spreads its ids over its places, which share one panel for the details.
 */
#include "screens/smithy/SmithyManufactureWidget.h"

#include "core/LogManager.h"
#include "ui/data/SmithyData.h"

using GeneralClassForUI::ItemForUI;
using TBL::ItemTable::ItemManufactureView;

ComponentParts SmithyManufactureListElement::Parts() {
  static constexpr Member fields[] = MEMBERS(SmithyManufactureListElement, _manufactureItemList);
  return {fields, {}};
}

void SmithyManufactureListElement::Set(const std::vector<int>& items, int targetItemId,
                                       const Ref<SmithyManufactureItemInfo>& panel) {
  // The panel is captured by value, so a place that keeps this callback still has its panel after
  // Set has returned.
  const auto show = [panel](const Ref<SmithyManufactureItem>& item) {
    if (panel) panel->Set(item);
  };
  for (std::size_t i = 0; i < _manufactureItemList.size(); ++i) {
    const Ref<SmithyManufactureItem>& place = _manufactureItemList[i];
    if (!place) continue;
    // Places beyond the ids get 0: four places and the ids 7 and 8 become 7, 8, 0, 0.
    const int item = i < items.size() ? items[i] : 0;
    place->Set(item, {panel, show});
    // The click follows Set, so that the place already has its item. The test for 0 keeps an empty
    // place from matching when there is no target, which is 0 as well.
    if (item != 0 && item == targetItemId && place->_buttonUIModule) place->_buttonUIModule->OnClick();
  }
}

ComponentParts SmithyManufactureWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(SmithyManufactureWidget, _smallIconListUI, _largeIconListUI,
                                             _smallIconListUIElement, _largeIconListUIElement, _manufactureItemInfo);
  return {fields, {}};
}

void SmithyManufactureWidget::InitializeWidget(const Value& smithyManufactureData) {
  const auto* const data = smithyManufactureData.Get<SmithyManufactureData>();
  if (!data || !ShowCategories(*this, data->_isEquipmentManufacture)) return OnRemoveSelf();
  target_Item_id_ = data->_target_Item_id;
  // The tab's number is an index into kSmithyCategories, so the buttons have to stand in the order
  // of that array.
  tabs_.Bind(ButtonList, {this, [this](int category) {
                            category_ = kSmithyCategories[static_cast<std::size_t>(category)];
                            for (const auto& list : {_smallIconListUI, _largeIconListUI}) {
                              if (list) list->Get<Box>()->scroll = {};
                            }
                            PrintAll();
                          }});
  const auto isWanted = [data](const SmithyCategory& category) {
    return category.equipment == data->_equipmentType && category.group == data->_itemTypeGroup;
  };
  const auto first = std::ranges::find_if(kSmithyCategories, isWanted);
  Widget::InitializeWidget(smithyManufactureData);
  tabs_.Select(static_cast<int>(first - kSmithyCategories.begin()));
}

// What the category has, line by line: all of a group wherever it begins.
std::vector<std::vector<int>> SmithyManufactureWidget::Products() const {
  using enum Tolvane::Item::eEquipmentType;
  std::vector<const ItemManufactureView*> products;
  for (const ItemManufactureView& product : ItemManufactureView::Rows()) {
    const bool isEquipment = UIExtension::Table::Item::Function::GetEquipmentType(product.ItemType) != None;
    const bool isListed =
        category_.equipment == None
            ? !isEquipment && ItemForUI::GetItemTypeGroupByItemType(product.ItemType) == category_.group
            : product.ItemType == ItemForUI::GetItemTypeOfEquipment(category_.equipment);
    if (isListed) products.push_back(&product);
  }
  std::vector<std::vector<int>> lines;
  int group = 0;
  for (const ItemManufactureView* first : products) {
    // A row starts a line where its group differs from that of the row before it. Groups 3, 3, 5,
    // 3 thus give three lines: the 3s, the 5, and the 3s again.
    if (std::exchange(group, first->Group) == first->Group) continue;
    std::vector<int>& line = lines.emplace_back();
    for (const ItemManufactureView* product : products) {
      if (product->Group == group) line.push_back(product->ItemID);
    }
  }
  return lines;
}

void SmithyManufactureWidget::PrintAll() {
  // Emptied before the elements are set, since setting the target's element clicks it and so fills
  // the panel.
  if (_manufactureItemInfo) _manufactureItemInfo->Set(nullptr);
  const std::vector<std::vector<int>> lines = Products();
  if (lines.empty()) return Global::LogManager()->AddLog(LOG_TYPE::ERROR, "The smith makes nothing of this category.");
  using enum Tolvane::Item::eEquipmentType;
  const bool isLarge = category_.equipment == Weapon || category_.equipment == Armor;
  SetActive(_largeIconListUI, isLarge);
  SetActive(_smallIconListUI, !isLarge);
  // One element for a line: the loop below indexes lines by the element's number, so there may not
  // be more elements than lines.
  const auto elements = Global::UIManager()->GetListElementArray(
      isLarge ? _largeIconListUIElement : _smallIconListUIElement, static_cast<int>(lines.size()));
  const int target = std::exchange(target_Item_id_, 0);
  for (std::size_t i = 0; i < elements.size(); ++i) elements[i]->Set(lines[i], target, _manufactureItemInfo);
}
