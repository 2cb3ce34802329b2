/*
 * Works out from the player's mine data which floors can be entered and how much gold is blocked.
 * An object only refers to that data, so the tables it was made from must outlive it. StateOf and
 * GoldOfToday both start from the lowest invaded floor.
 */
#include "screens/dungeons/MineFloors.h"

#include "core/DataManager.h"
#include "core/Global.h"

#include <algorithm>

MineFloors::MineFloors() : MineFloors(*Global::DataManager()->GameDataTable()) {}
MineFloors::MineFloors(const Database::game::GameTables& player) : mine_(*player.m_t_infinite_dungeon) {}

const Database::game::t_invation_info* MineFloors::FindInvasion(const Floor& floor) const {
  const auto found = std::ranges::find_if(
      mine_.invation_info, [&](const auto& each) { return each->dungeon_id == floor.InfiniteDungeon_ID; });
  return found == mine_.invation_info.end() ? nullptr : found->get();
}

// Takes two steps: the player's entry for the floor gives an invasion id, and the id gives the
// table row.
MineFloors::Invasion::Handle MineFloors::MonsterOf(const Floor& floor) const {
  const auto* const invasion = FindInvasion(floor);
  return invasion ? Invasion::Find(invasion->invation_id) : nullptr;
}

// With floors 7 and 3 listed in this order it gives 7, where LowestInvaded gives 3.
int MineFloors::FirstInvadedFloor() const {
  return mine_.invation_info.empty() ? -1 : mine_.invation_info[0]->dungeon_id;
}

int MineFloors::LowestInvaded() const {
  int lowest = -1;
  for (const auto& invasion : mine_.invation_info) {
    if (lowest < 0 || invasion->dungeon_id < lowest) lowest = invasion->dungeon_id;
  }
  return lowest;
}

// The next floor can be played whatever has come back to those above it.
MineFloors::State MineFloors::StateOf(const Floor& floor) const {
  // With floor 5 cleared last and floor 3 invaded, a Clear_ID of 6 is Locked and one of 5 is Open;
  // floor 4 with Clear_ID 3 is Blocked, and floor 2 with Clear_ID 1 is Cleared.
  if (floor.Clear_ID >= 1 && mine_.clear_dungeon_id < floor.Clear_ID) return State::Locked;
  if (IsInvaded(floor)) return State::Invaded;
  if (mine_.clear_dungeon_id == floor.Clear_ID) return State::Open;
  const int lowest = LowestInvaded();
  return lowest >= 0 && floor.InfiniteDungeon_ID >= lowest ? State::Blocked : State::Cleared;
}

MineFloors::Gold MineFloors::GoldOfToday() const {
  Gold gold;
  const int lowest = LowestInvaded();
  for (const Floor& floor : Floor::Rows()) {
    // Stopping here counts every cleared floor only if the rows come in ascending order of id.
    if (floor.InfiniteDungeon_ID > mine_.clear_dungeon_id) break;
    gold.total += floor.Profit_reward;
    if (lowest > 0 && floor.InfiniteDungeon_ID >= lowest) gold.blocked += floor.Profit_reward;
  }
  return gold;
}
