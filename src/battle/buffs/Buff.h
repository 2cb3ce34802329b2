#pragma once
#include "battle/buffs/BuffManager.h"

namespace Tolvane::NewBuff {

// A running buff.
class Buff {
 public:
  std::shared_ptr<BuffInfo> Info;
  int stackCount = 1;
  float remainTime = 0;  // seconds
  bool isInfiniteLifeTime = false;
  bool isDeleted = false;  // it ends at the next update
};

}  // namespace Tolvane::NewBuff
