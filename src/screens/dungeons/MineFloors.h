#pragma once
#include "protocol/PlayerState.h"
#include "protocol/Stages.h"
#include "tables/MonsterAssaultTable.h"

// The mine of the player who is signed in: its floors are cleared one after the other, and each yields gold every day.
// Monsters come back to some: the gold from the lowest of these on is blocked until they are driven out.
class MineFloors {
 public:
  using Floor = TBL::MonsterAssaultTable::InfiniteDungeon;
  using Invasion = TBL::MonsterAssaultTable::Invation_Monster;

  MineFloors();  // as they are now
  explicit MineFloors(const Database::game::GameTables& player);

  enum class State { Locked, Invaded, Blocked, Open, Cleared };
  State StateOf(const Floor& floor) const;

  bool IsInvaded(const Floor& floor) const { return FindInvasion(floor) != nullptr; }
  // Who has come to a floor; none also where the tables don't know them.
  Invasion::Handle MonsterOf(const Floor& floor) const;
  int InvasionCount() const { return static_cast<int>(mine_.invation_info.size()); }
  int FirstInvadedFloor() const;  // as the server lists them; -1 for none

  struct Gold {
    int total = 0, blocked = 0;
  };
  Gold GoldOfToday() const;  // of all cleared floors, whether it was collected or not
  bool IsCollected() const { return mine_.daily_reward; }
  int LastCleared() const { return mine_.clear_dungeon_id; }  // below 1 for none

 private:
  const Database::game::t_invation_info* FindInvasion(const Floor& floor) const;
  int LowestInvaded() const;  // -1 for none

  const Database::game::t_infinite_dungeon& mine_;
};
