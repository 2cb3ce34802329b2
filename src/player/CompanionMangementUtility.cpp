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

std::shared_ptr<Database::game::t_companion> Owned(int characterid) {
  return DataExtension::Function::GetCompanionData(*Global::DataManager()->GameDataTable(), characterid);
}

const CompanionGrowth* GrowthAt(int characterid, int promotionLevel) {
  const auto levels = TableIndex<&CompanionGrowth::Character_ID>::Find(characterid);
  const auto found = std::ranges::find(levels, promotionLevel, &CompanionGrowth::PromotionLV);
  return found == levels.end() ? nullptr : *found;
}

const CompanionGrowth* GrowthThatTeaches(int characterid, int skillId) {
  const auto levels = TableIndex<&CompanionGrowth::Character_ID>::Find(characterid);
  const auto found = std::ranges::find(levels, skillId, &CompanionGrowth::Promotion_skill);
  return found == levels.end() ? nullptr : *found;
}

int Function::GetNeedStonecost(int characterid) {
  const auto companion = Character::Find(characterid);
  if (!companion) return -1;
  if (const auto owned = Owned(characterid)) {
    const auto next = StoneQuantity::Find(owned->evolution_grade + 1);
    return next && owned->evolution_grade < companion->EndEvolutionGrade ? next->Need_StoneQuantity : -1;
  }
  int stones = 0;  // of all grades up to the one that the companion comes with
  for (const StoneQuantity& grade : StoneQuantity::Rows()) {
    if (grade.Companion_EvolutionGrade > companion->StartEvolutionGrade) break;
    stones += grade.Need_StoneQuantity;
  }
  return stones;
}

bool Function::GetSummonPossable(int characterid, const HeldItems& held) {
  const auto companion = Character::Find(characterid);
  const auto firstGrade = StoneQuantity::Find(1);  // whose gold a summon costs
  return companion && firstGrade && held[companion->StoneID] >= GetNeedStonecost(characterid) &&
         held[kGold] >= firstGrade->Evolution_Gold;
}

bool Function::GetEvolutionPossable(int characterid, const HeldItems& held) {
  const auto companion = Character::Find(characterid);
  const auto owned = Owned(characterid);
  const int stones = owned ? GetNeedStonecost(characterid) : -1;
  return stones >= 0 && held[companion->StoneID] >= stones &&
         held[kGold] >= StoneQuantity::Find(owned->evolution_grade + 1)->Evolution_Gold;
}

bool Function::WearsAll(const Database::game::t_companion& companion) {
  const auto* const level = GrowthAt(companion.character_id, companion.promotion_level);
  const auto& equipped = companion.promotion_equip;
  if (!level || !std::ranges::all_of(equipped, std::identity())) return false;
  for (std::size_t i = equipped.size(); i < level->PromotionItem_ID.size(); ++i) {
    if (TBL::ItemTable::Item::Find(level->PromotionItem_ID[i])) return false;
  }
  return true;
}

bool Function::CanPromote(const Database::game::t_companion& companion, const HeldItems& held) {
  const auto* const level = GrowthAt(companion.character_id, companion.promotion_level);
  if (!level || companion.promotion_level >= level->Promotion_max || !WearsAll(companion)) return false;
  const auto* const next = GrowthAt(companion.character_id, companion.promotion_level + 1);
  return !next || held[kGold] >= next->Promotion_Gold;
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
