#pragma once
#include "battle/movement/ForceMoveTarget.h"

namespace AI {

// One stage of a fight: what the character does until the next one.
struct BattlePhase {
  // For the animator's forced moves.
  ForceMoveTargetType forceMoveTargetType = ForceMoveTargetType::RandomPosition;
  float forceMoveStartSpeed = 0, forceMoveMaxSpeed = 30, forceMoveAccelTime = 10;
};

}  // namespace AI
