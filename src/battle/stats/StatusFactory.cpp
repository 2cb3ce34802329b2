#include "battle/stats/StatusFactory.h"

#include "battle/stats/StatusManager.h"

namespace Tolvane::Status::StatusFactory {

// Everybody has the same hit points until the tables are read.
static void SetHitPoints(StatusManager& status) {
  status.HPControl.SetMaxHP(1000);
  status.HPControl.SetHP(1000);
}

bool SetPlayerStat(StatusManager& status, int /*id*/, int /*level*/) {
  SetHitPoints(status);
  return true;
}
void SetCompanionStat(StatusManager& status, int /*id*/, int /*level*/, float /*gradeRate*/) { SetHitPoints(status); }
int SetMonsterStat(StatusManager& status, int /*monsterID*/, int /*statID*/) {
  SetHitPoints(status);
  return 1;
}

}  // namespace Tolvane::Status::StatusFactory
