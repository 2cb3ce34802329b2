#pragma once
#include "protocol/Quests.h"

// How far the player who is signed in is with quests.
namespace UIExtension::Table::Quest {

struct ConditionFunction {
  // Whether its reward can be taken now.
  static bool CheckCanCompleteQuest(const Database::game::t_quest& quest);
};

}  // namespace UIExtension::Table::Quest
