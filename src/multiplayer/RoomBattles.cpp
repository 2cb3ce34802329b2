/*
 * Starts a raid or a duel in two steps: the scene manager takes the room's players, with the host
 * marked, then StartBattle gets the battle's description. The manager comes first because it holds
 * the players for the battle that starts next.
 */
#include "multiplayer/RoomBattles.h"

#include "battle/level/IngameSetting.h"
#include "core/Global.h"
#include "multiplayer/NetworkSceneManager.h"
#include "protocol/Matches.h"
#include "tables/GlobalWeightTable.h"
#include "tables/Lookups.h"
#include "tables/MonsterAssaultTable.h"

// Marks the very records that the caller's map points to: with ids 3 and 7 and host 7, 3 is
// cleared and 7 set. A host id that isn't among them leaves nobody marked.
static NetworkSceneManager::Players WithHost(const RoomPlayers& players, int host) {
  for (const auto& [id, player] : players) player->is_host = id == host;
  return {players.begin(), players.end()};
}

// den is read without a check, so it must not be null.
bool StartRaid(const TBL::MonsterAssaultTable::MonsterDen::Handle& den, std::int64_t room_index,
               const RoomPlayers& players, int host_network_scene_id, const RoomMonsters& monsters) {
  Global::NetworkSceneManager()->OnJoinCompleteForMultiPVE(room_index, WithHost(players, host_network_scene_id));
  BattleDescription raid;
  raid.IngameBattleType = IngameBattleType::LowRaid;
  raid.tbl_MonsterDen = den;
  raid.WaveGroupID = den->WaveGroup;
  raid.BossMonsterID = den->MainMonster;
  raid.MonsterInfoList.assign(monsters.begin(), monsters.end());
  return StartBattle(std::move(raid), den->Area_ID);
}

bool StartDuel(std::int64_t room_index, const RoomPlayers& players, int host_network_scene_id) {
  // A duel has no den to take its area from, so the area is fixed.
  constexpr int kDuelRing = 80;
  Global::NetworkSceneManager()->OnJoinCompleteForMultiPVP(room_index, WithHost(players, host_network_scene_id));
  BattleDescription duel;
  duel.IngameBattleType = IngameBattleType::ArenaDualMatch;
  duel.BattleTimeLimit = UIExtension::Table::GlobalWeight::Function::GetValue("DuelMatch_MatchTime", 180);
  return StartBattle(std::move(duel), kDuelRing);
}
