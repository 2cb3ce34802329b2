#pragma once
#include "tables/ItemTable.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/icons/ItemIcon.h"

#include <vector>

// A potion that the player owns, or an empty place for one.
class InGamePotionElement : public Component {
 public:
  // From its layout.
  Ref<ItemIcon> _itemIcon;
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<SceneObject> _itemObject, _equipMark;  // shown while there is a potion, and while it is chosen
  Ref<Text> _countText, _nameText, _descText;

  void Set(int itemid, Callback<int> action);
  int ItemId() const { return itemId_; }
  void OnBroadCastItemSetting(const std::vector<int>& items);
  void OnClick();
  static ComponentParts Parts();

 private:
  int itemId_ = -1;
  Callback<int> action_;
};
