#pragma once
#include "screens/inventory/ItemLists.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/icons/ItemIcon.h"

// What an item of the bag is, and what can be done with it: sold, looked for, or opened if it is a box.
class InventoryInfo : public Component {
 public:
  Ref<Text> _nameText, _gradeText, _typeText, _descText;
  Ref<Image> _gradeImage;
  Ref<ItemIcon> _itemIcon;
  Ref<ButtonUIModule> _sellButtonUIModule, _acquisitionPathButtonUIModule, _useButtonUIModule;

  void Set(const OwnedItem& inventory);
  void OnHide() { SetActive(Host(), false); }
  void SetGradeText(std::string grade) { SetText(_gradeText, std::move(grade)); }
  void OnUseItem();
  static ComponentParts Parts();

 private:
  bool HasRoom(const TBL::ItemTable::Item& box) const;

  OwnedItem inventory_;
};
