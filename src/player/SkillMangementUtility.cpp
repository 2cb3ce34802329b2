/*
 * Finds the skills that a character shows under a preset, the level of each, and what its next
 * level takes. Presets are found by their place in the player's list, and a skill chosen there
 * stands in for the main skill of its group. NextLevelOf builds on LevelOf and names one obstacle
 * at most.
 */
#include "player/SkillMangementUtility.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/CharacterTypes.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "protocol/Skills.h"
#include "tables/CharacterTable.h"
#include "tables/SkillLevelTable.h"

#include <algorithm>

namespace SkillMangementUtility {

static std::shared_ptr<Database::game::t_skill_preset> PresetAt(int place) {
  const auto& player = Global::DataManager()->GameDataTable();
  // The place is checked while it is still signed, because the cast below would turn a negative
  // one into a huge index.
  if (!player || place < 0 || place >= std::ssize(player->m_t_skill_preset_List)) return nullptr;
  return player->m_t_skill_preset_List[static_cast<std::size_t>(place)];
}

std::shared_ptr<Database::game::t_skill_preset> ActivePreset() {
  const auto& player = Global::DataManager()->GameDataTable();
  // Despite its name, the selected uid serves as a place in the list of presets.
  return player ? PresetAt(player->m_t_character->selected_skill_group_uid) : nullptr;
}

// The skill that the preset has chosen of a group, or 0.
static int ChosenOf(int group, int place) {
  const auto preset = PresetAt(place);
  if (!preset) return 0;
  const auto& chosen = preset->skill_preset_list;
  const auto found = std::ranges::find(chosen, group, &Database::game::t_skill_preset_item::main_skill_id);
  return found == chosen.end() ? 0 : (*found)->sub_skill_id;
}

std::vector<SkillInfo::Handle> Listed(const TBL::CharacterTable::Character& character, int preset) {
  using GameSlice::eSkillType;
  std::vector<SkillInfo::Handle> skills;
  for (const int group : character.Skill_Info) {
    const int chosen = ChosenOf(group, preset);
    // The number of a group is also the id of its main skill, which is used when nothing is
    // chosen: for group 100, a choice of 103 finds skill 103, and 0 finds skill 100.
    const auto skill = SkillInfo::Find(chosen > 0 ? chosen : group);
    if (!skill) continue;
    const auto type = static_cast<eSkillType>(skill->SkillType);
    // Other kinds and unknown ids are left out, so places in the result needn't match those in
    // Skill_Info.
    if (type == eSkillType::NormalSkill || type == eSkillType::UltraSkill) skills.push_back(skill);
  }
  return skills;
}

int LevelOf(const Database::game::t_character& character, const SkillInfo& skill) {
  const auto& learned = character.skill_list;
  // Levels are kept by group, so skills with the same Skill_Group_ID share one. A group that isn't
  // in the list has level 0.
  const auto found = std::ranges::find(learned, skill.Skill_Group_ID, &Database::game::t_character_skill::skill_id);
  return found == learned.end() ? 0 : (*found)->level;
}

NextLevel NextLevelOf(const Database::game::t_character& character, const SkillInfo& skill, const HeldItems& held) {
  // The missing row after the present level marks the highest one. A skill at level 0 asks for row
  // 1.
  const auto next = TBL::SkillLevelTable::Skill_Level::Find(LevelOf(character, skill) + 1);
  if (!next) return {NextLevel::IsHighest};
  const bool isUltra = skill.SkillType == static_cast<int>(GameSlice::eSkillType::UltraSkill);
  NextLevel level;
  level.item = isUltra ? next->Character_UltraSkill_Item : next->Character_NormalSkill_ItemID;
  level.cost = isUltra ? next->Character_UltraSkill_Cost : next->Character_NormalSkill_Cost;
  // The first obstacle that fits wins, so the price matters only when both level conditions are
  // met. Item and cost are filled in before, and are there to show whatever the obstacle. A
  // character of level 20 can't take a step whose SkillLevel is 21.
  level.obstacle = character.level < skill.Learn_CharLevel ? NextLevel::CantBeLearned
                   : character.level < next->SkillLevel    ? NextLevel::IsAboveCharacter
                   : !held.CanPay(level.item, level.cost)  ? NextLevel::IsTooDear
                                                           : NextLevel::None;
  return level;
}

}  // namespace SkillMangementUtility
