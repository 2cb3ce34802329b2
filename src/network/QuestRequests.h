#pragma once
#include "network/RequestTypes.h"

// Quests, missions, achievements, rewards, marks of new things and the shared storage.
struct QuestRequests {
  // Items that the player has seen are no longer new.
  void RequestRemoveAlarmItem(std::vector<std::int64_t> copiedNotifiedItemUIDs, Callback<bool> received,
                              RequestFailed exception);
};
