#pragma once
#include "core/ManagerBase.h"

#include <vector>

// A place in the party of a test, and at which level its companion fights.
struct CustomCompanion {
  int id = 0, level = 0;  // 0 leaves it as it is
  static const Type type;
};

// Which battle a developer wants to try, and with whom. The root object carries these settings; whoever tries a battle
// makes the manager that goes with them.
class IngameTestManagerSetting : public ManagerSetting {
 public:
  bool IngameTest = false;  // begins the battle
  int ChrClass = 0;         // the player's character; 0 is the first of the local players
  int ChrLevel = 1;
  int HundGroup = 0;  // the stage
  bool Custom_Companion = false;
  std::vector<CustomCompanion> Companions;  // by their place in the party
  int SummonMonsterID = 0;                  // comes when T is pressed

  static ComponentParts Parts();
};
