#pragma once
#include "battle/Forward.h"

// Base stats from the tables.
namespace Tolvane::Status::StatusFactory {

// False where there is no row for the character at this level.
bool SetPlayerStat(StatusManager& status, int id, int level);
void SetCompanionStat(StatusManager& status, int id, int level, float gradeRate);
// Gives the monster's level, or -1 where there is no such row.
int SetMonsterStat(StatusManager& status, int monsterID, int statID);

}  // namespace Tolvane::Status::StatusFactory
