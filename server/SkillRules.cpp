/*
 * Raises skills, chooses the variant that a preset uses and switches presets. Raise and Choose go
 * through SkillOf first, which checks that the group belongs to the player's character and that he
 * has the level for the skill. Levels are kept once per group on the character, while choices are
 * kept per preset, so switching presets changes no level.
 */
#include "protocol/CharacterTypes.h"
#include "protocol/Characters.h"
#include "protocol/GameServer.h"
#include "protocol/Skills.h"
#include "server/Rules.h"
#include "tables/CharacterTable.h"
#include "tables/SkillInfoTable.h"
#include "tables/SkillLevelTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using GameSlice::eSkillType;
using TBL::SkillInfoTable::SkillInfo;

// One that the character may use by now.
static const SkillInfo& SkillOf(const Player& player, int group, int id) {
  const t_character& character = *player.tables.m_t_character;
  const auto& groups = player.data.Get<TBL::CharacterTable::Character>(character.character_id).Skill_Info;
  const SkillInfo* const skill = player.data.Find<SkillInfo>(id);
  const bool isOwn = std::ranges::find(groups, group) != groups.end();
  if (!isOwn || !skill || skill->Skill_Group_ID != group) throw Refusal{Code::GAME_CHARACTER_NO_SKILL};
  if (skill->Learn_CharLevel > character.level) throw Refusal{Code::GAME_CHARACTER_SKILL_LEVEL_SHORTAGE};
  return *skill;
}

// The skills of a group share their level, which never exceeds the character's.
static void Raise(Player& player, int group) {
  // A group has the id of its main skill, so the group serves as both arguments here.
  const SkillInfo& skill = SkillOf(player, group, group);
  const bool isUltra = skill.SkillType == static_cast<int>(eSkillType::UltraSkill);
  if (!isUltra && skill.SkillType != static_cast<int>(eSkillType::NormalSkill)) {
    throw Refusal{Code::GAME_CHARACTER_NO_SKILL};
  }
  t_character& character = *player.tables.m_t_character;
  t_character_skill& record = FindOrAdd(character.skill_list, &t_character_skill::skill_id, group);
  // The row of the next level holds its price: a record at level 10 looks up row 11, and where
  // there is no such row the top is reached.
  const auto* const next = player.data.Find<TBL::SkillLevelTable::Skill_Level>(record.level + 1);
  if (!next) throw Refusal{Code::GAME_CHARACTER_SKILL_MAX_LEVEL};
  if (next->SkillLevel > character.level) throw Refusal{Code::GAME_CHARACTER_SKILL_LEVEL_SHORTAGE};
  isUltra ? player.Take(next->Character_UltraSkill_Item, next->Character_UltraSkill_Cost)
          : player.Take(next->Character_NormalSkill_ItemID, next->Character_NormalSkill_Cost);
  // Asked before the increment, while level 0 still shows that the ultra skill is being opened for
  // the first time.
  if (record.level == 0 && isUltra) player.CountDuty(GameSlice::eDutiesType::DUTIES_CHARACTER_ULTRA_SKILL_OPEN);
  ++record.level;
  player.CountDuty(GameSlice::eDutiesType::DUTIES_CHARACTER_SKILL_UPGRADE);
}

// What a preset uses of a group.
static void Choose(Player& player, int preset, int group, int id) {
  // Called for its refusals; the skill itself isn't needed.
  SkillOf(player, group, id);
  auto& slots = Get(player.tables.m_t_skill_preset_List, &t_skill_preset::preset_uid, preset,
                    Code::GAME_CHARACTER_NO_SKILL_GROUP_INDEX)
                    .skill_preset_list;
  Get(slots, &t_skill_preset_item::main_skill_id, group, Code::GAME_CHARACTER_NO_SKILL).sub_skill_id = id;
}

static void UsePreset(Player& player, int preset) {
  // Only makes sure that the preset exists before it is stored as the selected one; the row stays
  // as it is.
  Get(player.tables.m_t_skill_preset_List, &t_skill_preset::preset_uid, preset,
      Code::GAME_CHARACTER_NO_SKILL_GROUP_INDEX);
  player.tables.m_t_character->selected_skill_group_uid = preset;
}

const AddRules rules{
    On<CharacterSkillUpGrade>([](Player& player, const auto& in, auto&) { Raise(player, in.skill_id); }),
    On<CharacterSkillChange>(
        [](Player& player, const auto& in, auto&) { Choose(player, in.group_id, in.skill_id, in.sub_skill_id); }),
    On<CharacterSkillGroupChange>([](Player& player, const auto& in, auto&) { UsePreset(player, in.skill_group_uid); }),
};
