/*
 * Turns skill ids into Skill objects and puts them into the owner's CharacterBattle. Lists and
 * records go through AddSkill, which drops an id that MakeSkill finds no row for; CreateItemSkill
 * hands the skill, or null, to its caller and leaves the list alone. InheritActions makes nothing
 * and only passes the new owner on.
 */
#include "battle/actions/ActionHelpers.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/actions/UseItem.h"
#include "battle/character/Character.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/SkillMangementUtility.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/PlayerState.h"
#include "protocol/Skills.h"
#include "tables/SkillInfoTable.h"

#include <algorithm>

static std::shared_ptr<Skill> MakeSkill(Character& owner, int tableIDX, int level) {
  const auto info = SkillInfoHelper::Create(Ref<Character>(&owner), tableIDX);
  if (!info) return nullptr;
  auto skill = std::make_shared<Skill>();
  // Runs before SkillLevel is set, so the binding can't depend on the level.
  skill->ApplyActionTask(&owner, info);
  skill->SkillLevel = level;
  return skill;
}
static void AddSkill(Character& owner, int tableIDX, int level) {
  if (auto skill = MakeSkill(owner, tableIDX, level)) owner.Battle->Skills.push_back(std::move(skill));
}

void SkillInfoHelper::Create(Character& owner, std::span<const int> tableIDXs) {
  for (const int id : tableIDXs) AddSkill(owner, id, 0);
}

// The items of the set that the player has chosen; none where there is no such set.
static SkillInfoHelper::Presets SelectedPreset() {
  const auto state = Global::DataManager()->GameDataTable();
  if (!state || !state->m_t_character) return {};
  const auto selected = state->m_t_character->selected_skill_group_uid;
  // Despite its name the value serves as an index: with three sets, 0 to 2 are valid and -1 or 3
  // yields no presets.
  if (selected < 0 || selected >= std::ssize(state->m_t_skill_preset_List)) return {};
  const auto& items = state->m_t_skill_preset_List[static_cast<std::size_t>(selected)]->skill_preset_list;
  return {items.begin(), items.end()};
}

void SkillInfoHelper::Create(Character& owner, const std::shared_ptr<Database::game::t_character>& character,
                             const std::shared_ptr<Database::game::t_companion>& companion,
                             const Presets* presetItems) {
  // Cleared before the records are looked at, so without either record the owner ends up with no
  // skills.
  owner.Battle->Skills.clear();
  if (companion) {
    for (const auto& learned : companion->skill_list) AddSkill(owner, learned->skill_id, learned->level);
  }
  if (!character) return;
  // Null means the player's own choice, but an empty list means no preset skills. Either way the
  // loop runs over a temporary that lives until it ends.
  for (const auto& item : presetItems ? *presetItems : SelectedPreset()) {
    if (!item || item->sub_skill_id <= 0) continue;
    // The row is needed here already, since the level is worked out from the character's record
    // and the row together.
    const auto row = TBL::SkillInfoTable::SkillInfo::Find(item->sub_skill_id);
    if (row) AddSkill(owner, item->sub_skill_id, SkillMangementUtility::LevelOf(*character, *row));
  }
}

std::shared_ptr<Skill> SkillInfoHelper::CreateItemSkill(Character& owner, int tableIDX, int level) {
  return MakeSkill(owner, tableIDX, level);
}

void InheritActions(CharacterBattle& battle, const Ref<Character>& owner) {
  for (const auto& skill : battle.Skills) skill->Inherit(owner);
  for (const auto& item : battle.useItems) item->Inherit(owner);
}
