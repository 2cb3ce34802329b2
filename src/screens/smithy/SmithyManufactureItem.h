#pragma once
#include "tables/ItemTable.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/icons/ItemIcon.h"

class HeldItems;

// A line of a recipe, and what the player has for it.
struct SmithyManufactureItemMaterialInfo {
  TBL::ItemTable::Item::Handle _itemRecord;
  std::int64_t _haveCount = 0;
  int _requireCount = 0;
  bool _isEquipment = false;  // that the player's character wears: the piece with the highest enchantment is taken
  std::int64_t _itemUID = 0;  // that piece; 0 where none is enchanted
  int _enchant = 0;

  bool IsEnchanted() const { return !_isEquipment || _enchant >= _itemRecord->Enchant_lv; }
  bool IsEnough() const { return _haveCount >= _requireCount && IsEnchanted(); }
};

// One thing that the smith offers to make, and whether he can make it now.
class SmithyManufactureItem : public Component {
 public:
  Ref<SceneObject> _disableImage, _designScrollUsableImage, _designScrollNoHaveImage;
  Ref<ItemIcon> _itemIcon;
  Ref<Text> _itemNameText;
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<SceneObject> _arrowObject;  // equipment comes from the piece before it
  Ref<SceneObject> _chosenMark;   // while the panel tells of it

  // 0 and what the tables don't know hide it. The action hears of a touch.
  void Set(int itemID, Callback<const Ref<SmithyManufactureItem>&> action);

  const TBL::ItemTable::Item::Handle& ItemRecord() const { return itemRecord_; }
  bool IsHaveDesignScroll() const { return isHaveDesignScroll_; }
  bool IsOpenDesignScroll() const { return isOpenDesignScroll_; }
  bool IsPossibleManufacture() const { return isPossibleManufacture_; }
  const std::vector<SmithyManufactureItemMaterialInfo>& MaterialInfoList() const { return materials_; }
  static ComponentParts Parts();

 private:
  bool SetMaterialInfo();  // false where the tables lack something
  void SetDesignScrollInfo();

  TBL::ItemTable::Item::Handle itemRecord_;
  std::vector<SmithyManufactureItemMaterialInfo> materials_;
  bool isHaveDesignScroll_ = false, isOpenDesignScroll_ = false, isPossibleManufacture_ = false;
};
