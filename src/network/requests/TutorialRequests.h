#pragma once
#include "network/RequestTypes.h"

namespace Database::game {
struct GameTables;
}

// The introduction, and choices during a battle.
struct TutorialRequests {
  // A group of steps is finished, or skipped.
  void RequestTutorialUpdateState(int tutorial_id, bool isSkip, Callback<int, bool> received, RequestFailed exception);
  // The items that the player takes into a battle; 0 is an empty place.
  void RequestIngameItmeUseSelectAsync(List<int> use_item_ids, Callback<bool> received, RequestFailed exception);

  // The game server has no operation for these.
  void RequestCompanionCampaignMissionStart(int huntGroup, List<int> characterIDs,
                                            Callback<int, const List<int>&, bool> received, RequestFailed exception);
  void RequestCompanionCampaignMissionEnd(
      int huntGroup, bool completedImmediately,
      Callback<const List<int>&, const std::shared_ptr<Database::game::GameTables>&, bool> received,
      RequestFailed exception);
  void RequestCompanionCampaignMissionCancel(int huntGroup, Callback<int, bool> received, RequestFailed exception);
};
