/*
 * Converts one row of the item table into the bonuses that an item or gem adds to a character. The
 * constructor first labels the five attack and defence entries with their elements; the conversion
 * then copies the plain columns and picks the elemental ones. The column list and the entries must
 * keep the same order, since one index serves both.
 */
#include "battle/stats/ItemStat.h"

#include "tables/ItemTable.h"

namespace Tolvane::Item {

using TBL::ItemTable::ItemEnchant;

struct ElementColumns {
  int ItemEnchant::* attack;
  int ItemEnchant::* defence;
};
// From fire on.
static constexpr ElementColumns elementColumns[] = {
    {&ItemEnchant::Fire_Element_Attack_Absolute, &ItemEnchant::Fire_Element_Defence_Absolute},
    {&ItemEnchant::Water_Element_Attack_Absolute, &ItemEnchant::Water_Element_Defence_Absolute},
    {&ItemEnchant::Tree_Element_Attack_Absolute, &ItemEnchant::Tree_Element_Defence_Absolute},
    {&ItemEnchant::Metal_Element_Attack_Absolute, &ItemEnchant::Metal_Element_Defence_Absolute},
    {&ItemEnchant::Soil_Element_Attack_Absolute, &ItemEnchant::Soil_Element_Defence_Absolute},
};

static float FloatOf(int value) { return static_cast<float>(value); }

ItemStat::ItemStat() {
  for (std::size_t i = 0; i < elementalAttack.size(); ++i) {
    // Counts up from Fire, so the enum must hold the elements consecutively in the order of
    // elementColumns: index 2 reads the Tree columns, so Fire + 2 has to be Tree.
    elementalAttack[i].type = elementalDefences[i].type =
        static_cast<Status::DamageType>(i + static_cast<std::size_t>(Status::DamageType::Fire));
  }
}

ItemStat ItemStat::Create(const ItemEnchant& row, int itemType, bool isWeapon) {
  ItemStat stat;
  stat.id = row.Item_ID;
  stat.baseStatus = {.strangth = row.Strength_Absolute,
                     .endurance = row.Endurance_Absolute,
                     .intelligence = row.Intelligence_Absolute,
                     .life = row.Life_Absolute,
                     .will = row.Will_Absolute,
                     .spirit = row.Sprit_Absolute};
  stat.maxHP = row.MaxHP_Absolute;
  stat.maxMana = row.Mana_MaxValue_Absolute;
  stat.manaRegenAmount = row.Mana_RegenAmount__Absolute;
  stat.damageType = static_cast<Status::DamageType>(row.Attack_Type);
  stat.attack = {.attack = FloatOf(row.Base_Attack), .min = FloatOf(row.Attack_Min), .max = FloatOf(row.Attack_Max)};
  stat.resist = {.knockback = FloatOf(row.KnockBackResist_Absolute), .stun = FloatOf(row.StunResist_Absolute)};
  stat.damageData = {.attack = FloatOf(row.Attack_Absolute),
                     .physicalDefence = FloatOf(row.Physical_Defence_Absolute),
                     .magicalDefence = FloatOf(row.Magical_Defence_Absolute),
                     .criticality = FloatOf(row.Critical_Absolute),
                     .criticalResist = FloatOf(row.CriticalResist_Absolute)};

  // A gem of type 303 in a weapon fills the attacks and leaves its defences at 0; in anything else
  // it fills the defences. Other items pass both conditions. Entries left at 0 are skipped later,
  // when they are added to a character's elements.
  const bool isElementalGem = IsElematalGemType(itemType);
  for (std::size_t i = 0; i < stat.elementalAttack.size(); ++i) {
    if (!isElementalGem || isWeapon) stat.elementalAttack[i].value = FloatOf(row.*elementColumns[i].attack);
    if (!isElementalGem || !isWeapon) stat.elementalDefences[i].value = FloatOf(row.*elementColumns[i].defence);
  }
  return stat;
}

}  // namespace Tolvane::Item
