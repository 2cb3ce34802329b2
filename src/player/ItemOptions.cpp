/*
 * Turns the option tags of an item into titles and values to show. The item's row gives the tags
 * and the enchant row for its level gives the numbers: FindEnchant picks that row, then OptionOf
 * takes the id of the title from TitleOf and the number from ValueOf. Both answer 0 for a tag they
 * don't know, so an unknown tag still yields an entry and no error.
 */
#include "base/Numbers.h"
#include "player/Item.h"
#include "tables/Messages.h"
#include "tables/TableIndex.h"

#include <algorithm>

using TBL::ItemTable::ItemEnchant;

// An option is named by a tag, "Strength_Absolute" or "Strength_Percentage". The flat ones are columns of that name.

namespace {

struct Stat {
  std::string_view name;
  int title;                  // the text for the flat value
  // Where this is false, the next id belongs to another stat: 160407 is "Endurance" and 160408
  // already "Will".
  bool hasPercentage = true;  // which has the next text
};

// Names are compared whole, so "Attack" doesn't catch "Fire_Element_Attack", and the order of the
// rows doesn't matter.
constexpr Stat stats[] = {
    {"Strength", 160018},
    {"Intelligence", 160020},
    {"Agility", 160022},
    {"Life", 160024},
    {"MaxHP", 160026},
    {"Attack", 160035},
    {"Range", 160038},
    {"Critical", 160040},
    {"Fire_Element_Attack", 160044},
    {"Water_Element_Attack", 160046},
    {"Tree_Element_Attack", 160048},
    {"Metal_Element_Attack", 160050},
    {"Soil_Element_Attack", 160052},
    {"Physical_Defence", 160054, false},
    {"Melee_Physical_Defence", 160054},
    {"Range_Physical_Defence", 160056},
    {"Magical_Defence", 160058},
    {"Fire_Element_Defence", 160060},
    {"Water_Element_Defence", 160062},
    {"Tree_Element_Defence", 160064},
    {"Metal_Element_Defence", 160066},
    {"Soil_Element_Defence", 160068},
    {"Endurance", 160407, false},
    {"Will", 160408, false},
    {"Sprit", 160409, false},
    {"Mana_MaxValue", 160410, false},
    {"Mana_RegenAmount_", 160411, false},
    {"CriticalResist", 160412, false},
    {"StunResist", 160413, false},
    {"GroggyResist", 160414, false},
    {"KnockBackResist", 160415, false},
};

constexpr std::string_view kAttack = "Attack_Type", kFlat = "_Absolute", kPart = "_Percentage";

int TitleOf(const ItemEnchant& row, std::string_view tag) {
  // Attack_Type is the index, so 2 gives 160044, the title that "Fire_Element_Attack" has too. A
  // new damage type needs its title at the matching place.
  constexpr std::array attacks = {160028, 160034, 160044, 160046, 160048, 160050, 160052};  // by damage type
  if (tag == kAttack) {
    // The range is checked before the array is read; a type below 0 or above 6 gets no title.
    const bool isKnown = row.Attack_Type >= 0 && row.Attack_Type < std::ssize(attacks);
    return isKnown ? attacks[static_cast<std::size_t>(row.Attack_Type)] : 0;
  }
  const bool isPart = tag.ends_with(kPart);
  if (!isPart && !tag.ends_with(kFlat)) return 0;
  // The ending is cut off before the search: "Strength_Percentage" becomes "Strength", finds
  // 160018 and returns 160019.
  const auto* const stat =
      std::ranges::find(stats, tag.substr(0, tag.size() - (isPart ? kPart : kFlat).size()), &Stat::name);
  if (stat == std::end(stats) || (isPart && !stat->hasPercentage)) return 0;
  return stat->title + (isPart ? 1 : 0);
}

std::int32_t ValueOf(const ItemEnchant& row, std::string_view tag) {
  if (tag == kAttack) return row.Base_Attack;
  // The column is looked up by the whole tag, ending included. It is then read through its offset
  // as a 32-bit integer with no check of its type, so columns with such names must have that type.
  const Member* const column = tag.ends_with(kFlat) ? FindMember(TypeFor<ItemEnchant>::type, tag) : nullptr;
  return column ? *reinterpret_cast<const std::int32_t*>(reinterpret_cast<const char*>(&row) + column->offset) : 0;
}

ItemOptionEntity OptionOf(const ItemEnchant& row, const std::string& tag) {
  const int title = TitleOf(row, tag);
  const std::int64_t value = ValueOf(row, tag);
  return {.tag = tag,
          .title = title ? System::Linq::MessageExtentions::UITextMessage(title) : "",
          .valueText =
              tag == kAttack ? Numbers::Format(value, "n0") : std::to_string(value) + (tag.ends_with(kPart) ? "%" : ""),
          .value = static_cast<float>(value)};
}

const ItemEnchant* FindEnchant(const TBL::ItemTable::Item& item, int level) {
  // The index narrows the search to the rows of this item, and the first one with the level is
  // taken. Null means that the table has no row for that level.
  const auto rows = TableIndex<&ItemEnchant::Item_ID>::Find(item.Item_ID);
  const auto found = std::ranges::find(rows, level, &ItemEnchant::Enchant_lv);
  return found == rows.end() ? nullptr : *found;
}

}  // namespace

namespace UIExtension::Table::Item {

std::vector<ItemOptionEntity> Function::GetItemOptionEntitys(const TBL::ItemTable::Item& tbl_item, int enchantlv,
                                                             bool IncludePrimaryOption) {
  std::vector<ItemOptionEntity> options;
  const ItemEnchant* const row = FindEnchant(tbl_item, enchantlv);
  // Without an enchant row there are no numbers, so the list stays empty even if the item has
  // tags.
  if (!row) return options;
  if (IncludePrimaryOption && !tbl_item.primaryOption_Description.empty()) {
    options.push_back(OptionOf(*row, tbl_item.primaryOption_Description));
  }
  // The order here is the order in the result, after the primary option. Empty tags are skipped,
  // so a place in the result doesn't tell which rarity an option came from.
  for (const std::string* tag : {&tbl_item.RareOption_Description, &tbl_item.UniqueOption_Description,
                                 &tbl_item.HeroOption_Description, &tbl_item.LegendOption_Description}) {
    if (!tag->empty()) options.push_back(OptionOf(*row, *tag));
  }
  return options;
}

// An empty tag isn't skipped here as it is in the list: it comes out as an option with the value
// 0. Without an enchant row the result is a default one.
ItemOptionEntity Function::GetPrimaryOption(const TBL::ItemTable::Item& tbl_item, int enchantlv) {
  const ItemEnchant* const row = FindEnchant(tbl_item, enchantlv);
  return row ? OptionOf(*row, tbl_item.primaryOption_Description) : ItemOptionEntity();
}

}  // namespace UIExtension::Table::Item
