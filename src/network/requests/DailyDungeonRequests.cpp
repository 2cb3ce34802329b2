/*
 * Starts and ends a daily dungeon battle on the game server. Both calls work with the
 * `m_t_daily_dungeon` table: the start hands it to `OrOpened` along with the dungeon's wave group,
 * and the end takes its `game_aoid` from it through `OpenGame`.
 */
#include "network/requests/DailyDungeonRequests.h"

#include "network/BattleRequest.h"
#include "protocol/Matches.h"
#include "protocol/Stages.h"
#include "tables/MonsterAssaultTable.h"

using namespace GameSlice::GameServer;

void DailyDungeonRequests::RequestMonsterAssaultDailyStartDungeon(int daily_dungeon_id, Callback<bool> received,
                                                                  RequestFailed exception) {
  const auto dungeon = TBL::MonsterAssaultTable::DailyDungeon::Find(daily_dungeon_id);
  // An id that the table lacks gives wave group 0, so the null row is not read.
  AskForBattle<MonsterAssaultDailyDungeonStart>(
      {{}, daily_dungeon_id, TimingSample()},
      OrOpened(&Database::game::GameTables::m_t_daily_dungeon, dungeon ? dungeon->WaveGroupID : 0, received, exception),
      exception);
}

void DailyDungeonRequests::RequestMonsterAssaultDailyEndDungeon(int, GameSlice::eGameResult isWin,
                                                                Callback<GameSlice::eErrorCode, bool> received,
                                                                RequestFailed exception) {
  // Built by hand because `refresh` has to fill in `game_aoid`, which is left blank in `in`.
  Start(Request<MonsterAssaultDailyDungeonEnd>{
      .in = {{}, "", isWin, TimingSample()},
      .results = CommonResults<MonsterAssaultDailyDungeonEnd>(WithCode(received)),
      .exception = exception,
      .refresh = [](auto& in) { in.game_aoid = OpenGame(&Database::game::GameTables::m_t_daily_dungeon); }});
}
