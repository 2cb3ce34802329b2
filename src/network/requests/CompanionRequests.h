#pragma once
#include "network/RequestTypes.h"

namespace GameSlice {
struct RewardItem;
}

// Companions: their growth and equipment, the groups they fight in, and the missions they go on alone.
struct CompanionRequests {
  void RequestCompanionSummon(int summon_companion_character_id, Callback<bool> received, RequestFailed exception);
  void RequestCompanionUpGrade(int character_id, Callback<int, bool> received, RequestFailed exception);
  void RequestCompanionEvolutionGrade(int character_id, Callback<bool> received, RequestFailed exception);

  void RequestCompanionEquipGem(int characterid, int socketIndex, std::int64_t item_uid, Callback<bool> received,
                                RequestFailed exception);
  void RequestCompanionRemoveGem(int characterid, int socketIndex, Callback<bool> received, RequestFailed exception);
  void RequestCompanionEquipItem(int character_id, int equip_index, Callback<int, int, bool> received,
                                 RequestFailed exception);

  void RequestCompanionHuntGroup(std::vector<int> selected_Companion_ids, Callback<bool> received,
                                 RequestFailed exception);
  void RequestCompanionRaidGroup(std::int64_t roomindex, std::vector<int> selected_Companion_ids,
                                 Callback<bool> received, RequestFailed exception);

  void RequestCompanionLocalMissionStart(std::int16_t localMissionid, std::vector<int> characterIDs,
                                         Callback<bool> received, RequestFailed exception);
  // Ends in `exception`: the game server can't do it.
  void RequestCompanionLocalMissionCancel(std::int16_t localMissionType, Callback<bool> received,
                                          RequestFailed exception);
  // Tells the gold, the drop groups and the items that the mission has brought; the gold is -1 where it failed.
  using RewardItems = List<std::shared_ptr<GameSlice::RewardItem>>;
  void RequestCompanionLocalMissionDone(std::int16_t missionid, std::vector<int> characterIDs,
                                        bool completedImmediately,
                                        Callback<bool, int, const List<int>&, const RewardItems&> received,
                                        RequestFailed exception);
};
