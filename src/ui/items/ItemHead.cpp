/*
 * Switches between two pictures, fills the name bar, and gives back the visible picture for Show
 * to fill.
 */
#include "ui/items/ItemHead.h"

#include "ui/UIExtension.h"
#include "ui/UIManager.h"

Ref<ItemIcon> ItemHead::ShowRow(const TBL::ItemTable::Item* row) const {
  // Without a row it comes to the small picture, an empty name and the colour for grade 0.
  const bool isLarge = row && ItemIcon::IsUsableLargeIconByItemType(row->ItemType);
  SetActive(large, isLarge);
  SetActive(small, !isLarge);
  SetText(name, row ? row->Name : "");
  UIExtension::SetColor(bar,
                        UIGlobalReferValue::GetTitleBarGradeColor(UIManager::GetGradeType(row ? row->Item_grade : 0)));
  return isLarge ? large : small;
}
