#pragma once
#include "tables/SkillInfoTable.h"

#include <vector>

namespace Database::game {
struct t_character;
}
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

}  // namespace SkillMangementUtility
