#pragma once
#include "player/HeldItems.h"
#include "tables/SkillInfoTable.h"

#include <memory>
#include <vector>

namespace Database::game {
struct t_character;
struct t_skill_preset;
}  // namespace Database::game
namespace TBL::CharacterTable {
struct Character;
}

// The skills of the player's character. A class has groups of them, named by their first skill; of each group the
// player uses one, and all of a group share their level.
namespace SkillMangementUtility {

using SkillInfo = TBL::SkillInfoTable::SkillInfo;

// What screens list of a class: the one of each group that a preset has chosen, or else the first. Without those that
// can't be learned, such as dodging.
std::vector<SkillInfo::Handle> Listed(const TBL::CharacterTable::Character& character, int preset = -1);

// 0 before it is learned.
int LevelOf(const Database::game::t_character& character, const SkillInfo& skill);

// What the next level of a skill costs, and the first thing that stands in its way.
struct NextLevel {
  enum Obstacle { None, IsHighest, CantBeLearned, IsAboveCharacter, IsTooDear } obstacle = None;
  int item = 0, cost = 0;  // 0 at the highest level
};
NextLevel NextLevelOf(const Database::game::t_character& character, const SkillInfo& skill, const HeldItems& held = {});

// The set of choices that the player uses, or none.
std::shared_ptr<Database::game::t_skill_preset> ActivePreset();

}  // namespace SkillMangementUtility
