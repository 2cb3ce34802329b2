/*
 * Tests the campaign from the choice of a stage to the page after its battle: which stages are
 * open, what stands in the way of a start, clear tickets, star rewards, the party and the result.
 * The fixture stops the server's clock at a fixed moment, and Play signs in a player with a given
 * level, cleared stages and stamina. Open then leads to the campaign page, which reads that
 * player, so Play has to come first. Most tests stay on the client, and the one for tickets and
 * star rewards brings its own local server.
 */
#include "network/BattleResultData.h"
#include "network/NetworkManager.h"
#include "protocol/Collection.h"
#include "protocol/Companions.h"
#include "protocol/Containers.h"
#include "protocol/GameServer.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/Stages.h"
#include "screens/campaign/CampaignPage.h"
#include "screens/campaign/CampaignPartySettingWidget.h"
#include "screens/campaign/CampaignResultSettlePage.h"
#include "screens/campaign/HuntingList.h"
#include "screens/shops/CashPopupWidget.h"
#include "server/StandInServer.h"
#include "tests/ui/ScreenTest.h"

namespace {

using namespace Database::game;
using Stages = std::initializer_list<std::pair<int, int>>;  // with their stars

class CampaignTest : public ScreenTest {
 protected:
  CampaignTest() {
    ReadTables({"MessageTable", "ContentsManagerTable", "PageFlowTable", "StaminaTable", "LevelTable", "HuntTable",
                "MonsterTable", "ItemTable", "GlobalWeightTable", "PathInfoTable", "CharacterTable", "DropgroupTable",
                "WaveTable", "EventSystemTable", "PlayerStatInfoTable", "StatInfoTable", "CompanionStatInfo"});
    // With the uptime held at zero, the time set below doesn't move on however many frames run.
    // The entries that Enter writes therefore stay today's.
    world.thisDevice.uptime = [] { return 0.0; };  // the server's clock stands
    Global::NetworkManager()->SetNow(DateTime(2026, 12, 23, 1).Ticks());
  }

  // Signs in and replaces the stamina and the list of cleared stages, so the cases of a loop don't
  // inherit progress from each other. The reference is to the live tables, and later writes
  // through it are seen by the screens.
  static GameTables& Play(int level, Stages cleared, int stamina = 60) {
    GameTables& player = SignIn(level);
    player.m_t_stamina->point = stamina;
    std::vector<std::shared_ptr<t_dictionary_hunt>> stages;
    // A record with 0 stars still means that the stage was cleared. A stage that was never cleared
    // has to be left out of the list.
    for (const auto& [group, stars] : cleared) {
      stages.push_back(std::make_shared<t_dictionary_hunt>());
      stages.back()->hunt_group = group;
      stages.back()->clear_point = stars;
    }
    player.m_t_dictionary_hunt_List = stages;
    return player;
  }
  // Replaces the whole list with a single entry. It carries the day number of the fixed clock, so
  // its count and resets apply to today.
  static void Enter(GameTables& player, int huntGroup, int count, int resets = 0) {
    const auto entry = std::make_shared<t_hunt_entry>();
    entry->hunt_group = huntGroup;
    entry->date = Global::NetworkManager()->Now().DayNumber();
    entry->count = count;
    entry->reset_count = resets;
    player.m_t_hunt_entry_List = std::vector{entry};
  }
  Ref<CampaignPage> Open(CampaignData data = {HuntType::Normal}) {
    Pages().TransitionWithData("CampaignPage", data);
    Settle();
    // 0.6 seconds of game time, without which the overlay would still lie over the page and take
    // the taps.
    for (int frame = 0; frame < 30; ++frame) world.RunFrame(0.02);  // the overlay fades
    return CastTo<CampaignPage>(Pages().CurrentPage());
  }
  // Finds a row by the title on show and gives null when no row has it.
  static Ref<CampaignListItem> Entry(const Ref<CampaignPage>& page, std::string_view title) {
    for (const auto& item : page->Host()->GetAllBelow<CampaignListItem>()) {
      if (item->TitleText->text == title) return item;
    }
    return nullptr;
  }
  static bool IsOpen(std::string_view widget) { return Pages().IsOpen(widget); }
};

TEST_F(CampaignTest, AStageSaysWhetherItCanBePlayed) {
  struct Case {
    const char* title;
    Stages cleared;
    const char* state;
  };
  // All cases play at level 1. A stage with stars can be played again, but 10103 only once. The
  // captain comes after 10104: while that one is open, the stage before is named as the reason,
  // though the level is too low as well. Only with 10104 cleared does the level come up.
  const Case cases[] = {
      {"Smoke over the stalls", {{10101, 3}, {10102, 2}}, "none"},
      {"Slime in the nets", {{10101, 3}, {10102, 2}, {10103, 0}}, "You can clear this stage only once."},
      {"The drowned captain", {{10101, 3}, {10102, 2}}, "Clear the stage before this one first."},
      {"The drowned captain", {{10101, 3}, {10102, 2}, {10103, 0}, {10104, 0}}, "Opens at level 2."}};
  for (const Case& test : cases) {
    Play(1, test.cleared);
    const Ref<CampaignListItem> entry = Entry(Open(), test.title);
    ASSERT_TRUE(entry) << test.title;
    // A hidden state text counts as "none", whatever text it still holds.
    EXPECT_EQ(entry->_stateText->Host()->IsActiveSelf() ? entry->_stateText->text : "none", test.state);
    entry->OnSelect();
    Settle();
    // Picking the stage has to give the same reason as its row. For a stage that can be played, no
    // toast may appear, which Toast reports as "none" too.
    EXPECT_EQ(Toast(), test.state);
  }
}

TEST_F(CampaignTest, ThePlayerIsLedWhereTheCampaignGoesOn) {
  struct Case {
    HuntType type;
    Stages cleared;
    int chapter;
  };
  // The furthest cleared stage decides, not the gaps before it: with only 10104 and 10105 cleared,
  // the player is led on to chapter 102. 10105 and 20105 are the last of their chapters, so
  // clearing them moves on by one. Hard stages are followed separately, and a cleared 10105 leads
  // to 201 there.
  const Case cases[] = {{HuntType::Normal, {}, 101},
                        {HuntType::Normal, {{10101, 1}, {10102, 1}}, 101},
                        {HuntType::Normal, {{10104, 1}, {10105, 1}}, 102},
                        {HuntType::Hard, {{10105, 1}}, 201},
                        {HuntType::Hard, {{10105, 1}, {20105, 2}}, 202}};
  for (const Case& test : cases) {
    Play(20, test.cleared);
    EXPECT_EQ(Open({test.type})->_campaignStageWidget->ChapterId(), test.chapter);
  }
}

TEST_F(CampaignTest, APickedStageSlidesInAndTheBackButtonTakesItAway) {
  Play(3, {{10101, 3}, {10102, 2}});
  const Ref<CampaignPage> page = Open({HuntType::None, 101, 10102});  // opens by itself
  const Ref<CampaignStageWidget> section = page->_campaignStageWidget;
  EXPECT_TRUE(section->IsOpen());
  EXPECT_EQ(section->_campaignStageInfoWidget->_stageTitleText->text, "Smoke over the stalls");
  Tap(Entry(page, "Crabs for breakfast"));
  EXPECT_EQ(section->_campaignStageInfoWidget->_stageTitleText->text, "Crabs for breakfast");
  // One finger goes down, moves and lifts, with a frame for each step so that the page sees them
  // one after another. The positions are in layout units and the height stays at 520.
  const auto swipe = [&](float from, float to) {
    for (const auto& [phase, x] :
         {std::pair(Touch::Phase::Down, from), {Touch::Phase::Moved, to}, {Touch::Phase::Up, to}}) {
      world.inputs.touches.push_back({0, phase, ToPixels({x, 520})});
      world.RunFrame(0.02);
    }
  };
  // A swipe to the left by 300 leaves the panel open; the same distance to the right pushes it
  // out.
  swipe(1100, 800);
  EXPECT_TRUE(section->IsOpen());
  swipe(800, 1100);
  EXPECT_FALSE(section->IsOpen());
  // Closing by a swipe also has to take back the panel's back action, or the next press of the
  // back button would be spent on a panel that is already gone.
  EXPECT_TRUE(page->BackAction.empty());
  // What the page pointed at counts once, and what kind of stages was shown is kept.
  Pages().Transition("LobbyPage");
  Settle();
  EXPECT_FALSE(Open({HuntType::None})->_campaignStageWidget->IsOpen());
}

TEST_F(CampaignTest, AHuntingListKeepsWhatWasPicked) {
  Play(20, {{10101, 3}, {10102, 3}, {10103, 0}});
  // The list repeats its one item for the rows in view, so a row's widget is handed to other rows
  // while scrolling and the mark has to be drawn from the list's own state.
  const auto layout = std::make_unique<TextAsset>("Sample", R"(Page: page
  HuntingList w=600 h=300 column scroll repeat
    HuntingListItemWidget)");
  const auto list = UI().Screens.Make("Sample", layout.get(), Pages().RootObject())->GetBelow<HuntingList>();
  std::vector<int> picked;
  const auto take = [&](const auto& stage) { picked.push_back(stage->HuntGroup); };
  // Looks for a widget that shows row 3 at this moment and is switched on. It is false when row 3
  // is out of view, and also when a reused widget has lost the mark.
  const auto isMarked = [&] {
    const auto items = list->Host()->GetAllBelow<HuntingListItemWidget>();
    return std::ranges::any_of(
        items, [](const auto& each) { return each->SeqNumber == 3 && each->_item->_buttonUIModule->_button->on; });
  };
  list->Set(TBL::HuntTable::MonsterHunt::All(), {list, take}, 3, true);
  EXPECT_TRUE(isMarked());
  list->MoveToGrid(15);
  EXPECT_FALSE(isMarked());
  list->MoveToGrid(3);
  EXPECT_TRUE(isMarked());
  // Rows count from 0, so row 3 is the fourth stage, 10104. It was reported once, by Set:
  // scrolling back to it draws the mark again but must not pick again.
  EXPECT_EQ(picked, (std::vector{10104}));
}

TEST_F(CampaignTest, TheStartButtonSaysWhatIsInItsWay) {
  struct Case {
    int stage, level, stamina, entries, resets;
    const char* answer;  // a toast, or the widget that opens
  };
  // 4 stamina is one too few for 10101. 20101 needs level 10, and after 3 entries today it offers
  // a recharge for cash until 3 resets are used up as well. 20102 waits for 20101, because the
  // cleared 10105 opens only the first hard stage.
  constexpr Case cases[] = {{10101, 3, 4, 0, 0, "Widgets/PopupWidget"},
                            {20101, 9, 60, 0, 0, "Opens at level 10."},
                            {20101, 10, 60, 3, 0, "Widgets/CashPopupWidget"},
                            {20101, 10, 60, 3, 3, "No more recharges today."},
                            {20102, 20, 60, 0, 0, "Clear the hard stage before this one first."}};
  for (const Case& test : cases) {
    GameTables& player = Play(test.level, {{10105, 3}}, test.stamina);
    Enter(player, test.stage, test.entries, test.resets);
    const auto button = Open()->_campaignStageWidget->_campaignStageInfoWidget->_campaignStartButtonUIModule;
    // No case may get through, so the start action itself fails the test.
    button->SetHuntPlayButton(TBL::HuntTable::MonsterHunt::Find(test.stage),
                              {button, [](const auto&) { ADD_FAILURE() << "it started"; }});
    button->_button->Click();
    Settle();
    // An answer is either the text of a toast or the path of a widget, and whichever of the two
    // fits will do.
    EXPECT_TRUE(Toast() == test.answer || IsOpen(test.answer)) << test.answer << " not " << Toast();
    // A popup left open would cover the button of the next case.
    Pages().ReleaseWidgets(true);
  }
}

TEST_F(CampaignTest, StaminaThatHasComeBackStartsTheStage) {
  GameTables& player = Play(3, {}, 4);
  const auto button = Open()->_campaignStageWidget->_campaignStageInfoWidget->_campaignStartButtonUIModule;
  int starts = 0;
  button->SetHuntPlayButton(TBL::HuntTable::MonsterHunt::Find(10101), {button, [&](const auto&) { ++starts; }});
  button->_button->Click();
  EXPECT_EQ(starts, 0);
  // Nothing tells the button about this change, so it has to read the stamina at the click and not
  // when it was set up.
  player.m_t_stamina->point = 5;
  button->_button->Click();
  EXPECT_EQ(starts, 1);
}

TEST_F(CampaignTest, TicketsAndStarsBringTheirRewards) {
  using namespace GameSlice::GameServer;
  StandInServer server;
  Global::NetworkManager()->NetworkHostSetting("127.0.0.1", server.port());
  GameTables& player = Play(5, {{10101, 3}, {10102, 2}});
  const auto tickets = std::make_shared<t_inventory>();
  tickets->item_uid = 1;
  tickets->item_id = 75001;
  // One ticket is enough for a single run and too few for ten, so the first tap is turned down and
  // the second goes through.
  tickets->count = 1;
  player.m_t_inventory_List = std::vector{tickets};
  const auto section = Open({HuntType::Normal, 101, 10101})->_campaignStageWidget;
  // Waits in real time for an answer from the server, for 3000 rounds of at least 1 ms each. The
  // widget is then released, so that the next tap reaches the page below it.
  const auto untilOpen = [this](std::string_view widget) {
    for (int frame = 0; frame < 3000 && !IsOpen(widget); ++frame) {
      world.RunFrame(0.002);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(IsOpen(widget));
    Pages().ReleaseWidget(widget);
  };
  Tap(section->_campaignStageInfoWidget->_moppingUp10Button._buttonUIModule);
  EXPECT_EQ(Toast(), "You don't have enough clear tickets.");
  Tap(section->_campaignStageInfoWidget->_moppingUp1Button._buttonUIModule);
  untilOpen("Widgets/FastClearResultWidget");
  const auto& tiers = section->_campaignStageRewardWidget->_campaignStageRewardElement;
  // The 3 and 2 stars from Play make 5. That reaches the first tier but not this one, which only
  // shows what it would bring.
  Tap(tiers[1]->_button);  // needs ten stars
  EXPECT_TRUE(IsOpen("Widgets/CampaignStageRewardWindowWidget"));
  Pages().OnBackButtonAction();
  Tap(tiers[0]->_button);
  untilOpen("Widgets/RewardCompleteWidget");
  // One call of each kind proves that the refused ten runs and the tier out of reach sent nothing
  // to the server.
  const auto calls = server.TakeCalls();
  EXPECT_EQ(std::ranges::count(calls, &SingleGameMoppingUpTicket::info, &ReceivedCall::operation), 1);
  EXPECT_EQ(std::ranges::count(calls, &SingleGameStageReward::info, &ReceivedCall::operation), 1);
}

TEST_F(CampaignTest, APartyIsHandedOverWhenItIsFull) {
  GameTables& player = Play(3, {});
  std::vector<std::shared_ptr<t_companion>> companions;
  for (const int id : {101, 102, 103, 104}) {
    companions.push_back(std::make_shared<t_companion>());
    companions.back()->character_id = id;
    companions.back()->level = static_cast<std::int16_t>(id - 100);
  }
  player.m_t_companion_List = companions;
  std::vector<int> party;
  AddContentFolder(CONTENT_FOLDER "/resources", "Characters/Tanker");  // who leads them
  Open();
  Pages().AddWidget("Widgets/CampaignPartySettingWidget", std::vector{101, 77, 102},
                    {root, [&](const auto& widget) {
                       // The widget keeps this function after the callback has returned. It writes
                       // to the test's own party, which therefore has to outlive the editor's use
                       // of it.
                       const auto hear = [&](const std::vector<int>& ids) { party = ids; };
                       CastTo<PartySettingWidget>(widget)->SetRegEndAction({widget, hear});
                     }});
  Settle();
  const auto editor = Pages().GetWidget<CampaignPartySettingWidget>("Widgets/CampaignPartySettingWidget");
  ASSERT_TRUE(editor);
  // Searches from the parent of the first element, where its siblings hang too. Tiles without a
  // companion are skipped, and an id without a tile gives null.
  const auto tileOf = [&](int id) -> Ref<PartySettingElement> {
    for (const auto& tile : editor->_partySettingElement->Host()->Parent()->GetAllBelow<PartySettingElement>()) {
      if (tile->GetCompanionInfo() && tile->GetCompanionInfo()->character_id == id) return tile;
    }
    return nullptr;
  };
  // The unknown 77 leaves its place empty, so only two of three are filled and a popup opens
  // instead of the party being handed over.
  Tap(editor->_selectCompleteButtonUIModule);  // nobody is 77
  Settle();
  EXPECT_TRUE(IsOpen("Widgets/PopupWidget"));
  Pages().ReleaseWidget("Widgets/PopupWidget");
  // The places go from 101, empty, 102 to 101 alone, then 104 takes the second and 103 the third.
  // The last touch finds all three taken and changes nothing. The order in which the places were
  // filled is the order handed over.
  tileOf(102)->_buttonUIModule->OnClick();
  tileOf(104)->_buttonUIModule->OnClick();
  tileOf(103)->_buttonUIModule->OnClick();
  tileOf(102)->_buttonUIModule->OnClick();  // there is no place left
  EXPECT_TRUE(tileOf(104)->_equippedMarkObj->IsActiveSelf());
  EXPECT_FALSE(tileOf(102)->_equippedMarkObj->IsActiveSelf());
  Tap(editor->_selectCompleteButtonUIModule);
  EXPECT_EQ(party, (std::vector{101, 104, 103}));
}

TEST_F(CampaignTest, TheResultTellsWhatWasWonAndLeadsOn) {
  GameTables& player = Play(5, {{10101, 3}});
  const auto result = std::make_shared<BattleResultData>();
  result->Tbl_MonsterHunt = TBL::HuntTable::MonsterHunt::Find(10102);
  // Has to be a deep copy made before the stage is added below. If both shared one list, the page
  // would find the stage cleared beforehand and show no reward for the first clear.
  result->before_GameTables = Rpc::DeepCopy(player);
  const auto cleared = std::make_shared<t_dictionary_hunt>();
  cleared->hunt_group = 10102;
  cleared->clear_point = 2;
  player.m_t_dictionary_hunt_List.Items().push_back(cleared);
  result->resultGold = 320;
  Pages().TransitionWithData("CampaignResultSettlePage", result);
  Settle();
  for (int frame = 0; frame < 30; ++frame) world.RunFrame(0.02);
  const auto page = CastTo<CampaignResultSettlePage>(Pages().CurrentPage());
  ASSERT_TRUE(page);
  const auto rewards = page->_rewardItemUIModule->Elements();
  ASSERT_EQ(rewards.size(), 2);  // gold, and the first clear's
  // The second reward carries the mark that sets it apart as the first clear's.
  EXPECT_TRUE(rewards[1]->ClassRewardImage->IsActiveSelf());
  Tap(page->_nextbuttonModuleUI);
  Settle();
  const auto campaign = CastTo<CampaignPage>(Pages().CurrentPage());
  ASSERT_TRUE(campaign);
  // 10102 has just been cleared, so the next button leads to 10103 with its panel already filled
  // in.
  EXPECT_EQ(campaign->_campaignStageWidget->_campaignStageInfoWidget->_stageTitleText->text, "Slime in the nets");
}

}  // namespace
