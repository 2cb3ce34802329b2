#pragma once

namespace TBL::ItemTable {
struct ItemEnchant;
}

namespace Tolvane::Item {

// An item or gem that someone wears, before its stats are known.
struct EquipItem {
  int id = 0, enchantGrade = 0, type = 0;
  bool isWeapon = false;
};

struct ItemStat {
  int itemId = 0;
  static ItemStat Create(const TBL::ItemTable::ItemEnchant& itemEnchant, int itemType, bool isWeapon);
};

}  // namespace Tolvane::Item
