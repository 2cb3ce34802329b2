#pragma once
#include "network/RequestTypes.h"

namespace GameSlice {
enum class eMissionCategoryType : std::int32_t;
}

// Quests, missions, achievements, rewards, marks of new things and the shared storage. Most hand back the id they were
// called with.
struct QuestRequests {
  void RequestQuestStart(int quest_id, Callback<int, bool> received, RequestFailed exception);
  // Tells first whether the reward has raised the character's level, then whether there was one.
  void RequestQuestReward(int quest_id, Callback<int, bool, bool> received, RequestFailed exception);
  void RequestMissionRewardAsync(GameSlice::eMissionCategoryType missionCategoryType, int mission_id,
                                 Callback<int, bool> received, RequestFailed exception);
  void RequestMissionProgressRewardAsync(int mission_reward_id, Callback<int, bool> received, RequestFailed exception);
  void RequestAchievementReward(int achievement_id, Callback<int, bool> received, RequestFailed exception);
  void RequestLevelUpReward(int index, Callback<int, bool> received, RequestFailed exception);

  // Items that the player has seen are no longer new.
  void RequestRemoveAlarmItem(std::vector<std::int64_t> copiedNotifiedItemUIDs, Callback<bool> received,
                              RequestFailed exception);

  // The game server has no operations for these: they do nothing and never answer.
  void RequestUpdateAlarmItem(Callback<bool>, RequestFailed) {}
  void RequestSharingStorage(int /*lui*/, Callback<bool>, RequestFailed) {}
  void RequestSharingStorageToInventory(std::int64_t /*sharing_uid*/, int /*to_count*/, Callback<int, int, bool>,
                                        RequestFailed) {}
  void RequestInventoryToSharingStorage(std::int64_t /*item_uid*/, int /*to_count*/, Callback<int, int, bool>,
                                        RequestFailed) {}
  void RequestSharingStorageInventoryExpansion(Callback<bool>, RequestFailed) {}
};
