/*
 * Feeds the badges with what a server may answer and checks which of them light up or go out. The
 * tables read by the fixture set the conditions, Change merges an answer into the player's state,
 * and the badges are asked afterwards or compared with those lit before. What the player has
 * looked at is saved for each character and keeps a badge dark until something newer turns up. The
 * last tests look at the locks on contents and at the rules behind the badges.
 */
#include "network/requests/CharacterRequests.h"
#include "player/ContentsManager.h"
#include "tests/player/BadgeTable.h"

#include <set>

using enum ContentsConditionsAttrib;

// The base class has booted the client and set its clock to Monday noon before these tables are
// read. Many limits sit right beside the test player: level 20 against 20 and 21, dates on the
// very second of the clock.
class BadgesTest : public BadgeTableTest {
 protected:
  BadgesTest() {
    // Hunt groups 11, 12 and 13 form a chain through Clear_ID, and 13 also asks for level 21.
    // Chapter 5 and local mission 1 wait for chapter 1, while chapter 6 and local mission 2 wait
    // for chapter 2, which the steps below never clear.
    ReadTables({
        {"ContentsManagerTable", R"({"ContentsManager": [
             {"Index": 1004, "OpenCondtionType": 2, "OpenCondtionValue": 21},
             {"Index": 1005, "DevLock": true},
             {"Index": 1007, "OpenCondtionType": 2, "OpenCondtionValue": 21},
             {"Index": 1012, "OpenCondtionType": 1, "OpenCondtionValue": 12},
             {"Index": 2001, "OpenCondtionType": 3, "OpenCondtionValue": 1},
             {"Index": 2002, "OpenCondtionType": 3, "OpenCondtionValue": 9},
             {"Index": 2003, "OpenCondtionType": 1, "OpenCondtionValue": 99}]})"},
        {"HuntTable", R"({"MonsterHunt": [
             {"HuntGroup": 11, "ChapterID": 1},
             {"HuntGroup": 12, "ChapterID": 1, "Hunt_SubType": 1, "Clear_ID": 11},
             {"HuntGroup": 13, "ChapterID": 1, "Hunt_SubType": 2, "Clear_ID": 12, "LimitLV": 21},
             {"HuntGroup": 21, "ChapterID": 2, "Clear_ID": 13},
             {"HuntGroup": 22, "ChapterID": 2},
             {"HuntGroup": 51, "ChapterID": 5, "Hunt_SubType": 1, "Hunt_Type": 1}],
           "ChapterInfo": [
             {"StarReward_ID": 101, "ChapterID": 1, "StarReward_NeedStar": 5},
             {"StarReward_ID": 501, "ChapterID": 5, "ChapterType": 1, "Clear_ChapterID": 1, "StarReward_NeedStar": 3},
             {"StarReward_ID": 502, "ChapterID": 5, "ChapterType": 1, "Clear_ChapterID": 1, "StarReward_NeedStar": 9},
             {"StarReward_ID": 601, "ChapterID": 6, "ChapterType": 1, "Clear_ChapterID": 2, "StarReward_NeedStar": 9}]})"},
        {"CompanionMissionTable", R"({"LocalMissionTime": [
             {"LocalMissionID": 1, "Clear_ChaterID": 1}, {"LocalMissionID": 2, "Clear_ChaterID": 2}]})"},
        {"MonsterAssaultTable", R"({"DailyDungeon": [
             {"DailyDungeon_ID": 1, "Limit_LV": 20, "Day_type": [false, true]},
             {"DailyDungeon_ID": 2, "Limit_LV": 21, "Day_type": [false, true]},
             {"DailyDungeon_ID": 3, "Limit_LV": 1, "Day_type": [true, false, true]}]})"},
        {"MissionTable", R"({"MissionReward": [
             {"ID": 1, "MissionCategory": 1, "NeedCount": 2}, {"ID": 2, "MissionCategory": 2, "NeedCount": 1}]})"},
        {"AchievementTable", R"({"Achievement": [
             {"Achievement_ID": 1, "AchievementGroup": 7, "Achievement_quantity": 10, "NextAchievement": 2},
             {"Achievement_ID": 2, "AchievementGroup": 7, "Achievement_quantity": 20}]})"},
        {"EventSystemTable", R"({"LevelReward": [{"ID": 1, "Level": 10}, {"ID": 2, "Level": 21}],
           "LoginReward": [{"ID": 5, "EventType_ID": 110}],
           "EventScheduler": [
             {"ID": 1100, "EventStartDay": "2027-01-01", "EventEndDay": "2027-03-01 12:00:00", "EventWeek": [0, 1]},
             {"ID": 1200, "EventStartDay": "2027-01-01", "EventEndDay": "2027-03-01 12:00:00", "EventWeek": [1]}]})"},
        {"GlobalWeightTable", R"({"GlobalWeightTable": [{"ID": 1, "Tag": "ReturnUser_CheckDay", "value": 7}]})"},
    });
    // The 5 is the ID of the login reward above; without it among the event ids the login badge
    // stays dark.
    Global::ContentsManager()->Event_id_list = {4, 5};
  }
};

// Each case signs in anew, but its steps build on each other, so their order matters. A third
// value in a step is what the player looks at after the check. For new_campaign that is 11, then
// 12 once 11 is cleared; clearing 12 leads to 13, which stays shut until the level grows to 21.
TEST_F(BadgesTest, EachIsLitAndClearedByItsData) {
  // One level more than the player begins with, enough for the limits of 21 in the tables. It
  // doesn't light new_dailyDungeon by itself: that badge follows only when m_t_daily_dungeon comes
  // in.
  constexpr std::string_view grows = R"({"m_t_character": {"character_id": 1, "level": 21}})";
  // Group 13 alone makes chapter 1 count as cleared, though 11 and 12 weren't reported. That opens
  // chapter 5 and local mission 1, the numbers looked at in those steps.
  constexpr std::string_view clears13 = R"({"m_t_dictionary_hunt_List": [{"hunt_group": 13}]})";
  // Star rewards add up the points of groups 12 and 13: 2 + 2 = 4 misses the 5 of reward 101, 2 +
  // 3 = 5 reaches it, and the 3 points of group 11 stay out. A local mission is complete and a
  // hidden shop still open in the very second of its expiry. Achievements move on when rewarded:
  // 19 passes the 10 of the first but not the 20 of the next. As numbers, 20270301 and 20270228
  // are 73 apart, so the login dates must be compared as days: 1 day stays below the limit of 7,
  // 22 February reaches it.
  Check({
      {new_campaign,
       {{"{}", true, 11},
        {"{}", false},
        {R"({"m_t_dictionary_hunt_List": [{"hunt_group": 11}]})", true, 12},
        {R"({"m_t_dictionary_hunt_List": [{"hunt_group": 12}]})", false},  // the next one needs level 21
        {grows, true}}},
      {new_campaign_hard, {{"{}", true, 4}, {"{}", false}, {clears13, true, 5}, {"{}", false}}},
      {new_campaign_exploration, {{"{}", true, 4}, {"{}", false}, {clears13, true, 1}, {"{}", false}}},
      {new_campaign_mission, {{"{}", false}, {grows, true, -1}, {"{}", false}}},
      {new_campaign_rank, {{grows, false}}},
      {campaign_normal_stagereward,
       {{R"({"m_t_dictionary_hunt_List": [{"hunt_group": 11, "clear_point": 3}, {"hunt_group": 12, "clear_point": 2},
                                          {"hunt_group": 13, "clear_point": 2}],
             "m_t_hunt_stage_reward_List": [{"reward_id": 7}]})",
         false},
        {R"({"m_t_dictionary_hunt_List": [{"hunt_group": 13, "clear_point": 3}],
             "m_t_hunt_stage_reward_List": [{"reward_id": 7}]})",
         true},
        {R"({"m_t_hunt_stage_reward_List": [{"reward_id": 101}]})", false}}},
      {campaign_hard_stagereward,
       {{R"({"m_t_dictionary_hunt_List": [{"hunt_group": 51, "clear_point": 3}],
             "m_t_hunt_stage_reward_List": [{"reward_id": 7}]})",
         true},
        {R"({"m_t_hunt_stage_reward_List": [{"reward_id": 501}]})", false}}},
      {campaign_exploration_complete,
       {{R"({"m_t_companion_local_mission_List": [{"mission_id": 1, "expire_date": "2027-03-01 12:00:01"}]})", false},
        {R"({"m_t_companion_local_mission_List": [{"mission_id": 1, "expire_date": "2027-03-01 12:00:00"}]})", true}}},
      {new_smithly,
       {{"{}", false}, {R"({"m_t_dictionary_hunt_List": [{"hunt_group": 12}]})", true, -1}, {"{}", false}}},
      {new_hiddenStore,
       {{R"({"m_t_hidden_shop": {"expire_date": "2027-03-01 12:00:00"}})", false},
        {R"({"m_t_hidden_shop": {"expire_date": "2027-03-01 12:00:00", "item_list": [{"id": 1}]}})", true, -1},
        {R"({"m_t_hidden_shop": {"expire_date": "2027-03-01 13:00:00", "item_list": [{"id": 1}]}})", false}}},
      {hiddenStore_notify,
       {{R"({"m_t_hidden_shop": {"expire_date": "2027-03-01 12:00:00", "item_list": [{"id": 1}]}})", true},
        {R"({"m_t_hidden_shop": {"expire_date": "2027-03-01 11:59:59", "item_list": [{"id": 1}]}})", false}}},
      {achievement_notify,
       {{R"({"m_t_achievement_List": [{"group_id": 7, "next_quantity": 9}]})", false},
        {R"({"m_t_achievement_List": [{"group_id": 7, "next_quantity": 19}]})", true},
        {R"({"m_t_achievement_reward_List": [{"id": 1}]})", false},
        {R"({"m_t_achievement_List": [{"group_id": 7, "next_quantity": 20}]})", true},
        {R"({"m_t_achievement_reward_List": [{"id": 2}]})", false}}},
      {contentsmission_DAILY,
       {{R"({"m_t_daily_mission_List": [{"id": 1, "objective_quantity": 3, "next_quantity": 2}, {"id": 2}]})", false},
        {R"({"m_t_daily_mission_List": [{"id": 1, "objective_quantity": 3, "next_quantity": 3}]})", true},
        {R"({"m_t_daily_mission_List": [{"id": 1, "is_reward": true}]})", false},
        {R"({"m_t_daily_mission_List": [{"id": 2, "is_reward": true}]})", true},  // the box for two missions
        {R"({"m_t_mission_reward_List": [{"category": 1, "ids": [1]}]})", false}}},
      {contentsmission_Weekly,
       {{R"({"m_t_weekly_mission_List": [{"id": 1, "is_reward": true}]})", true},
        {R"({"m_t_mission_reward_List": [{"category": 1, "ids": [2]}]})", false}}},
      {mail_notify,
       {{R"({"m_t_mail_box_List": [{"uid": 1, "is_open": true}, {"uid": 2}]})", true},
        {R"({"m_t_mail_box_List": [{"uid": 2, "is_open": true}]})", false}}},
      {new_mineAttack, {{R"({"m_t_infinite_dungeon": {}})", false}}},
      {mineAttackCollectGold,
       {{R"({"m_t_infinite_dungeon": {"clear_dungeon_id": 2}})", true},
        {R"({"m_t_infinite_dungeon": {"clear_dungeon_id": 2, "daily_reward": true}})", false},
        {R"({"m_t_infinite_dungeon": {"daily_reward": true, "invation_info": [{"dungeon_id": 1}]}})", true}}},
      {new_dailyDungeon, {{"{}", true, 1}, {grows, false}, {R"({"m_t_daily_dungeon": {}})", true, 2}, {"{}", false}}},
      {friendship_point_notify,
       {{R"({"m_t_friend_List": [{"uid": 1, "friendship_date": 20270301}, {"uid": 2, "friendship_date": 20270228}]})",
         true},
        {R"({"m_t_friend_List": [{"uid": 2, "friendship_date": 20270301}]})", false}}},
      {friendAccept_notify, {{"{}", false}, {R"({"m_t_friend_apply_List": [{"uid": 1}]})", true}}},
      {levelupEvent_notify,
       {{R"({"m_t_player": {}})", true},
        {R"({"m_t_player": {}, "m_t_event_system_level_up_reward_List": [{"index": 1}]})", false},
        {R"({"m_t_player": {}, "m_t_character": {"character_id": 1, "level": 21}})", true}}},
      // A player who took part yesterday isn't one who comes back, though the month has changed since.
      {loginEvent_notify,
       {{R"({"m_t_event_system_login_reward_List": [{"event_group_id": 10020, "user_type": 1, "reward_date": 20270228}]})",
         true},
        {R"({"m_t_event_system_login_reward_List": [{"event_group_id": 10020, "user_type": 1, "reward_date": 20270222}]})",
         false}}},
  });
}

// The event ids may arrive later than the player's state. The first call takes away the ids set by
// the fixture, so the login row lights nothing; after the second no other change comes, so the ids
// alone have to light the badge.
TEST_F(BadgesTest, RewardsOfTheLoginEventAreToldAfterThePlayersState) {
  Requests<CharacterRequests>().TakeEventIds({});
  SignIn();
  EXPECT_EQ(Change(R"({"m_t_event_system_login_reward_List": [{"event_group_id": 10020}]})"), Lines());
  Requests<CharacterRequests>().TakeEventIds({5});
  EXPECT_TRUE(Badges().GetContentsNotify(loginEvent_notify));
}

TEST_F(BadgesTest, WhatWasSeenStaysSeenAndBelongsToItsCharacter) {
  const std::string_view smithyIsOpen = R"({"m_t_dictionary_hunt_List": [{"hunt_group": 12}]})";
  SignIn();
  EXPECT_EQ(Change(smithyIsOpen), (Lines{"badge new_smithly lit"}));
  // The -1 stands where a badge has no particular thing to look at; it is saved like any other
  // number.
  Badges().SaveNewContentsCondition(new_smithly, -1);
  Badges().SaveNewContentsCondition(new_campaign, 12);
  Badges().SaveNewContentsCondition(new_campaign, 11);
  Badges().SaveNewContentsCondition(new_campaign, 11);
  // Numbers are kept in the order they were seen, each behind a comma, and the repeated 11 isn't
  // added again.
  EXPECT_EQ(Badges().LoadContentsOpenCondition(new_campaign), ",12,11");
  EXPECT_FALSE(Badges().GetContentsNotify(new_smithly));

  world.preferences = {};  // as after a restart
  SignIn();
  // With the preferences in memory gone, the badge can only stay dark if what was seen was also
  // stored. The key is made of nick name, character id and badge name, so character 2 of the same
  // player starts afresh below.
  EXPECT_EQ(Change(smithyIsOpen), Lines());
  EXPECT_EQ(world.preferences.Get<std::string>("Mina/1/new_smithly"), ",-1");
  SignIn(R"({"nick_name": "Mina", "m_t_character": {"character_id": 2, "level": 20}})");
  EXPECT_EQ(Change(smithyIsOpen), (Lines{"badge new_smithly lit"}));
}

TEST_F(BadgesTest, AnotherCharacterBeginsWithoutTheBadgesOfTheOneBefore) {
  SignIn();
  EXPECT_EQ(Change(R"({"m_t_mail_box_List": [{"uid": 1}], "m_t_friend_apply_List": [{"uid": 1}]})"),
            (Lines{"badge mail_notify lit", "badge friendAccept_notify lit"}));
  // The reset is done by hand, since SignIn would swallow the list of changed badges. That list
  // holds differences only: the mail is gone and its badge goes out, while the friend request
  // comes again and its badge stays lit without a line.
  Global::DataManager()->InitGameDataTables();
  EXPECT_EQ(Change(R"({"nick_name": "Ulf", "m_t_character": {"level": 20}, "m_t_friend_apply_List": [{"uid": 1}]})"),
            (Lines{"badge mail_notify cleared"}));
}

TEST_F(BadgesTest, OddDataKeepsNobodyFromHearingOfTheOthers) {
  int heard = 0;
  // The same callback object is used to connect and to disconnect.
  const Callback<> listener(root, [&heard] { ++heard; });
  Badges().ConnectNotifyhandler(listener);
  SignIn();
  // One merged answer is one call, however many badges it lights.
  EXPECT_EQ(heard, 1);
  // 20279999 is no date, since there is no month 99. The rule that reads it must not keep the mail
  // badge from lighting or the listener from being called.
  EXPECT_EQ(Change(R"({"m_t_mail_box_List": [{"uid": 1}], "m_t_event_system_login_reward_List": [
                         {"event_group_id": 10020, "user_type": 1, "reward_date": 20279999}]})"),
            (Lines{"badge mail_notify lit"}));
  EXPECT_EQ(heard, 2);
  Badges().DisConnectNotifyhandler(listener);
  // Looking at group 11 affects new_campaign, but the listener is no longer connected and the
  // count stays.
  Badges().SaveNewContentsCondition(new_campaign, 11);
  EXPECT_EQ(heard, 2);
}

TEST_F(BadgesTest, ContentsOpenByTheirConditions) {
  SignIn();
  const auto isOpen = [] {
    std::string text;
    // In the order of the signs: 1 has no row in the table, 1004 needs level 21, 1005 is locked by
    // DevLock, 1012 needs hunt group 12, 2001 needs chapter 1, and 2002 and 2003 name a chapter
    // and a hunt group that the hunt table doesn't have.
    for (const int content : {1, 1004, 1005, 1012, 2001, 2002, 2003}) {
      text += Badges().CheckContentsManager(content) ? '+' : '-';
    }
    return text;
  };
  Global::GameManager()->Setting()->buildConfig = BuildConfig::DEBUG;
  // Only 2001 differs between the two builds. Hunt group 12 is still asked for in a debug build,
  // so 1012 stays shut. Conditions on an unknown chapter or hunt group count as met, which keeps
  // 2002 and 2003 open in both.
  EXPECT_EQ(isOpen(), "+---+++");  // developers needn't clear chapters
  Global::GameManager()->Setting()->buildConfig = BuildConfig::RELEASE;
  EXPECT_EQ(isOpen(), "+----++");
  // Level 21 opens 1004, group 12 opens 1012 and group 13 completes chapter 1 for 2001. DevLock
  // gives way to none of this.
  Change(R"({"m_t_character": {"level": 21}, "m_t_dictionary_hunt_List": [{"hunt_group": 12}, {"hunt_group": 13}]})");
  EXPECT_EQ(isOpen(), "++-++++");
  // A content without a row is open only while the table has rows; with an empty table everything
  // is shut, even 1.
  ReadTables({{"ContentsManagerTable", "{}"}});
  EXPECT_EQ(isOpen(), "-------");
}

// Needs no booted client, as it reads only the rules and the type of the player's state.
TEST(BadgeRulesTest, TheyNameMembersOfThePlayersStateAndEachBadgeHasOneRule) {
  std::set<ContentsConditionsAttrib> badges;
  for (const BadgeRule& rule : BadgeRules()) {
    // insert tells whether the badge was new to the set, so one that appears in two rules, or
    // twice in one, fails here.
    for (const auto badge : rule.badges) EXPECT_TRUE(badges.insert(badge).second) << static_cast<int>(badge);
    for (const auto name : rule.tables) {
      // The rules name their tables by text, which the compiler can't check. A renamed member
      // would go unnoticed without this lookup.
      EXPECT_TRUE(FindMember(Database::game::GameTables().Class().type, name)) << name;
    }
  }
}
