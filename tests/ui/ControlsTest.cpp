/*
 * Tests the controls that screens are built of: locked and tabbed buttons, a list that reuses its
 * rows, sliders, reward lists, the experience gauge and stacked panels. A control either comes
 * from a layout through Open or is put together by hand from scene objects, with its fields filled
 * before it is first used. Clicks, direct calls and world frames then drive it, and callbacks
 * gather what it reports in local variables for the checks. Where game data is needed, the tables
 * are read before a player signs in or a row is looked up.
 */
#include "tables/ContentsManagerTable.h"
#include "tables/LevelTable.h"
#include "tests/ui/ScreenTest.h"
#include "ui/UIExtension.h"
#include "ui/controls/ContentsSlider.h"
#include "ui/controls/SliderUIModule.h"
#include "ui/controls/TabButtons.h"
#include "ui/icons/CharacterExpGauge.h"
#include "ui/lists/ScrollList.h"
#include "ui/messages/PopupWidget.h"
#include "ui/rewards/RewardItemElement.h"
#include "ui/rewards/Rewards.h"

namespace {

class MailElement : public DynamicListElement {
 public:
  Ref<Text> title;
  static ComponentParts Parts() {
    static constexpr Member fields[] = {MEMBER(MailElement, title)};
    return {fields, {}};
  }
};
class MailGrid : public DynamicListGrid {
 public:
  // Does nothing when a mark is taken away, so a plain number comes back only through OnAddItem.
  // For entry 3 to read "[3]", this has to run after OnAddItem has written "3".
  void Mark(const Ref<DynamicListElement>& element, bool isChosen) override {
    if (isChosen) SetText(CastTo<MailElement>(element)->title, fmt::format("[{}]", element->SeqNumber));
  }
  void OnAddItem(const Ref<DynamicListElement>& element, int index) override {
    SetText(CastTo<MailElement>(element)->title, std::to_string(index));
  }
};

class ControlsTest : public ScreenTest {
 protected:
  ControlsTest()
      : ScreenTest({{"MailElement", "MailElement: row x90\n  title: text"},
                    {"MailGrid", "MailGrid: list h=400 gap=10\n  MailElement"}}) {
    StandIn<MailElement, DynamicListElement>("MailElement");
    StandIn<MailGrid, DynamicListGrid>("MailGrid");
  }
  // One of the layouts, in a room of its own.
  template <class T>
  Ref<T> Open(std::string_view name) {
    return UI().Screens.Load(name, ScreenMaker::MakeRoom("Canvas", nullptr))->template Get<T>();
  }
  Ref<ButtonUIModule> MakeButton() {
    const Ref<SceneObject> object = SceneObject::Create("Button");
    object->Add<Button>();
    return object->Add<ButtonUIModule>();
  }
};

TEST_F(ControlsTest, ALockedButtonSaysWhatOpensIt) {
  ReadTables({"ContentsManagerTable", "MessageTable", "HuntTable"});
  auto& player = SignIn(1);
  const Ref<ButtonUIModule> button = MakeButton();
  int clicks = 0;
  // Binding is a step of its own because it is done twice, before and after the level is raised.
  // The test therefore does not tell whether a button bound earlier would notice the new level.
  const auto bind = [&] { button->SetButtonAction(true, {button, [&] { ++clicks; }}); };
  button->_contentsManagerIndex = 1008;
  // Taken from the table, so the test follows the data when the required level changes.
  const int level = TBL::ContentsManagerTable::ContentsManager::Find(1008)->OpenCondtionValue;
  bind();
  button->_button->Click();
  EXPECT_NE(Toast().find(std::to_string(level)), std::string::npos) << Toast();
  // The count is checked only after four more frames, so an action that came late would be noticed
  // too.
  for (int second = 0; second < 4; ++second) world.RunFrame(1);
  EXPECT_EQ(clicks, 0);
  player.m_t_character->level = static_cast<std::int16_t>(level);
  bind();
  button->_button->Click();
  EXPECT_EQ(clicks, 1);
}

// Selecting tab 1 twice reports it once, and a click on the first button then reports 0, which
// gives {1, 0}. Select and a click on a bound button end in the same callback.
TEST_F(ControlsTest, ATabIsChosenOnceAndAClickDuringAClickIsDropped) {
  std::vector<Ref<ButtonUIModule>> buttons = {MakeButton(), MakeButton(), MakeButton()};
  std::vector<int> chosen;
  TabButtons tabs;
  tabs.Bind(buttons, {root, [&](int index) { chosen.push_back(index); }});
  tabs.Select(1);
  tabs.Select(1);
  buttons[0]->_button->Click();
  EXPECT_EQ(chosen, (std::vector{1, 0}));

  int clicks = 0;
  const CustomButton button{buttons[2]};
  // The handler clicks its own button again while the outer click is still running. Both inner
  // clicks must be dropped, which leaves the count at 1. The second one checks that dropping the
  // first has not lifted the block too early.
  button.Set({root, [&] {
                if (++clicks < 5) buttons[2]->_button->Click();
                buttons[2]->_button->Click();
              }});
  buttons[2]->_button->Click();
  EXPECT_EQ(clicks, 1);
}

TEST_F(ControlsTest, OnlyWhatCanBeSeenOfALongListIsMade) {
  const Ref<MailGrid> list = Open<MailGrid>("MailGrid");
  const auto shown = [&] {
    std::vector<std::string> titles;
    for (const auto& element : list->Host()->GetAllBelow<MailElement>()) titles.push_back(element->title->text);
    // Elements are reused, so their order in the scene need not be the order of the entries. The
    // sort goes by text, which puts "[3]" behind the digits.
    std::ranges::sort(titles);
    return titles;
  };
  list->SetContents(1000);
  EXPECT_EQ(shown(), (Lines{"0", "1", "2", "3", "4"}));  // the last one in part
  list->MoveToGrid(500);
  EXPECT_EQ(shown(), (Lines{"500", "501", "502", "503", "504"}));
  // Ten different entries have been on view by now, 0 to 4 and 500 to 504. No more than six
  // children means that the elements of the first place were used again for the second.
  EXPECT_LE(list->Host()->ChildCount(), 6u);
  // Entry 3 is out of sight here, so the list has to remember the choice and mark the entry when
  // it scrolls back into view.
  list->Choose(3);
  list->MoveToGrid(0);
  EXPECT_EQ(shown(), (Lines{"0", "1", "2", "4", "[3]"}));  // whichever element shows it now
  list->SetContents(2);
  EXPECT_EQ(shown(), (Lines{"0", "1"}));
  list->AddContents(1);
  EXPECT_EQ(shown(), (Lines{"0", "1", "2"}));
  list->ClearGrid();
  EXPECT_EQ(shown(), Lines{});
}

TEST_F(ControlsTest, LayoutsSpeakThePlayersLanguage) {
  using enum GameSlice::eLangs;
  // The first pair is spelled out because it fixes the element type, which the bare braces after
  // it cannot do. The language is set before the popup is loaded, and each round loads a new one,
  // so nothing is tested about popups that are already open.
  for (const auto& [language, text] : {std::pair{KOR, "확인"}, {ENG, "OK"}, {CHN, "确定"}}) {
    Global::DataManager()->SetLanguage(language);
    const Ref<PopupWidget> popup = Open<PopupWidget>("PopupWidget");
    EXPECT_EQ(popup->ButtonList[0]._buttonUIModule->Host()->Get<Text>()->text, text);
  }
}

TEST_F(ControlsTest, AnElementCallsActionsOfItsPanelByName) {
  UIModuleAction actions;
  std::string told;
  actions.ConnectAction("OnSell", Callback<int, std::string>(root, [&](int id, const std::string& name) {
                          told += fmt::format("{} {}", id, name);
                        }));
  actions.ConnectAction("OnSell", Callback<>(root, [&] { told += "another"; }));  // the first one stays
  // The action takes a number and a name. The second list is one argument short and "OnBuy" has no
  // action, so both calls must pass without effect. As the actions append to the same string, any
  // extra call would show in it.
  const Value right[] = {7, "sword"}, wrong[] = {7};
  actions.MessageCallback("OnSell", right);
  actions.MessageCallback("OnSell", wrong);
  actions.MessageCallback("OnBuy", right);
  EXPECT_EQ(told, "7 sword");
}

TEST_F(ControlsTest, ASliderTellsItsFirstValueToo) {
  const Ref<SliderUIModule> slider = SceneObject::Create("Slider")->Add<SliderUIModule>();
  slider->Host()->Add<Box>();
  slider->_slider = slider->Host()->Add<Slider>();
  slider->_plusButtonUIModule = MakeButton();
  slider->_minusButtonUIModule = MakeButton();
  std::vector<float> heard;
  // Set is called several times on one slider. A callback left over from an earlier call would put
  // its values into the list twice.
  const auto open = [&](int max, float first) {
    slider->Set(max, {root, [&](float value) { heard.push_back(value); }}, first);
  };
  open(3, 1);
  // From 1 with a maximum of 3, five clicks on plus report only 2 and 3, since a click at the
  // limit is silent. The minus click then reports 2.
  for (int i = 0; i < 5; ++i) slider->_plusButtonUIModule->_button->Click();
  slider->_minusButtonUIModule->_button->Click();
  EXPECT_EQ(heard, (std::vector<float>{1, 2, 3, 2}));
  heard.clear();
  open(5, 2);
  open(0, 1);
  slider->_plusButtonUIModule->_button->Click();
  EXPECT_EQ(heard, (std::vector<float>{2, 1}));
}

TEST_F(ControlsTest, TheSameRewardsAddUpButForThoseOutOfBoxes) {
  ReadTables({"ItemTable"});
  using enum eRewardItemType;
  RewardItemCollection rewards;
  rewards.AddRewards({.gold = 3'000'000'000, .exp = 5}, {}, HuntReward, 2);
  // Gold adds up to 6'000'000'000, more than 32 bits can hold, so quantities have to stay 64 bits
  // wide all the way.
  rewards.Additem(kGoldItem, 3'000'000'000);
  rewards.Additem(200, 1, RandomBoxReward);
  rewards.Additem(200, 1, RandomBoxReward);
  // The two rewards out of boxes stay apart as 1 and 1, but this plain one joins one of them: 1 +
  // 3 = 4, and the other stays 1. The negative id after it adds no entry.
  rewards.Additem(200, 3);
  rewards.Additem(-5, 1);
  std::vector<std::int64_t> quantities;
  for (const RewardItemEntity& each : rewards.GetList()) quantities.push_back(each.Quantity);
  EXPECT_EQ(quantities, (std::vector<std::int64_t>{6'000'000'000, 5, 4, 1}));

  UI().ShowRewards("Well done!", std::make_shared<RewardItemCollection>(rewards));
  const auto popup = Pages().GetWidget<RewardCompleteWidget>("Widgets/RewardCompleteWidget");
  ASSERT_TRUE(popup);
  EXPECT_EQ(popup->_rewardUIModule->Elements().size(), 4u);
  EXPECT_EQ(popup->_rewardUIModule->Elements()[0]->ItemCounttext->text, "6,000,000,000");
  for (int i = 0; i < 2; ++i) world.RunFrame(1);
  UI().ShowRewards("Again!", std::make_shared<RewardItemCollection>(rewards));  // its three seconds begin anew
  // 2.4 seconds after the second call, but 4.4 after the first, so the popup would be gone if the
  // first count were still running. The next three frames bring it to 3.3 seconds, past the limit.
  for (int i = 0; i < 8; ++i) world.RunFrame(0.3);
  EXPECT_TRUE(popup->IsActive);
  for (int i = 0; i < 3; ++i) world.RunFrame(0.3);
  EXPECT_FALSE(popup->IsActive);
}

TEST_F(ControlsTest, ARaidMonsterPromisesWhatItsRaidsGive) {
  ReadTables({"ItemTable", "GuildRaidTable", "MonsterTable"});
  // The way leads from a raid to its monster, and GetRewardCollection has to find the way back
  // from the monster to the raid's default rewards.
  const auto raid = TBL::GuildRaidTable::GuildRaidTable::All().front();
  const auto rewards = GetRewardCollection(*TBL::MonsterTable::Monster::Find(raid->MonsterID));
  for (const int item : raid->DefaultReward) {
    ASSERT_TRUE(rewards.GetItem(item)) << item;
    EXPECT_EQ(rewards.GetItem(item)->Quantity, 1);
  }
}

TEST_F(ControlsTest, AchievementsAlsoPromiseItemsWithoutAnAmount) {
  ReadTables({"ItemTable"});
  TBL::AchievementTable::Achievement achievement;
  TBL::QuestTable::QuestTable quest;
  // Both rows are made in memory with the same item and their amounts left unset, so the different
  // answers come from the kind of row alone.
  achievement.Reward_item[0] = quest.Reward_item[0] = 200;
  EXPECT_TRUE(GetRewardCollection(achievement).GetItem(200));
  EXPECT_FALSE(GetRewardCollection(quest).GetItem(200));
}

TEST_F(ControlsTest, ExperienceFillsInOverTheBorderOfALevel) {
  ReadTables({"LevelTable", "CharacterTable"});
  auto& player = SignIn(2);
  const auto first = TBL::LevelTable::Character::FindIf([](const auto& row) { return row.character_id == 1; });
  // The player is 10 points past the border, and the gauge is told of a gain of 20. It therefore
  // starts 10 points short of the border, nearly full, and ends a little way into the next level
  // with the level-up image shown.
  player.m_t_character->exp = first->MaxExp + 10;
  const Ref<CharacterExpGauge> gauge = SceneObject::Create("Gauge")->Add<CharacterExpGauge>();
  gauge->_expGaugeImage = gauge->Host()->Add<Image>();
  gauge->_levelUpImage = SceneObject::Create("LevelUp");
  gauge->Set(1, 20);
  EXPECT_FALSE(gauge->_levelUpImage->IsActiveSelf());
  EXPECT_GT(gauge->_expGaugeImage->fillAmount, 0.5f);
  for (int i = 0; i < 6; ++i) world.RunFrame(0.02);
  EXPECT_TRUE(gauge->_levelUpImage->IsActiveSelf());
  EXPECT_LT(gauge->_expGaugeImage->fillAmount, 0.5f);
}

TEST_F(ControlsTest, AClosedPanelShowsTheOneBelowIt) {
  // Objects made outside the scene allow parents, components and the default panel to be settled
  // before Enter brings the whole tree in at once.
  const Ref<SceneObject> area = SceneObject::CreateOutside("Area");
  std::vector<Ref<ContentsSlider>> panels;
  for (const char* name : {"first", "second"}) {
    const Ref<SceneObject> panel = SceneObject::CreateOutside(name);
    panel->SetParent(area);
    panels.push_back(panel->Add<ContentsSlider>());
  }
  const auto module = area->Add<ContentsSliderUIModule>();
  module->_defaultSlider = panels[0];
  world.Enter({{area}});
  const auto open = [&] { return fmt::format("{}{}", panels[0]->IsActive(), panels[1]->IsActive()); };
  EXPECT_EQ(open(), "truefalse");
  panels[1]->Play();
  EXPECT_EQ(open(), "falsetrue");
  int closed = 0;
  // The callback belongs to this one closing. Closing the other panel later must not call it
  // again, so the count ends at 1.
  panels[1]->Close({root, [&] { ++closed; }});
  EXPECT_EQ(open(), "truefalse");
  panels[0]->Close();
  EXPECT_EQ(open(), "falsefalse");
  EXPECT_EQ(closed, 1);
}

}  // namespace
