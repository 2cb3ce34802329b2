#pragma once
#include "ui/ItemForUI.h"
#include "ui/Widget.h"

#include <array>

// What the smith makes, in the order of the buttons on his screens: the kinds of equipment, and all else behind them.
struct SmithyCategory {
  Tolvane::Item::eEquipmentType equipment = Tolvane::Item::eEquipmentType::None;
  GeneralClassForUI::ItemForUI::eItemTypeGroup group = GeneralClassForUI::ItemForUI::eItemTypeGroup::none;
};

inline constexpr std::size_t kEquipmentCategories = 7;
inline constexpr auto kSmithyCategories = [] {
  using enum Tolvane::Item::eEquipmentType;
  using enum GeneralClassForUI::ItemForUI::eItemTypeGroup;
  return std::array<SmithyCategory, 10>{{{Weapon},
                                         {Armor},
                                         {BRACELET},
                                         {NECKLACE},
                                         {EARRINGS},
                                         {RING},
                                         {SUB_PARTS},
                                         {None, Gem},
                                         {None, AttribGem},
                                         {None, Consumable}}};
}();

// Shows the buttons of equipment, or the others. False, and a line in the log, where the layout lacks some.
bool ShowCategories(const Widget& widget, bool isEquipment);
