/*
 * Checks quest, mission, achievement, level and alarm requests. The table covers what each sends
 * and tells; a quest reward also tells whether a new level came, between the quest and the result.
 * The second test lets the first try bring the level and the second one the success. The last test
 * calls requests that end at once in the client, where neither callback is told.
 */
#include "protocol/Characters.h"
#include "protocol/ContentTypes.h"
#include "tests/network/RequestTable.h"

using QuestRequestsTest = RequestTableTest;

TEST_F(QuestRequestsTest, EachAsksForWhatItIsNamedAfter) {
  Check({
      {[](auto& network, auto hear) { network.RequestQuestStart(7, hear, hear); }, "QuestStart 7", "7, true",
       "7, false"},
      {[](auto& network, auto hear) { network.RequestQuestReward(7, hear, hear); }, "QuestReward 7", "7, false, true",
       "7, false, false"},
      {[](auto& network, auto hear) {
         network.RequestMissionRewardAsync(GameSlice::eMissionCategoryType::MISSION_CATEGORY_WEEKLY, 7, hear, hear);
       },
       "MissionReward MISSION_CATEGORY_WEEKLY 7", "7, true", "7, false"},
      {[](auto& network, auto hear) { network.RequestMissionProgressRewardAsync(7, hear, hear); },
       "MissionProgressReward 7", "7, true", "7, false"},
      {[](auto& network, auto hear) { network.RequestAchievementReward(7, hear, hear); }, "AchievementReward 7",
       "7, true", "7, false"},
      {[](auto& network, auto hear) { network.RequestLevelUpReward(7, hear, hear); }, "EventSystemLevelUpReward 7",
       "7, true", "7, false"},
      {[](auto& network, auto hear) { network.RequestRemoveAlarmItem({1LL << 40, 7, 7}, hear, hear); },
       "AlarmItemRemove [1099511627776,7,7]", "true", "false"},
  });
}

// Also when the new level came with an answer after which the request was sent again.
TEST_F(QuestRequestsTest, AQuestRewardTellsOfANewLevel) {
  Global::DataManager()->InitGameDataTables();
  std::atomic<int> tries = 0;
  server.On<GameSlice::GameServer::QuestReward>([&](const auto&) {
    auto out = StandInServer::Success<GameSlice::GameServer::QuestReward>();
    // The second try brings plain success without a character, so the level must be remembered
    // from the first.
    if (++tries > 1) return out;
    out.game_tables = std::make_shared<DataManager::GameTables>();
    out.game_tables->m_t_character = std::make_shared<Database::game::t_character>();
    out.game_tables->m_t_character->eflag = InternalBase::eDirtyFlag::CHANGE;
    out.game_tables->m_t_character->level = 2;
    // This code makes the client send the request again, yet the tables that came with it count.
    out.ret = GameSlice::eErrorCode::GAME_DATA_RELOAD;
    return out;
  });
  const Hear hear(root, heard);
  requests->RequestQuestReward(7, hear, hear);
  Wait();
  // The middle true is the new level, the last one the result of the second try.
  EXPECT_EQ(heard, Lines{"7, true, true"});
}

TEST_F(QuestRequestsTest, WhatTheServerLacksIsNotAsked) {
  const Hear hear(root, heard);
  requests->RequestUpdateAlarmItem(hear, hear);
  requests->RequestSharingStorage(1, hear, hear);
  requests->RequestSharingStorageToInventory(1, 1, hear, hear);
  requests->RequestInventoryToSharingStorage(1, 1, hear, hear);
  requests->RequestSharingStorageInventoryExpansion(hear, hear);
  // Nothing is on its way, so no answer can come later and the empty list is final.
  EXPECT_FALSE(network->IsNotworkProcessing());
  EXPECT_EQ(heard, Lines());
}
