/*
 * Starts quests, claims rewards for quests, missions, achievements and level-ups, and clears marks
 * of new items. Requests for a single quest, mission or reward capture its id and hand it back, so
 * a caller with several under way can tell the answers apart. The quest reward also compares the
 * character's level before and after.
 */
#include "network/requests/QuestRequests.h"

#include "network/Request.h"
#include "protocol/Characters.h"

using namespace GameSlice::GameServer;

// Gives 0 while there is no game state or no character, so callers needn't check the pointers.
static int CharacterLevel() {
  const auto& state = Global::DataManager()->GameDataTable();
  return state && state->m_t_character ? state->m_t_character->level : 0;
}

void QuestRequests::RequestQuestStart(int quest_id, Callback<int, bool> received, RequestFailed exception) {
  Ask<QuestStart>({{}, quest_id}, [=](bool isDone) { received(quest_id, isDone); }, exception);
}

void QuestRequests::RequestQuestReward(int quest_id, Callback<int, bool, bool> received, RequestFailed exception) {
  // levelBefore is read while the lambda is made, before the request goes out; the second
  // CharacterLevel() runs with the answer. With level 9 before and 10 after, the callback gets
  // (quest_id, true, true); a failure gives (quest_id, false, false).
  const auto answer = [=, levelBefore = CharacterLevel()](bool isDone) {
    received(quest_id, isDone && CharacterLevel() > levelBefore, isDone);
  };
  Ask<QuestReward>({{}, quest_id}, answer, exception);
}

void QuestRequests::RequestMissionRewardAsync(GameSlice::eMissionCategoryType missionCategoryType, int mission_id,
                                              Callback<int, bool> received, RequestFailed exception) {
  // Only mission_id comes back, so a caller that needs the category has to keep it.
  Ask<MissionReward>(
      {{}, missionCategoryType, mission_id}, [=](bool isDone) { received(mission_id, isDone); }, exception);
}

void QuestRequests::RequestMissionProgressRewardAsync(int mission_reward_id, Callback<int, bool> received,
                                                      RequestFailed exception) {
  Ask<MissionProgressReward>(
      {{}, mission_reward_id}, [=](bool isDone) { received(mission_reward_id, isDone); }, exception);
}

void QuestRequests::RequestAchievementReward(int achievement_id, Callback<int, bool> received,
                                             RequestFailed exception) {
  Ask<AchievementReward>({{}, achievement_id}, [=](bool isDone) { received(achievement_id, isDone); }, exception);
}

void QuestRequests::RequestLevelUpReward(int index, Callback<int, bool> received, RequestFailed exception) {
  Ask<EventSystemLevelUpReward>({{}, index}, [=](bool isDone) { received(index, isDone); }, exception);
}

void QuestRequests::RequestRemoveAlarmItem(std::vector<std::int64_t> copiedNotifiedItemUIDs, Callback<bool> received,
                                           RequestFailed exception) {
  Ask<AlarmItemRemove>({{}, copiedNotifiedItemUIDs}, received, exception);
}
