/*
 * Turns a difference into a text, a sprite and a colour, and hides the mark where it is 0. The two
 * comparing methods end in SetValue: one lets a value through if both tags agree, the other works
 * that value out from the primary options of two items.
 */
#include "ui/items/CompareAbilityState.h"

#include "core/util/StringUtil.h"
#include "player/Item.h"
#include "ui/UIExtension.h"

static constexpr Member members[] = MEMBERS(CompareAbilityState, _obj, _sprites, _image, _text);
constinit const Type CompareAbilityState::type = StructType<CompareAbilityState>(members);

void CompareAbilityState::SetValue(std::string_view tag, float value) const {
  constexpr Color kBetter{0.58f, 0.93f, 0.56f, 1}, kWorse{1, 0.49f, 0.41f, 1};
  const bool isPart = tag.find("_Percentage") != tag.npos;
  SetText(_text, StringUtil::Format("{0:n2}", value) + (isPart ? "%" : ""));
  const bool isBetter = value > 0, isWorse = value < 0;
  if (isBetter || isWorse) {
    const std::size_t place = isBetter ? 0 : 1;
    if (place < _sprites.size()) UIExtension::ImageExtension::SetSprite(_image, _sprites[place]);
    UIExtension::SetColor(_text, isBetter ? kBetter : kWorse);
  }
  // At 0 the sprite and the colour keep what an earlier call gave them, which goes unseen because
  // the mark is hidden here.
  SetEnable(isBetter || isWorse);
}

bool CompareAbilityState::SetCompareInventoryItemOptionEntity(std::string_view tagA, std::string_view tagB,
                                                              float value) const {
  const bool isSameKind = tagA == tagB;
  SetValue(isSameKind ? tagA : "", isSameKind ? value : 0);
  return isSameKind;
}

void CompareAbilityState::SetCompareInventoryItem(const Item& target_inventory, const Item& select_inventory) const {
  if (!target_inventory || !select_inventory || target_inventory->item_uid == select_inventory->item_uid) {
    return SetValue("", 0);
  }
  const auto mainOf = [](const Database::game::t_inventory& item) {
    const auto row = TBL::ItemTable::Item::Find(item.item_id);
    return row ? UIExtension::Table::Item::Function::GetPrimaryOption(*row, item.enchant_grade) : ItemOptionEntity();
  };
  const ItemOptionEntity target = mainOf(*target_inventory), select = mainOf(*select_inventory);
  // The target is subtracted from the selected item: a target of 100 and a selection of 130 give
  // 30, the better mark, and the other way round -30, the worse one.
  SetCompareInventoryItemOptionEntity(target.title, select.title, select.value - target.value);
}
