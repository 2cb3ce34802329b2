#pragma once
#include "screens/smithy/SmithyExtractMaterialItems.h"
#include "ui/Widget.h"
#include "ui/controls/TabButtons.h"
#include "ui/data/SmithyData.h"
#include "ui/lists/DynamicListGrid.h"

class CountSliderPopup;

using ExtractEntry = std::shared_ptr<GeneralClassForUI::ItemForUI>;

// A thing that can be taken apart.
class SmithyExtractIvenItemListElement : public DynamicListElement {
 public:
  Ref<ItemIcon> _itemIcon;
  Ref<SceneObject> _toggleBtn;  // seen while it is picked

  void Set(const ExtractEntry& ivenItem);
  void OnClick();  // tells the list
  static ComponentParts Parts();
};

class SmithyExtractIvenItemListUI : public DynamicListGrid {
 public:
  void Set(std::vector<ExtractEntry> ivenItemList);
  void OnAddItem(const Ref<DynamicListElement>& element, int index) override;
  const ExtractEntry& EntryAt(int index) const { return ivenItemList_[static_cast<std::size_t>(index)]; }
  void Refresh() { SetContents(static_cast<int>(ivenItemList_.size())); }

 private:
  std::vector<ExtractEntry> ivenItemList_;
};

// Takes things of the bag apart: at the left those that give an essence, at the right what was picked of them.
class SmithyExtractWidget : public Widget {
 public:
  Ref<SmithyExtractIvenItemListUI> _ivenItemListUI;
  Ref<SmithyExtractMaterialItems> _materialItems;
  std::vector<Ref<ButtonUIModule>> _essenceTypeBtnList;  // by eEssenceType
  Ref<CountSliderPopup> _countSliderPopup;
  Ref<SceneObject> _noItemNotify;

  using Widget::InitializeWidget;
  void InitializeWidget(const Value& smithyExtractData) override;
  void OnCSChangeGameDataTable(const ChangedNames&) override;
  static ComponentParts Parts();

 private:
  void ChangeIvenItemListUI(int essenceType);  // nothing is picked then
  void OnEntry(const ExtractEntry& entry);
  void CallMaterialItemsAdd(const ExtractEntry& entry, bool isConfirm, int itemCount);

  TabButtons tabs_;
};
