/*
 * Checks the start and end calls of the daily dungeon against their expected requests and
 * callbacks.
 */
#include "protocol/Matches.h"
#include "protocol/Stages.h"
#include "tests/network/RequestTable.h"

using DailyDungeonRequestsTest = RequestTableTest;

TEST_F(DailyDungeonRequestsTest, EachAsksForWhatItIsNamedAfter) {
  Check({
      {[](auto& network, auto hear) { network.RequestMonsterAssaultDailyStartDungeon(3, hear, hear); },
       "MonsterAssaultDailyDungeonStart 3", "true", "false"},
      {[](auto& network, auto hear) {
         // The end request names the game by this stored id; the 3 passed to the call does not
         // show in it.
         Global::DataManager()->GameDataTable()->m_t_daily_dungeon->game_aoid = "game";
         network.RequestMonsterAssaultDailyEndDungeon(3, GameSlice::eGameResult::GameResult_Draw, hear, hear);
       },
       R"(MonsterAssaultDailyDungeonEnd "game" GameResult_Draw)", "SUCCESS, true", "FAILURE, false"},
  });
}
