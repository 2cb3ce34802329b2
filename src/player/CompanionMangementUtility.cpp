#include "player/CompanionMangementUtility.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"
#include "protocol/Companions.h"
#include "tables/CharacterTable.h"
#include "tables/CompanionGrowthTable.h"
#include "tables/ItemTable.h"
#include "tables/TableIndex.h"

using TBL::CharacterTable::Character;
using TBL::CompanionGrowthTable::StoneQuantity;

namespace CompanionMangementUtility {

bool Function::GetSummonPossable(int characterid, const HeldItems& held) {
  const auto companion = Character::Find(characterid);
  const auto firstGrade = StoneQuantity::Find(1);
  if (!companion || !firstGrade) return false;
  int stones = 0;  // of all grades up to the one that the companion comes with; the gold is that of the first
  for (const StoneQuantity& grade : StoneQuantity::Rows()) {
    if (grade.Companion_EvolutionGrade > companion->StartEvolutionGrade) break;
    stones += grade.Need_StoneQuantity;
  }
  return held[companion->StoneID] >= stones && held[kGold] >= firstGrade->Evolution_Gold;
}

bool Function::GetEvolutionPossable(int characterid, const HeldItems& held) {
  const auto companion = Character::Find(characterid);
  const auto owned = DataExtension::Function::GetCompanionData(*Global::DataManager()->GameDataTable(), characterid);
  if (!companion || !owned || owned->evolution_grade >= companion->EndEvolutionGrade) return false;
  const auto next = StoneQuantity::Find(owned->evolution_grade + 1);
  return next && held[companion->StoneID] >= next->Need_StoneQuantity && held[kGold] >= next->Evolution_Gold;
}

bool Function::GetManafacture(int itemid, const HeldItems& held) {
  using TBL::ItemTable::ItemManufacture;
  const auto item = TBL::ItemTable::Item::Find(itemid);
  const auto recipe = TableIndex<&ItemManufacture::Subject_item_ID>::Find(itemid);
  return item && item->DesignScroll_ID >= 0 && !recipe.empty() && held[kGold] >= item->Manufacture_gold &&
         held[kCash] >= item->Manufacture_cash && std::ranges::all_of(recipe, [&](const ItemManufacture* material) {
           return held[material->Material_item_ID] >= material->Material_quantity;
         });
}

}  // namespace CompanionMangementUtility
