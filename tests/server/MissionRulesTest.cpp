/*
 * Checks how won stages feed daily and weekly missions, achievements and ranking rewards, how
 * tutorials follow each other, and that a second claim is refused. Progress comes from CountDuty
 * or from operations sent through Ask, and the counters are read back from the tables. Time passes
 * by building another Player with a later clock on the same tables and calling Settle on it.
 */
#include "protocol/Arena.h"
#include "protocol/Characters.h"
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/Quests.h"
#include "server/ComeFar.h"
#include "tests/server/RuleTest.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using enum GameSlice::eErrorCode;
using enum GameSlice::eDutiesType;
using enum GameSlice::eMissionCategoryType;

namespace {

constexpr int kThreeStages = 101, kTwentyStages = 201, kFirstChest = 11;

class MissionRules : public RuleTest {
 protected:
  MissionRules() {
    player.GiveExperience(1'000'000);
    player.Settle();
  }
  // The id must be in the list, as the iterator found is dereferenced at once.
  int Reached(const auto& missions, int id) const {
    return (*std::ranges::find(missions, id, [](const auto& mission) { return mission->id; }))->next_quantity;
  }
};

TEST_F(MissionRules, MissionsCountAndPayOnce) {
  player.CountDuty(DUTIES_CLEAR_CAMPAIGN_NORMAL, 2);
  EXPECT_EQ(Ask<MissionReward>({{}, MISSION_CATEGORY_DAILY, kThreeStages}), GAME_MISSION_NEXT_QUANTITY_SHORTAGE);
  player.CountDuty(DUTIES_CLEAR_CAMPAIGN_NORMAL, 2);
  // Four stages were counted: the daily mission stops at its goal of 3, while the weekly one goes
  // on to 4.
  EXPECT_EQ(Reached(tables->m_t_daily_mission_List, kThreeStages), 3);
  EXPECT_EQ(Reached(tables->m_t_weekly_mission_List, kTwentyStages), 4);
  EXPECT_EQ(Ask<MissionReward>({{}, MISSION_CATEGORY_DAILY, kThreeStages}), SUCCESS);
  EXPECT_EQ(Ask<MissionReward>({{}, MISSION_CATEGORY_DAILY, kThreeStages}), GAME_MISSION_REWARD_ALREADY);
  EXPECT_EQ(Ask<MissionProgressReward>({{}, kFirstChest}), GAME_MISSION_NEXT_QUANTITY_SHORTAGE);
  // One claimed mission was too few for the chest, so all are marked as claimed by hand.
  for (const auto& mission : tables->m_t_daily_mission_List) mission->is_reward = true;
  EXPECT_EQ(Ask<MissionProgressReward>({{}, kFirstChest}), SUCCESS);
  EXPECT_EQ(Ask<MissionProgressReward>({{}, kFirstChest}), GAME_MISSION_REWARD_ALREADY);
}

TEST_F(MissionRules, HardStagesCountTwice) {
  constexpr int kHardStages = 202, kTicket = 75001, kLast = 20205;
  WinStages(player, kLast);
  player.Give(kTicket, 2);
  for (const int stage : {10101, 20101}) EXPECT_EQ(Ask<SingleGameMoppingUpTicket>({{}, stage, 1}), SUCCESS);
  // Both tickets count here, and one of the two stages counts for kHardStages as well; WinStages
  // before them added nothing.
  EXPECT_EQ(Reached(tables->m_t_weekly_mission_List, kTwentyStages), 2);
  EXPECT_EQ(Reached(tables->m_t_weekly_mission_List, kHardStages), 1);
}

TEST_F(MissionRules, DaysAndWeeksBeginAnew) {
  const struct {
    DateTime when;
    int daily, weekly;
  } days[] = {{{2026, 12, 23, 23}, 3, 3},  // a Wednesday, as before
              {{2026, 12, 27, 12}, 0, 3},
              {{2026, 12, 28, 1}, 0, 0}};
  for (const auto& day : days) {
    // Tops the daily count up to 3: the rows add 3, 0 and 3, as the second finds what the first
    // one left.
    player.CountDuty(DUTIES_CLEAR_CAMPAIGN_NORMAL, 3 - Reached(tables->m_t_daily_mission_List, kThreeStages));
    // Set by hand, because counting alone would bring the twenty-stage mission to 6 on the third
    // row.
    for (const auto& mission : tables->m_t_weekly_mission_List) mission->next_quantity = 3;
    Player(data, random, *tables, day.when).Settle();
    EXPECT_EQ(Reached(tables->m_t_daily_mission_List, kThreeStages), day.daily);
    EXPECT_EQ(Reached(tables->m_t_weekly_mission_List, kTwentyStages), day.weekly);
  }
}

TEST_F(MissionRules, EachWeekPaysForThePlacesInTheRankings) {
  const DateTime thisWeek{2026, 12, 27, 12}, nextWeek{2026, 12, 28, 1};
  const std::size_t before = tables->m_t_mail_box_List.size();
  WinStages(player, 20205);
  tables->m_t_arena_dual_match->accum_lose_count = 1;
  // The new week brings two mails, and settling again in the same week brings no more.
  for (const auto& [when, mails] : {std::pair(thisWeek, 0), {nextWeek, 2}, {nextWeek, 2}}) {
    Player(data, random, *tables, when).Settle();
    EXPECT_EQ(tables->m_t_mail_box_List.size(), before + mails);
  }
}

TEST_F(MissionRules, AchievementsComeStepByStep) {
  constexpr int kTenStages = 201, kHundredStages = 202, kLevel5 = 301;
  player.CountDuty(DUTIES_CLEAR_CAMPAIGN_NORMAL, 100);
  // 100 stages are enough for it, as its success below shows, but the step before it must be
  // claimed first.
  EXPECT_EQ(Ask<AchievementReward>({{}, kHundredStages}), GAME_ACHIEVEMENT_NEXT_QUANTITY_SHORTAGE);
  for (const int step : {kTenStages, kHundredStages, kLevel5}) {
    EXPECT_EQ(Ask<AchievementReward>({{}, step}), SUCCESS);
    EXPECT_EQ(Ask<AchievementReward>({{}, step}), GAME_ACHIEVEMENT_REWARD_ALREADY);
  }
}

TEST_F(MissionRules, OneTutorialFollowsTheOther) {
  // Gives the first group in the list that isn't cleared, or 0 when there is none.
  const auto open = [this] {
    for (const auto& group : tables->m_t_tutorial->tutorial_list) {
      if (!group->tutorial_clear) return group->tutorial_id;
    }
    return 0;
  };
  EXPECT_EQ(open(), 0);  // the first is a battle
  for (const int group : {1, 2, 3}) {
    EXPECT_EQ(Ask<Tutorial>({{}, group}), SUCCESS);
    EXPECT_EQ(open(), group < 3 ? group + 1 : 0);
  }
}

}  // namespace
