#pragma once
#include "player/ItemTracking.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/icons/ItemIcon.h"
#include "ui/lists/DynamicListGrid.h"

// What upgrades and recipes take, and what of it the player has.

using MaterialItem = std::pair<int, int>;  // an item's id, and how many

// A material that the player has. It tells what it is while it is held.
class MaterialDynamicListElement : public DynamicListElement {
 public:
  Ref<ItemIcon> Itemicon;
  Ref<Text> ItemCounttext, ItemNametext;

  void SetInfo(int itemid);
  void OnTooltip();
  int GetItemid() const { return itemId_; }
  static ComponentParts Parts();

 private:
  int itemId_ = 0;
};

class MaterialDynamicList : public DynamicListGrid {
 public:
  void Set(std::vector<MaterialItem> materialItemCollection);
  void OnAddItem(const Ref<DynamicListElement>& element, int index) override;

 private:
  std::vector<MaterialItem> materials_;
};

// A material that is needed: held and needed counts, and a touch tells where to get more.
class MaterialItemElement : public Component {
 public:
  Ref<ItemIcon> Itemicon;
  Ref<Text> ItemCounttext, ItemNametext;
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<SceneObject> EnchantFx;  // shown while it is being used up

  // `invenuid` is the player's own item that it is for, or -1. Hidden for an item that the tables don't know.
  void Set(int itemid, int needcount, AcquisitionLinkState acquisitionLinkState, std::int64_t invenuid);
  void SetFX(bool ison) { SetActive(EnchantFx, ison); }
  // One element for each material.
  static std::vector<Ref<MaterialItemElement>> ShowAll(const Ref<MaterialItemElement>& element,
                                                       const std::vector<MaterialItem>& materials,
                                                       AcquisitionLinkState acquisitionLinkState,
                                                       std::int64_t invenuid);
  static ComponentParts Parts();
};

// The picture of a material with the two counts that its screen sets. No screen has one yet.
class MaterialItemIcon : public Component {
 public:
  Ref<ItemIcon> _itemIcon;
  Ref<Text> _countText;
  int HaveCount = 0, RequireCount = 0;

  void PrintCount();
  static ComponentParts Parts();
};
