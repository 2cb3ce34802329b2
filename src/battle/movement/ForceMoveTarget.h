#pragma once
#include "base/Members.h"

#include <cstdint>

// Where a forced move leads. The tables of the AI name these. An enemy is either chased, or its place at the start of
// the move is what counts; the number of a chase is higher by 100.
#define FORCE_MOVE_ENEMIES(X) \
  X(CurrentTarget, 1)         \
  X(TankerEnemy, 2)           \
  X(MeleeEnemy, 3)            \
  X(RangeEnemy, 4)            \
  X(SupporterEnemy, 5)        \
  X(Near1Enemy, 6)            \
  X(Near2Enemy, 7)            \
  X(Far1Enemy, 8)             \
  X(Far2Enemy, 9)             \
  X(MinHp1Enemy, 10)          \
  X(MinHp2Enemy, 11)          \
  X(MaxHp1Enemy, 12)          \
  X(MaxHp2Enemy, 13)          \
  X(MinAggro1Enemy, 14)       \
  X(MinAggro2Enemy, 15)       \
  X(MaxAggro1Enemy, 16)       \
  X(MaxAggro2Enemy, 17)

enum class ForceMoveTargetType : std::int32_t {
  None = 0,
#define X(name, number) name##Position = number, name##Chase = number + 100,
  FORCE_MOVE_ENEMIES(X)
#undef X
      LevelAnchor0 = 1000,
  LevelAnchor1 = 1001,
  LevelAnchor2 = 1002,
  LevelAnchor3 = 1003,
  NearLevelAnchor = 1100,
  RandomPosition = 2000
};

template <>
struct TypeFor<ForceMoveTargetType> {
  static const Type type;
};
