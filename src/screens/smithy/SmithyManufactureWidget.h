#pragma once
#include "screens/smithy/SmithyCategories.h"
#include "screens/smithy/SmithyManufactureItemInfo.h"
#include "ui/Widget.h"
#include "ui/controls/TabButtons.h"
#include "ui/lists/ScrollList.h"

// Things of one line: what becomes what, or what is of one kind. Those beyond its places aren't shown.
class SmithyManufactureListElement : public Component {
 public:
  std::vector<Ref<SmithyManufactureItem>> _manufactureItemList;

  // A touch on one shows it in the panel; so does its being the target.
  void Set(const std::vector<int>& items, int targetItemId, const Ref<SmithyManufactureItemInfo>& panel);
  static ComponentParts Parts();
};

// All that the smith makes, by category, and beside it what the touched thing needs.
class SmithyManufactureWidget : public Widget {
 public:
  Ref<SceneObject> _smallIconListUI, _largeIconListUI;
  Ref<SmithyManufactureListElement> _smallIconListUIElement, _largeIconListUIElement;
  Ref<SmithyManufactureItemInfo> _manufactureItemInfo;

  using Widget::InitializeWidget;
  void InitializeWidget(const Value& smithyManufactureData) override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override {
    if (!modifiedDataTypes.empty()) PrintAll();  // a refusal leaves the panel as it is
  }
  static ComponentParts Parts();

 private:
  std::vector<std::vector<int>> Products() const;
  void PrintAll();

  TabButtons tabs_;
  SmithyCategory category_;
  int target_Item_id_ = 0;  // touched at the first print only
};

// A plain list of items to make. No screen has one.
class ManufactureUIModule : public BaseScrollUIModule<TBL::ItemTable::Item::Handle> {
 public:
  void SetInfo(std::vector<TBL::ItemTable::Item::Handle> huntList) {
    OnEnterModule();
    OnScrollEnter(std::move(huntList));
  }
};
