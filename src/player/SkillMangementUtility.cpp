#include "player/SkillMangementUtility.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/CharacterTypes.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "protocol/Skills.h"
#include "tables/CharacterTable.h"

#include <algorithm>

namespace SkillMangementUtility {

// The skill that the preset has chosen of a group, or 0.
static int ChosenOf(int group, int preset) {
  const auto& player = Global::DataManager()->GameDataTable();
  if (!player || preset < 0 || preset >= std::ssize(player->m_t_skill_preset_List)) return 0;
  const auto& chosen = player->m_t_skill_preset_List[static_cast<std::size_t>(preset)]->skill_preset_list;
  const auto found = std::ranges::find(chosen, group, &Database::game::t_skill_preset_item::main_skill_id);
  return found == chosen.end() ? 0 : (*found)->sub_skill_id;
}

std::vector<SkillInfo::Handle> Listed(const TBL::CharacterTable::Character& character, int preset) {
  using GameSlice::eSkillType;
  std::vector<SkillInfo::Handle> skills;
  for (const int group : character.Skill_Info) {
    const int chosen = ChosenOf(group, preset);
    const auto skill = SkillInfo::Find(chosen > 0 ? chosen : group);
    if (!skill) continue;
    const auto type = static_cast<eSkillType>(skill->SkillType);
    if (type == eSkillType::NormalSkill || type == eSkillType::UltraSkill) skills.push_back(skill);
  }
  return skills;
}

int LevelOf(const Database::game::t_character& character, const SkillInfo& skill) {
  const auto& learned = character.skill_list;
  const auto found = std::ranges::find(learned, skill.Skill_Group_ID, &Database::game::t_character_skill::skill_id);
  return found == learned.end() ? 0 : (*found)->level;
}

}  // namespace SkillMangementUtility
