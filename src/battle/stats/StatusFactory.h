#pragma once
#include "battle/stats/StatusManager.h"

namespace Tolvane::Status {

// Fills status managers from the data tables. Items come afterwards.
struct StatusFactory {
  // For a player's manager. False, with nothing changed, where the tables have no row for that level.
  static bool SetPlayerStat(StatusManager& statusManager, int id, int level);
  static bool SetCompanionStat(StatusManager& statusManager, int id, int level, float gradeRate);
  // The monster's level, or -1, with nothing changed, where the tables have no such status.
  static int SetMonsterStat(StatusManager& statusManager, int monsterID, int statID);

  static int GetPlayerMaxHP(const BaseStatus& baseStatus);
};

}  // namespace Tolvane::Status
