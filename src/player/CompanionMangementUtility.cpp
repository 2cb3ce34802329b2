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

bool Function::CanPromote(const Database::game::t_companion& companion, const HeldItems& held) {
  using TBL::CompanionGrowthTable::CompanionGrowth;
  const auto levels = TableIndex<&CompanionGrowth::Character_ID>::Find(companion.character_id);
  const auto level = std::ranges::find(levels, companion.promotion_level, &CompanionGrowth::PromotionLV);
  if (level == levels.end() || companion.promotion_level >= (*level)->Promotion_max) return false;
  const auto& equipped = companion.promotion_equip;
  if (!std::ranges::all_of(equipped, std::identity())) return false;
  for (std::size_t i = equipped.size(); i < (*level)->PromotionItem_ID.size(); ++i) {
    if (TBL::ItemTable::Item::Find((*level)->PromotionItem_ID[i])) return false;
  }
  const auto next = std::ranges::find(levels, companion.promotion_level + 1, &CompanionGrowth::PromotionLV);
  return next == levels.end() || held[kGold] >= (*next)->Promotion_Gold;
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
