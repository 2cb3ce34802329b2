/*
 * Finds companions that can be summoned, evolved, promoted or crafted for, and whether a skill of
 * the player's character can be raised. One HeldItems serves a whole rule and is handed to the
 * helpers, which do the actual judging.
 */
#include "player/CompanionMangementUtility.h"
#include "player/SkillMangementUtility.h"
#include "player/badges/Rules.h"
#include "protocol/CharacterTypes.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "tables/CharacterTable.h"
#include "tables/CompanionGrowthTable.h"
#include "tables/ItemTable.h"
#include "tables/SkillInfoTable.h"
#include "tables/SkillLevelTable.h"
#include "tables/TableIndex.h"

using CompanionMangementUtility::Function;
using Database::game::GameTables;
using Database::game::t_character;
using Database::game::t_companion;
using TBL::CharacterTable::Character;
using TBL::ItemTable::Item;
using TBL::SkillInfoTable::SkillInfo;
using enum ContentsConditionsAttrib;

namespace {

// Whether an item that the companion's next promotion asks for can be crafted.
bool CanCraftForPromotion(const t_companion& companion, const HeldItems& held) {
  const auto* const level = CompanionMangementUtility::GrowthAt(companion.character_id, companion.promotion_level);
  if (!level) return false;
  const auto& equipped = companion.promotion_equip;
  for (std::size_t i = 0; i < level->PromotionItem_ID.size(); ++i) {
    // promotion_equip can be shorter than the list of items; places past its end count as not put
    // on. With three items and one entry, the last two are still wanted.
    const bool isPutOn = i < equipped.size() && equipped[i];
    if (!isPutOn && Function::GetManafacture(level->PromotionItem_ID[i], held)) return true;
  }
  return false;
}

}  // namespace

void Set_Companion_Notify(const GameTables& player, BadgeState& badges) {
  constexpr auto kCompanion = static_cast<std::int16_t>(GameSlice::eCharacterDivisionType::COMPANION);
  const HeldItems held;
  badges.companions.clear();
  for (const Character* row : TableIndex<&Character::Character_division>::Find(kCompanion)) {
    CompanionNotify& found = badges.companions[row->character_id];
    // A companion that the player has isn't asked about summoning, and one he lacks is asked about
    // nothing else; the fields that aren't asked about stay false.
    if (const auto companion = DataExtension::Function::GetCompanionData(player, row->character_id)) {
      found.Evolution = Function::GetEvolutionPossable(row->character_id, held);
      found.Manufacture = CanCraftForPromotion(*companion, held);
      found.Promotion = Function::CanPromote(*companion, held);
    } else {
      found.Summon = Function::GetSummonPossable(row->character_id, held);
    }
    if (found.Any()) badges.Light(companion_notify);
  }
}

void Set_Character_Skill_Notify(const GameTables& player, BadgeState& badges) {
  const t_character& character = *player.m_t_character;
  const auto row = Character::Find(character.character_id);
  if (!row) return;
  const HeldItems held;
  using SkillMangementUtility::NextLevel;
  const auto canRaise = [&](const auto& skill) {
    // The price is among the obstacles, so None means that the next level can be paid for too.
    return SkillMangementUtility::NextLevelOf(character, *skill, held).obstacle == NextLevel::None;
  };
  // No preset is given: the skills of a group share their level, so the first of each speaks for
  // the group.
  if (std::ranges::any_of(SkillMangementUtility::Listed(*row), canRaise)) badges.Light(character_skill);
}
