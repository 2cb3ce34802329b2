#include "battle/stats/ItemStat.h"

#include "tables/ItemTable.h"

namespace Tolvane::Item {

// Only knows whose it is: nothing adds up stats yet.
ItemStat ItemStat::Create(const TBL::ItemTable::ItemEnchant& itemEnchant, int /*itemType*/, bool /*isWeapon*/) {
  return {itemEnchant.Item_ID};
}

}  // namespace Tolvane::Item
