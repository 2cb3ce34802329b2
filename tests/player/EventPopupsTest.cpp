/*
 * Checks which popups the player gets after a change, in which order and how often. Screen stands
 * in for the real screens: it writes down each widget that is opened, with the number from its
 * data, and on closing asks the NotificationManager for the next one. Told sends a delta, lets the
 * manager look at it and hands over what was shown since the last call. With closesAtOnce the
 * whole queue runs through in one call, and without it a test closes each popup itself. Tutorials
 * don't open a widget here, so StartTutorial writes them into the same list.
 */
#include "protocol/Quests.h"
#include "tests/player/BadgeTable.h"

class EventPopupsTest : public BadgeTableTest {
 protected:
  struct Screen : Screens {
    // The global pointer has to go with the object. The screen is a member of the derived fixture,
    // so it is destroyed before the base class is torn down.
    ~Screen() override { Global::SetScreens(nullptr); }
    bool IsBusy() const override { return false; }
    bool IsOpen(std::string_view widget) const override { return open == widget; }
    void Open(std::string_view widget, const Value& data) override {
      open = widget;
      // Only the part after the first slash is kept. For a name without one, find gives npos, and
      // adding 1 wraps it to 0, which keeps the whole name.
      shown.push_back(std::string(widget.substr(widget.find('/') + 1)));
      if (const auto* quest = data.Get<std::shared_ptr<Database::game::t_quest>>()) Add((*quest)->id);
      if (const auto* news = data.Get<EventNotificationData>()) Add(static_cast<int>(news->type));
      if (const auto* item = data.Get<TrackingItemData>()) Add(item->itemid);
      // This has to come last. Close can open the next popup from within this call, and Add would
      // then put its number on the wrong entry.
      if (closesAtOnce) Close();
    }
    void Add(int number) { shown.back() += " " + std::to_string(number); }
    void Close() {
      // The name is cleared before the refresh, since the manager may ask IsOpen and would
      // otherwise find the old popup still there.
      open = "";
      Popups().EventNotifyRefresh();
    }

    Lines shown;
    std::string open;
    bool closesAtOnce = true;
  };

  EventPopupsTest() {
    ReadTables({
        {"QuestTable", R"({
             "QuestTable": [{"Quest_ID": 1}, {"Quest_ID": 2}, {"Quest_ID": 3, "Quest_type": 210},
                            {"Quest_ID": 4, "Need_lv": 21}, {"Quest_ID": 5, "QuestDialogueGroup": 5}],
             "QuestDialogue": [{"QuestDialogue_ID": 1}, {"QuestDialogue_ID": 2, "Dialogue_type": 101},
                               {"QuestDialogue_ID": 5, "QuestDialogueGroup": 5, "Dialogue_type": 101}]})"},
        {"CharacterTable", R"({"Character": [{"character_id": 1, "class_type": 2}]})"},
        {"ItemTable", R"({"Item": [{"Item_ID": 100}, {"Item_ID": 110}, {"Item_ID": 500}]})"},
        {"AchievementTable", R"({"Achievement": [
             {"Achievement_ID": 101, "AchievementGroup": 7, "Achievement_quantity": 10, "NextAchievement": 102},
             {"Achievement_ID": 102, "AchievementGroup": 7, "Achievement_quantity": 20}]})"},
    });
    // The screen and the tutorial callback are in place before the sign-in, because signing in
    // already runs EventNotify.
    Global::SetScreens(&screen);
    Popups().StartTutorial = {root, [this](int id) { screen.shown.push_back("tutorial " + std::to_string(id)); }};
    SignIn();
  }

  static NotificationManager& Popups() { return *Global::NotificationManager(); }

  // Another character, or the same one again.
  static void SignIn(
      std::string_view who = R"({"nick_name": "Mina", "m_t_character": {"character_id": 1, "level": 20}})") {
    BadgeTableTest::SignIn(who);
    // The manager sees the state at sign-in once, before a test changes anything, so level 20 is
    // what later levels are measured against.
    Popups().EventNotify();
  }

  // All that the player is told after a change.
  Lines Told(std::string_view delta) {
    Change(delta);
    Popups().EventNotify();
    // Taking the list empties it, so each call returns only what came after the one before.
    return std::exchange(screen.shown, {});
  }

  static void OpenPage(const std::string& path) { Popups().NotifyToEventHandler("OnPageTransitionNotify", {path}); }

  Screen screen;
};

TEST_F(EventPopupsTest, OnePopupFollowsTheOther) {
  // All the reasons for a popup arrive in one delta, and the popups stay open until the test
  // closes them. The tracked item is complete as well, with stacks of 2 and 1 for a target of 3,
  // but it has to wait until the end.
  screen.closesAtOnce = false;
  Popups().RegTrackingItemEvent({.itemid = 500, .targetcount = 3});
  EXPECT_EQ(Told(R"({"m_t_character": {"character_id": 1, "level": 21},
                     "m_t_tutorial": {"tutorial_list": [
                       {"tutorial_id": 1}, {"tutorial_id": 6, "tutorial_clear": true}, {"tutorial_id": 7}]},
                     "m_t_inventory_List": [{"item_uid": 1, "item_id": 500, "count": 2},
                                            {"item_uid": 2, "item_id": 500, "count": 1}],
                     "m_t_quest_List": [
                       {"id": 1, "is_next": true, "objective_quantity": [1], "next_quantity": [1]}, {"id": 2}],
                     "m_t_daily_mission_List": [{"id": 11, "objective_quantity": 1, "next_quantity": 1}],
                     "m_t_weekly_mission_List": [{"id": 11, "objective_quantity": 1, "next_quantity": 1}],
                     "m_t_achievement_List": [{"group_id": 7, "next_quantity": 10}]})"),
            Lines{"QuestWidget 2"});
  // The player takes the quest, and its popup is still open.
  EXPECT_EQ(Told(R"({"m_t_quest_List": [
                       {"id": 2, "is_next": true, "objective_quantity": [1], "next_quantity": [0]}]})"),
            Lines{});
  // Each close brings exactly one popup: the completed quest, then the daily mission, the weekly
  // mission and the achievement as 1, 2 and 3, then the level and last the tutorial. Tutorial 6 is
  // already cleared and is passed over.
  for (const char* next : {"QuestWidget 1", "EventNotificationWidget 1", "EventNotificationWidget 2",
                           "EventNotificationWidget 3", "LevelUpWidget", "tutorial 7"}) {
    screen.Close();
    EXPECT_EQ(std::exchange(screen.shown, {}), Lines{next});
  }
  EXPECT_TRUE(Global::IsTutorial_Ing);
  Global::GameManager()->Setting()->_disableQuest = true;
  // The running tutorial held back the popup for the tracked item, although no widget was open.
  // With the tutorial gone from the state it comes at once.
  EXPECT_EQ(Told(R"({"m_t_tutorial": {}})"), Lines{"ItemGetCompleteWidget 500"});
  EXPECT_FALSE(Global::IsTutorial_Ing);
  screen.Close();
  EXPECT_EQ(screen.shown, Lines{});
}

TEST_F(EventPopupsTest, AQuestThatThePlayerLeavesAloneDoesntComeAgainAtOnce) {
  screen.closesAtOnce = false;
  EXPECT_EQ(Told(R"({"m_t_quest_List": [{"id": 2}]})"), Lines{"QuestWidget 2"});
  EXPECT_EQ(Told("{}"), Lines{});
  // Quest 2 is still not taken when its popup closes, yet the refresh doesn't offer it again.
  screen.Close();
  EXPECT_EQ(screen.shown, Lines{});
}

// Too early, without a line for its start, and unknown.
TEST_F(EventPopupsTest, AQuestThatItsWindowWouldRefuseDoesntHoldUpTheOthers) {
  // Quest 4 needs level 21 and the player has 20, the only line in dialogue group 5 is of type
  // 101, and quest 9 has no row. Quest 2 comes last in the list and is still offered.
  EXPECT_EQ(Told(R"({"m_t_quest_List": [{"id": 4}, {"id": 5}, {"id": 9}, {"id": 2}]})"), Lines{"QuestWidget 2"});
}

TEST_F(EventPopupsTest, WhatCanBeCompletedIsToldOnce) {
  const std::string_view missions = R"({"m_t_daily_mission_List": [
      {"id": 11, "objective_quantity": 2, "next_quantity": 2}, {"id": 12, "objective_quantity": 2, "next_quantity": 2},
      {"id": 13, "objective_quantity": 2, "next_quantity": 1}]})";
  const Lines daily = {"EventNotificationWidget 1"}, achievement = {"EventNotificationWidget 3"};
  // Missions 11 and 12 are complete together and give one popup, and 13 gives another when it
  // reaches 2 of 2. A collected reward makes a mission forgotten, so the same ids are told again
  // later. Progress 19 is enough for achievement 101, which needs 10. After its reward 102 is next
  // and needs 20, so nothing comes until the progress gets there.
  const std::pair<std::string_view, Lines> steps[] = {
      {missions, daily},
      {"{}", {}},
      {R"({"m_t_daily_mission_List": [{"id": 13, "objective_quantity": 2, "next_quantity": 2}]})", daily},
      {R"({"m_t_daily_mission_List": [{"id": 11, "is_reward": true}]})", {}},
      {"{}", {}},
      {R"({"m_t_daily_mission_List": [{"id": 12, "is_reward": true}, {"id": 13, "is_reward": true}]})", {}},
      {missions, daily},  // on another day
      {R"({"m_t_achievement_List": [{"group_id": 7, "next_quantity": 19}]})", achievement},
      {R"({"m_t_achievement_reward_List": [{"id": 101}]})", {}},
      {R"({"m_t_achievement_List": [{"group_id": 7, "next_quantity": 20}]})", achievement},
  };
  for (const auto& [delta, told] : steps) EXPECT_EQ(Told(delta), told) << delta;

  // What was told outlasts the emptied preferences: 11 and 12 stay quiet after the sign-in.
  // Mission 13 is back at 1 of 2 and isn't in the stored list.
  world.preferences = {};  // as after a restart
  SignIn();
  EXPECT_EQ(Told(missions), Lines{});
  EXPECT_EQ(world.preferences.Get<std::string>("Mina/1/NOTIFY_DAILY"), R"([{"id":11},{"id":12}])");
  // What was told is kept under the player's name, so another name hears of the same missions
  // anew.
  SignIn(R"({"nick_name": "../Mina", "m_t_character": {"character_id": 1}})");
  EXPECT_EQ(Told(missions), daily);
}

TEST_F(EventPopupsTest, OnlyALevelThatRisesIsTold) {
  int reported = 0;
  world.thisDevice.platform = Platform::Android;
  // Counts the reports of a new level among the native calls. The empty value is the answer to
  // each call.
  world.native.call = [&](const NativeCall& call) {
    reported += std::ranges::count(call.arguments, NativeValue("USERINFO_STAGE_LEVEL_UP"));
    return NativeValue();
  };
  const Lines rises = {"LevelUpWidget"};
  EXPECT_EQ(Told(R"({"m_t_character": {"character_id": 1, "level": 21}})"), rises);
  EXPECT_EQ(Told("{}"), Lines{});
  // Going from Mina's 21 to Juno's 50 is a change of player and not a rise. Only 51 is, which
  // makes two reports in all.
  SignIn(R"({"nick_name": "Juno", "m_t_character": {"character_id": 2, "level": 50}})");
  EXPECT_EQ(Told("{}"), Lines{});
  EXPECT_EQ(Told(R"({"m_t_character": {"character_id": 2, "level": 51}})"), rises);
  EXPECT_EQ(reported, 2);
}

TEST_F(EventPopupsTest, AQuestIsCompletedByItsObjectives) {
  // An objective of 0 doesn't count, but a quest with nothing except zeros isn't complete either,
  // and a missing progress entry means not done. Quest 3 is of type 210 and the character of class
  // 2, so only its second entry is looked at: 0 of 0 is enough there, although the first stands at
  // 0 of 3.
  const std::pair<std::string_view, bool> quests[] = {
      {R"("id": 1, "objective_quantity": [5, 0], "next_quantity": [5, 0])", true},
      {R"("id": 1, "objective_quantity": [5, 3], "next_quantity": [5, 2])", false},
      {R"("id": 1, "objective_quantity": [0, 0], "next_quantity": [0, 0])", false},
      {R"("id": 1, "objective_quantity": [1, 1], "next_quantity": [1])", false},
      {R"("id": 9, "objective_quantity": [1], "next_quantity": [1])", false},  // the tables don't know it
      {R"("id": 1, "objective_quantity": [1], "next_quantity": [1], "is_reward": true)", false},
      // Only the objective of the character's class counts, here the second.
      {R"("id": 3, "objective_quantity": [3, 0], "next_quantity": [0, 0])", true},
      {R"("id": 3, "objective_quantity": [3, 3], "next_quantity": [3, 2])", false},
      {R"("id": 3, "objective_quantity": [3], "next_quantity": [3])", false},
  };
  for (const auto& [quest, isDone] : quests) {
    SignIn();
    // The quests are all marked as taken with is_next. One that isn't would be offered in a popup
    // of its own, and an unfinished quest would look complete.
    EXPECT_EQ(!Told(fmt::format(R"({{"m_t_quest_List": [{{"is_next": true, {}}}]}})", quest)).empty(), isDone) << quest;
  }
}

TEST_F(EventPopupsTest, AnItemIsTrackedWhileThePlayerLooksForIt) {
  constexpr int stage = 4, smithy = 15, shop = 20;
  const std::tuple<int, const char*, bool> pages[] = {
      {stage, "CampaignPage", true}, {stage, "IngameBattlePage", true}, {stage, "CampaignResultSettlePage", true},
      {stage, "SmithyPage", false},  {smithy, "SmithyPage", true},      {smithy, "CampaignPage", false},
      {shop, "CampaignPage", false},
  };
  for (const auto& [source, page, stays] : pages) {
    Popups().RegTrackingItemEvent({.itemid = 500, .targetcount = 1, .dropLocationType = source});
    OpenPage(page);
    EXPECT_EQ(Popups().TrackedItem() != nullptr, stays) << source << " " << page;
  }

  // All in one frame: the first is replaced, and the page that ends it doesn't end the second.
  Popups().RegTrackingItemEvent({.itemid = 500, .targetcount = 1, .dropLocationType = smithy});
  // CampaignPage would end the tracking for the smithy, as the table above shows, but that one has
  // just been replaced by one for a stage.
  Popups().RegTrackingItemEvent({.itemid = 100, .targetcount = 5000, .dropLocationType = stage});
  OpenPage("CampaignPage");
  // Item 100 is counted by the player's gold and not in the bag, so 4999 is one short of the
  // target.
  EXPECT_EQ(Told(R"({"m_t_player": {"gold": 4999}})"), Lines{});
  EXPECT_EQ(Told(R"({"m_t_player": {"gold": 5000}})"), Lines{"ItemGetCompleteWidget 100"});
  OpenPage("LobbyPage");
  EXPECT_EQ(Told("{}"), Lines{});
  world.RunFrame(0.1);
  EXPECT_EQ(Popups().RootObject()->ChildCount(), 0u);

  Popups().RegTrackingItemEvent({.itemid = 110, .targetcount = 30, .dropLocationType = stage});
  // Item 110 is counted by cash and bonus cash together, 10 and 20 for a target of 30.
  EXPECT_EQ(Told(R"({"m_t_player": {"cash": 10, "bonus_cash": 20}})"), Lines{"ItemGetCompleteWidget 110"});
  Popups().RegTrackingItemEvent({.itemid = 500, .targetcount = 1, .dropLocationType = stage});  // a design
  EXPECT_EQ(Told(R"({"m_t_design_scroll_List": [{"item_id": 500}]})"), Lines{"ItemGetCompleteWidget 500"});
  SignIn();
  EXPECT_EQ(Popups().TrackedItem(), nullptr);
}
