/*
 * Checks rules that decide what a screen offers: opening hours, day and night, whether a hunt
 * stage can be played, and the option lines of an item. Each test puts small tables in place with
 * ReadTables, sets the clock or signs in a player where the rule needs it, and compares the
 * outcome. Later expectations in a test build on the state that earlier steps left behind.
 */
#include "player/OpeningHours.h"

#include "player/Item.h"
#include "player/MonsterHunt.h"
#include "tests/player/BadgeTable.h"

namespace {

class ScreenRulesTest : public BadgeTableTest {
 protected:
  static void SetNow(DateTime now) { Global::NetworkManager()->SetNow(now.Ticks()); }
  static std::string Hours(const std::optional<OpeningWindow>& window) {
    const auto text = [](DateTime time) {
      // Hours come as a decimal number, so 12:30 reads as 12.5.
      return fmt::format("{} {}", time.DayNumber(), time.TimeOfDay().TotalHours());
    };
    return window ? text(window->open) + " - " + text(window->close) : "closed";
  }
};

TEST_F(ScreenRulesTest, AContentIsOpenBetweenTheMinutesOfItsTable) {
  ReadTables({{"GlobalWeightTable", R"({"GlobalWeightTable": [
    {"ID": 1, "Tag": "DuelMatch_OpenTime1", "value": 11200}, {"ID": 2, "Tag": "DuelMatch_CloseTime1", "value": 1300},
    {"ID": 3, "Tag": "DuelMatch_OpenTime2", "value": 2300}, {"ID": 4, "Tag": "DuelMatch_CloseTime2", "value": 100},
    {"ID": 5, "Tag": "CompanionBattle_CheckTime", "value": 161230}]})"}});
  struct Case {
    int hour, minute;
    const char* open;
  };
  // Both ends are shut: at 12:00 and at 13:00 sharp the match is closed, and 12:01 is the first
  // open minute of the window from 12 to 13.
  for (const Case& test : {Case{12, 0, "closed"}, Case{12, 1, "20270301 12 - 20270301 13"}, Case{13, 0, "closed"},
                           Case{23, 30, "closed"}}) {  // a window over midnight never opens
    SetNow(DateTime(2027, 3, 1, test.hour, test.minute));
    EXPECT_EQ(Hours(IsDualMatchOpen()), test.open) << test.hour << ":" << test.minute;
  }
  // The week begins on Friday, 12:30.
  SetNow(DateTime(2027, 3, 5, 12, 29));
  // One minute before the change the past week still counts, so the window began seven days
  // earlier, on 26 February. At 12:30 sharp the new week is already open, unlike the duel above,
  // whose first minute is closed.
  EXPECT_EQ(Hours(IsCompanionMatchWeekOpen()), "20270226 12.5 - 20270305 12.5");
  SetNow(DateTime(2027, 3, 5, 12, 30));
  EXPECT_EQ(Hours(IsCompanionMatchWeekOpen()), "20270305 12.5 - 20270312 12.5");
}

TEST_F(ScreenRulesTest, DayAndNightChangeEveryThreeHours) {
  const auto at = [](DateTime now) {
    SetNow(now);
    const GameDay day = GameIsDayTime();
    return fmt::format("{} until {} {}", day.isDay ? "day" : "night", day.until.DayNumber(),
                       day.until.TimeOfDay().TotalHours());
  };
  // Counted in blocks of three hours from midnight, 14:59 lies in block 4 (12 to 15), 3:00 in
  // block 1 (3 to 6) and 23:30 in block 7, which ends on the next date. Here the even block is day
  // and the odd ones are night. At 3:00 sharp the new block has begun.
  EXPECT_EQ(at(DateTime(2027, 3, 1, 14, 59)), "day until 20270301 15");
  EXPECT_EQ(at(DateTime(2027, 3, 1, 3)), "night until 20270301 6");
  EXPECT_EQ(at(DateTime(2027, 3, 31, 23, 30)), "night until 20270401 0");
}

TEST_F(ScreenRulesTest, AStageSaysWhyItCantBePlayed) {
  using namespace UIExtension::Table::MonsterHunt;
  using enum HuntCondition;
  Global::GameManager()->Setting()->buildConfig = BuildConfig::RELEASE;
  ReadTables({{"HuntTable", R"({"ChapterInfo": [{"StarReward_ID": 1, "ChapterID": 1}],
    "MonsterHunt": [
      {"HuntGroup": 1, "ChapterID": 1, "Hunt_SubType": 1, "Need_Stamina": 5, "Entry_limitation": 3},
      {"HuntGroup": 2, "ChapterID": 1, "Hunt_SubType": 1, "Clear_ID": 1},
      {"HuntGroup": 3, "ChapterID": 1, "Hunt_SubType": 1, "LimitLV": 21},
      {"HuntGroup": 4, "ChapterID": 1, "Hunt_SubType": 0}]})"}});
  const auto ask = [](int stage) { return ConditionFunction::IsPlayable(*TBL::HuntTable::MonsterHunt::Find(stage)); };
  // Stamina of 5 just meets the need of stage 1. Stage 2 wants stage 1 cleared, which the hunt
  // list doesn't show; stage 3 wants level 21 and the player has 20; stage 4 has subtype 0 and was
  // cleared before.
  SignIn(R"({"nick_name": "Mina", "m_t_character": {"character_id": 1, "level": 20}, "m_t_stamina": {"point": 5},
             "m_t_dictionary_hunt_List": [{"hunt_group": 4}],
             "m_t_hunt_entry_List": [{"hunt_group": 1, "date": 20270228, "count": 3}]})");
  EXPECT_EQ(ask(1), Playable);  // yesterday's entries don't count
  EXPECT_EQ(ask(2), NoRelease);
  EXPECT_EQ(ask(3), LevleLimit);
  EXPECT_EQ(ask(4), OncePlayAble);
  Change(R"({"m_t_hunt_entry_List": [{"hunt_group": 1, "date": 20270301, "count": 3}]})");
  EXPECT_EQ(ask(1), EntryLimit);
  Change(R"({"m_t_stamina": {"point": 4}})");
  // The three entries of today are still used up, yet stamina is what gets reported: 4 is less
  // than 5, and that is checked before the entry limit.
  EXPECT_EQ(ask(1), LowStamina);
}

TEST_F(ScreenRulesTest, TheOptionsOfAnItemAreNamedByItsTags) {
  ReadTables({{"MessageTable", R"({"UIText": [{"ID": 160018, "Text": "Strength"}, {"ID": 160019, "Text": "Strength %"},
                                              {"ID": 160046, "Text": "Water attack"}]})"},
              {"ItemTable", R"({"Item": [{"Item_ID": 7, "primaryOption_Description": "Attack_Type",
                                         "RareOption_Description": "Strength_Absolute",
                                         "HeroOption_Description": "Strength_Percentage",
                                         "LegendOption_Description": "Luck"}],
    "ItemEnchant": [{"Index": 1, "Item_ID": 7, "Enchant_lv": 2, "Attack_Type": 3, "Base_Attack": 1200,
                     "Strength_Absolute": 15}]})"}});
  const auto item = TBL::ItemTable::Item::Find(7);
  std::string lines;
  for (const auto& option : UIExtension::Table::Item::Function::GetItemOptionEntitys(*item, 2, true)) {
    lines += fmt::format("{}: {}\n", option.title, option.valueText);
  }
  // The attack takes its name from Attack_Type and its number from Base_Attack. A column missing
  // from the row counts as 0, and a tag without a known name still gives a line, with an empty
  // title.
  EXPECT_EQ(lines, "Water attack: 1,200\nStrength: 15\nStrength %: 0%\n: 0\n");
  // There is no ItemEnchant row for grade 1, so there are no options at all.
  EXPECT_TRUE(UIExtension::Table::Item::Function::GetItemOptionEntitys(*item, 1, true).empty());
}

}  // namespace
