#pragma once
#include "battle/stats/ElementalDamage.h"

#include <array>
#include <vector>

namespace TBL::ItemTable {
struct ItemEnchant;
}

namespace Tolvane::Item {

// An item or gem that somebody wears.
struct EquipItem {
  int id = 0;
  int enchantGrade = 0;
  int type = 0;           // the item's type, of a gem its own
  bool isWeapon = false;  // of a gem, what it sits in
};

// What one item or gem adds to a character.
struct ItemStat {
  int id = 0;
  Status::BaseStatus baseStatus;
  int maxHP = 0, maxMana = 0, manaRegenAmount = 0;
  Status::ResistData resist;
  Status::DamageType damageType{};
  Status::AttackData attack;
  Status::DamageData damageData;
  std::array<Status::ElementalData, 5> elementalAttack, elementalDefences;

  ItemStat();
  // An elemental gem adds either attack or defence, by what it sits in; everything else adds both.
  static ItemStat Create(const TBL::ItemTable::ItemEnchant& itemEnchant, int itemType, bool isWeapon);
  static bool IsElematalGemType(int itemType) { return itemType >= 301 && itemType <= 305; }
};

// A companion's promotion: its items, and by how much it then raises all that items have given so far.
struct PromotionItemStat {
  std::vector<ItemStat> itemStats;
  float rate = 0;
};

}  // namespace Tolvane::Item
