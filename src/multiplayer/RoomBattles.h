#pragma once
#include "multiplayer/RoomSession.h"

#include <memory>

namespace TBL::MonsterAssaultTable {
struct MonsterDen;
}

// The battle whose loading the room has begun, with the players of that room. Both go to the battle's page, and are
// false where there can be no such battle.
bool StartRaid(const std::shared_ptr<const TBL::MonsterAssaultTable::MonsterDen>& den, std::int64_t room_index,
               const RoomPlayers& players, int host_network_scene_id, const RoomMonsters& monsters);
bool StartDuel(std::int64_t room_index, const RoomPlayers& players, int host_network_scene_id);
