#pragma once
#include "network/BattleData.h"

struct BattleResultData;
namespace TBL::HuntTable {
struct MonsterHunt;
}

// Campaign stages, and the monsters' AI of all battles.
struct SingleGameRequests : BattleData {
  void RequestSingleGameStart(const std::shared_ptr<const TBL::HuntTable::MonsterHunt>& tbl_MonsterHunt,
                              Callback<bool> received, RequestFailed exception);
  // Adds the rewards to the battle's results. The time isn't sent.
  void RequestSingleGameEnd(int clear_time, std::shared_ptr<BattleResultData> battleResultData,
                            Callback<GameSlice::eErrorCode, bool> received, RequestFailed exception);
  // More monsters for the present battle.
  void RequestMonsterAiAsync(int huntGroupID, Callback<bool> received, RequestFailed exception);

  // Tickets win a cleared stage several times without a battle. Neither this nor the next one does anything for a stage
  // that doesn't exist: nobody hears.
  void RequestSingleGameMoppingUpTicket(int hunt_group, int count,
                                        Callback<bool, const std::shared_ptr<BattleResultData>&> received,
                                        RequestFailed exception);
  void RequestSingleGameEntryTicketReset(int hunt_group, Callback<bool> received, RequestFailed exception);
  void RequestSingleGameStageReward(int stage_reward_id, Callback<bool, int> received, RequestFailed exception);
  void RequestHuntMissionRefresh(Callback<bool> received, RequestFailed exception);
};
