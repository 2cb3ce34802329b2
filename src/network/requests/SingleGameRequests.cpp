/*
 * Starts and ends campaign stages, wins them with tickets, and fetches monsters' AI, on top of the
 * battle state kept in BattleData. Ending a stage fills the caller's BattleResultData, while
 * tickets fill a new one; TakeRewards copies what both replies have in common. Lambdas that
 * capture `this` use the battle state when they run, so this object has to outlive those requests.
 */
#include "network/requests/SingleGameRequests.h"

#include "network/BattleRequest.h"
#include "network/BattleResultData.h"
#include "protocol/Matches.h"
#include "protocol/Rewards.h"
#include "protocol/Stages.h"
#include "tables/HuntTable.h"

using namespace GameSlice::GameServer;
using TBL::HuntTable::MonsterHunt;

// Without a table row nothing is sent, and received(false) runs before this method returns.
// Otherwise HuntGroup goes into the request, while WaveGroupID goes to OrOpened together with the
// single game table: they are different numbers and not interchangeable.
void SingleGameRequests::RequestSingleGameStart(const MonsterHunt::Handle& tbl_MonsterHunt, Callback<bool> received,
                                                RequestFailed exception) {
  if (!tbl_MonsterHunt) return received(false);
  AskForBattle<SingleGameStart>(
      {{}, tbl_MonsterHunt->HuntGroup, TimingSample()},
      OrOpened(&Database::game::GameTables::m_t_single_game, tbl_MonsterHunt->WaveGroupID, received, exception),
      exception);
}

// What stages and tickets both bring.
static void TakeRewards(BattleResultData& result, const auto& out) {
  // Lists grow, but gold, experience and the event flag are overwritten: a result with 2 rewards
  // and 100 gold that takes 3 rewards and 50 gold ends with 5 rewards and 50 gold.
  result.rewardList.Append(out.reward_list);
  result.huntMissionList.Append(out.hunt_complete_list);
  result.resultGold = out.reward_gold;
  result.resultExp = out.reward_exp;
  result.isEventDrop = out.is_event;
}

void SingleGameRequests::RequestSingleGameEnd(int, std::shared_ptr<BattleResultData> battleResultData,
                                              Callback<GameSlice::eErrorCode, bool> received, RequestFailed exception) {
  // The monsters' AI is dropped at once, whatever the server answers later.
  ClearMonsterAi();
  // ClearPoint and the timing sample are read now, while the battle's id and GameResult are read
  // when `refresh` runs. `delivered` shares ownership of the result, which must not be null
  // because it is written to without a check.
  Start(Request<SingleGameEnd>{.in = {{}, "", {}, Outcome().ClearPoint, TimingSample()},
                               .results = CommonResults<SingleGameEnd>(WithCode(received)),
                               .exception = exception,
                               .refresh =
                                   [this](auto& in) {
                                     in.game_aoid = OpenGame(&Database::game::GameTables::m_t_single_game);
                                     in.game_result = Outcome().GameResult;
                                   },
                               .delivered =
                                   [battleResultData](const auto& out) {
                                     TakeRewards(*battleResultData, out);
                                     battleResultData->dropitemids.Append(out.drop_list);
                                     battleResultData->classitemids.Append(out.class_reward_list);
                                     battleResultData->huntRankScore = out.out_score;
                                   }});
}

void SingleGameRequests::RequestMonsterAiAsync(int huntGroupID, Callback<bool> received, RequestFailed exception) {
  const auto answer = [this, received](bool isDone, const auto& out) {
    // Added before the caller is told, so that the callback already finds the new monsters. A
    // failed request adds none.
    if (isDone) AddMonsterAi(out.out_waveMonsterAi.get());
    received(isDone);
  };
  Ask<RequestMonsterAi>({0, huntGroupID}, answer, exception);
}

void SingleGameRequests::RequestSingleGameMoppingUpTicket(
    int hunt_group, int count, Callback<bool, const std::shared_ptr<BattleResultData>&> received,
    RequestFailed exception) {
  const auto result = std::make_shared<BattleResultData>();
  result->Tbl_MonsterHunt = MonsterHunt::Find(hunt_group);
  if (!result->Tbl_MonsterHunt) return;
  // A deep copy keeps the player's state as it was before the tickets were used, even if the
  // tables change in place afterwards. The copy has to be made before asking.
  result->before_GameTables = Rpc::DeepCopy(*Global::DataManager()->GameDataTable());
  // Both lambdas share one result: the last fills it, the first hands it out, or null where the
  // request wasn't done. The drops go to rewardItemInfo here, not to dropitemids as at the end of
  // a battle.
  Ask<SingleGameMoppingUpTicket>(
      {{}, hunt_group, count}, [=](bool isDone) { received(isDone, isDone ? result : nullptr); }, exception,
      [result](const auto& out) {
        TakeRewards(*result, out);
        result->rewardItemInfo.Append(out.drop_list);
      });
}

void SingleGameRequests::RequestSingleGameEntryTicketReset(int hunt_group, Callback<bool> received,
                                                           RequestFailed exception) {
  // The row found is only tested; the request carries the number itself.
  if (MonsterHunt::Find(hunt_group)) Ask<SingleGameEntryTicketReset>({{}, hunt_group}, received, exception);
}

void SingleGameRequests::RequestSingleGameStageReward(int stage_reward_id, Callback<bool, int> received,
                                                      RequestFailed exception) {
  // The flag comes first here, then the id.
  Ask<SingleGameStageReward>({{}, stage_reward_id}, [=](bool isDone) { received(isDone, stage_reward_id); }, exception);
}

void SingleGameRequests::RequestHuntMissionRefresh(Callback<bool> received, RequestFailed exception) {
  Ask<HuntMissionRefresh>({}, received, exception);
}
