/*
 * Runs the mine's battles and its gold: it asks for the state, opens a battle on a floor, reports
 * its end and collects the yield. Start works out the wave group of the floor, or of its invader,
 * before it asks. End takes the floor and the invasion flag from the battle's Outcome and not from
 * its caller, and it needs an open game.
 */
#include "network/requests/MineAttackRequests.h"

#include "network/BattleRequest.h"
#include "protocol/Stages.h"
#include "tables/MonsterAssaultTable.h"

namespace Server = GameSlice::GameServer;

void MineAttackRequests::MonsterAssaultMineAttackInfo(Callback<bool> received, RequestFailed exception) {
  Ask<Server::MonsterAssaultMineAttackInfo>({}, received, exception);
}

// Of those whom the player fights on that floor.
static int WaveGroupOf(int floorId, bool isInvasion) {
  using namespace TBL::MonsterAssaultTable;
  const auto floor = InfiniteDungeon::Find(floorId);
  if (!isInvasion) return floor ? floor->WaveGroupID : 0;
  const auto& state = Global::DataManager()->GameDataTable();
  if (!state || !state->m_t_infinite_dungeon) return 0;
  // The floor id leads to the invasion on it, whose invation_id leads to the monster with the wave
  // group. A gap anywhere in this chain gives 0.
  const auto invasion =
      FindRow(state->m_t_infinite_dungeon->invation_info, &Database::game::t_invation_info::dungeon_id, floorId);
  const auto invader = invasion ? Invation_Monster::Find(invasion->invation_id) : nullptr;
  return invader ? invader->WaveGroupID : 0;
}

void MineAttackRequests::MonsterAssaultMineAttackStart(int dungeon_id, bool is_invation, Callback<int, bool> received,
                                                       RequestFailed exception) {
  const auto info = TimingSample();
  info->frame = 60;  // whatever it is: only the other modes tell the measured one
  AskForBattle<Server::MonsterAssaultMineAttackStart>(
      {{}, is_invation, dungeon_id, info},
      OrOpened(
          &Database::game::GameTables::m_t_infinite_dungeon, WaveGroupOf(dungeon_id, is_invation),
          [=](bool isDone) { received(dungeon_id, isDone); }, exception),
      exception);
}

void MineAttackRequests::MonsterAssaultMineAttackEnd(bool game_result, Callback<GameSlice::eErrorCode, bool> received,
                                                     RequestFailed exception) {
  auto& battles = Requests<SingleGameRequests>();
  battles.ClearMonsterAi();
  const std::string game = GameOf(&Database::game::GameTables::m_t_infinite_dungeon);
  const BattleOutcome battle = battles.Outcome();
  // Set before the check below, so that the early return reports its failure too.
  if (!exception) exception = ShowFailure();  // a lost result must not go unnoticed
  // Without an open game, or with floor 0, there is no battle to report, and `received` isn't
  // called.
  if (game.empty() || battle.InfiniteDungeon_ID == 0) return AskNothing("MonsterAssaultMineAttackEndAsync", exception);
  Ask<Server::MonsterAssaultMineAttackEnd>(
      {{}, game, battle.IsInvasion, battle.InfiniteDungeon_ID, game_result, TimingSample()}, WithCode(received),
      exception);
}

void MineAttackRequests::MonsterAssaultMineAttackReward(int miningGold, Callback<bool, int> received,
                                                        RequestFailed exception) {
  // With miningGold 500 the callback gets (true, 500) or, on a failure, (false, -1).
  Ask<Server::MonsterAssaultMineAttackReward>(
      {}, [=](bool isDone) { received(isDone, isDone ? miningGold : -1); }, exception);
}
