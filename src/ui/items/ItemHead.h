#pragma once
#include "ui/icons/ItemIcon.h"

// How each screen that tells of one item begins: its picture, and its name on a bar in the colour of its grade. Weapons
// and armour have the large picture. The parts are fields of the screen's own, and each may be missing.
struct ItemHead {
  Ref<ItemIcon> large, small;
  Ref<Text> name;
  Ref<Image> bar;

  // Gives the picture that is shown. An item that the tables don't know has no name.
  template <class Record>
  Ref<ItemIcon> Show(const Record& item) const {
    const Ref<ItemIcon> icon = ShowRow(TBL::ItemTable::Item::Find(item.item_id).get());
    if (icon) icon->SetIcon(item);
    return icon;
  }

  // One that nobody has.
  void Show(const TBL::ItemTable::Item& row) const {
    const Ref<ItemIcon> icon = ShowRow(&row);
    if (icon) icon->SetIconByTable(&row);
  }

 private:
  Ref<ItemIcon> ShowRow(const TBL::ItemTable::Item* row) const;
};
