#include "core/GameManager.h"
#include "protocol/Player.h"
#include "protocol/Quests.h"
#include "screens/quests/ContentsMissionPage.h"
#include "screens/quests/QuestPage.h"
#include "screens/quests/QuestWidget.h"
#include "screens/quests/TutorialManager.h"
#include "screens/quests/TutorialWidget.h"
#include "server/ComeFar.h"
#include "tests/screens/PlayedScreenTest.h"
#include "ui/items/AcquisitionPathWidget.h"

namespace {

class QuestsTest : public PlayedScreenTest {
 protected:
  // Takes ComeFar in place of the default Prepare: the tests below count on its quests and
  // missions being in particular states.
  QuestsTest() : PlayedScreenTest({}, ComeFar) {}

  static constexpr const char *kQuest = "Widgets/QuestWidget", *kTutorial = "Widgets/TutorialWidget";
  static constexpr int kCaptain = 107, kNext = 108, kOffered = 202;

  // Looks the record up in the tables on each call, so that a call after an answer from the server
  // sees what it changed.
  static QuestRecord Quest(int id) { return FindRow(State().m_t_quest_List, &Database::game::t_quest::id, id); }
  // Of the page's list, in its order.
  template <class Row>
  static std::vector<Ref<Row>> Rows() {
    auto rows = Pages().CurrentPage()->Host()->template GetAllBelow<Row>();
    // SeqNumber gives a row's place in the list; the order in which GetAllBelow finds the rows
    // isn't relied on.
    std::ranges::sort(rows, {}, [](const Ref<Row>& row) { return row->SeqNumber; });
    return rows;
  }
};

TEST_F(QuestsTest, AQuestThatIsRewardedLeadsToTheNext) {
  Enter("LobbyPage");
  Pages().AddWidget(kQuest, Quest(kCaptain));
  Settle();
  const auto widget = Pages().GetWidget<QuestWidget>(kQuest);
  ASSERT_TRUE(widget->_completeButtonGroupObject->IsActiveInScene());
  TapAndWait(widget->_completeButtonGroupObject->GetBelow<Button>());
  EXPECT_TRUE(Quest(kCaptain)->is_reward);
  EXPECT_FALSE(Pages().IsOpen(kQuest));
  EXPECT_TRUE(Pages().IsOpen("Widgets/RewardCompleteWidget"));

  // The next one begins with its last line, once.
  Pages().ReleaseWidget("Widgets/RewardCompleteWidget");
  // The handle from the first quest is used on below, so the test counts on the window being
  // filled anew, not made afresh.
  Pages().AddWidget(kQuest, Quest(kNext));
  // Touches the panel until the buttons come, at most five times, so that a talk without an end
  // can't hang the test.
  for (int line = 0; line < 5 && !widget->_buttonsPanelGroupObject->IsActiveInScene(); ++line) {
    TapAndWait(widget->PanelButton->Get<Button>());
  }
  WaitUntil([&] { return widget->_confirmButtonGroupObject->IsActiveInScene(); });
  EXPECT_TRUE(Quest(kNext)->is_next);
}

// Else it would be offered again on each page.
TEST_F(QuestsTest, WhoDoesntListenGetsTheQuestAllTheSame) {
  Enter("LobbyPage");
  const auto quest = std::make_shared<Database::game::t_quest>(*Quest(kCaptain));
  // Only the window gets this copy, with a zero for each objective; the player's own record stays
  // as it was.
  quest->next_quantity = std::vector<int>(quest->objective_quantity.size(), 0);
  Pages().AddWidget(kQuest, quest);
  Settle();
  // The first press doesn't close the window but brings the button to confirm; only the second one
  // closes it.
  Pages().OnBackButtonAction();
  ASSERT_TRUE(Pages().IsOpen(kQuest));
  EXPECT_TRUE(Pages().GetWidget<QuestWidget>(kQuest)->_confirmButtonGroupObject->IsActiveInScene());
  Pages().OnBackButtonAction();
  EXPECT_FALSE(Pages().IsOpen(kQuest));
}

// The device's back button closes the window while the quest begins, and another one may come then.
TEST_F(QuestsTest, OnlyTheQuestThatHasBegunCanBeConfirmed) {
  Enter("LobbyPage");
  // Nothing else may be running, or the check after the back button could pass because of an older
  // request.
  WaitForServer();
  Pages().AddWidget(kQuest, Quest(kOffered));
  Settle();
  Pages().OnBackButtonAction();
  ASSERT_TRUE(Global::NetworkManager()->IsNotworkProcessing());
  // Another quest enters the window before the answer for kOffered is there. That answer must not
  // bring its button to confirm, since the window now shows a quest to complete.
  Pages().AddWidget(kQuest, Quest(kCaptain));
  WaitForServer();
  const auto widget = Pages().GetWidget<QuestWidget>(kQuest);
  EXPECT_TRUE(widget->_completeButtonGroupObject->IsActiveInScene());
  EXPECT_FALSE(widget->_confirmButtonGroupObject->IsActiveInScene());
}

TEST_F(QuestsTest, NoQuestSendsThePlayerAwayFromTheTutorial) {
  Enter("LobbyPage");
  // Adds the window again on each call, so that the way is worked out anew from the settings of
  // that moment.
  const auto hasWay = [this] {
    Pages().AddWidget(kQuest, Quest(kOffered));
    Settle();
    return Pages().GetWidget<QuestWidget>(kQuest)->_acquisitionPathListElement->Host()->IsActiveSelf();
  };
  EXPECT_TRUE(hasWay());
  // Skipping goes off and the last tutorial is open again, so the same quest must now show no way
  // to go elsewhere.
  Global::GameManager()->Setting()->_tutorialSkip = false;
  State().m_t_tutorial->tutorial_list.Items().back()->tutorial_clear = false;
  EXPECT_FALSE(hasWay());
}

TEST_F(QuestsTest, TheListHasWhatIsUnderWayAndWhatIsDone) {
  Enter("QuestPage");
  const auto titles = [] {
    std::vector<std::string> all;
    for (const auto& row : Rows<QuestElement>()) all.push_back(row->QuestText->text);
    return all;
  };
  EXPECT_EQ(titles(), (std::vector<std::string>{"The drowned captain", "Nails for the stalls"}));
  const auto page = CastTo<QuestPage>(Pages().CurrentPage());
  // The second tab has the quests that are done. The titles are read afresh after the touch, as
  // the rows may have changed.
  Tap(page->_buttonUIModules[1]);
  EXPECT_EQ(titles()[0], "Crabs on the quay");
  Tap(Rows<QuestElement>()[0]);
  Settle();
  EXPECT_TRUE(Pages().IsOpen("Widgets/QuestDetailInfoWidget"));
  EXPECT_FALSE(page->_QuestListPanel->IsActiveInScene());
  Pages().OnBackButtonAction();
  EXPECT_TRUE(page->_QuestListPanel->IsActiveInScene());
}

// Whoever touches on quickly asks for the next speaker again while he is on his way.
TEST_F(QuestsTest, WhoSpeaksNextTakesTheLastOnesPlace) {
  for (const char* const folder : {"Character/NPC/npc_01", "Character/NPC/npc_02"}) {
    AddContentFolder(CONTENT_FOLDER "/resources", folder);
  }
  Enter("QuestPage");
  const auto page = CastTo<QuestPage>(Pages().CurrentPage());
  NpcStand stand(page.Get(), NpcStand::Own);
  const auto shows = [&stand](std::string_view name) {
    // There may be no model yet while one loads, which counts as not shown.
    return stand.Model() && stand.Model()->Name().starts_with(name);
  };
  stand.Show(1, page->_npcSlotTransform);
  WaitUntil([&] { return shows("npc_01"); });
  stand.Show(2, page->_npcSlotTransform);
  stand.Show(2, page->_npcSlotTransform);
  WaitUntil([&] { return shows("npc_02"); });
}

TEST_F(QuestsTest, EnoughMissionsOpenAChest) {
  Enter("ContentsMissionPage");
  const auto page = CastTo<ContentsMissionPage>(Pages().CurrentPage());
  const auto& chest = page->_accumulateRewardButtonUIModules[0];
  // The first state object shows that the chest can be opened: off before enough missions are
  // rewarded, on after the first reward here, and off again once the chest is emptied.
  const auto isOpen = [&chest] { return chest->_accumulateRewardStateObject[0]->IsActiveSelf(); };
  EXPECT_FALSE(isOpen());
  const Ref<SceneObject> first = Rows<ContentsMissionElement>()[0]->RewardButton;
  ASSERT_TRUE(first->IsActiveInScene());
  TapAndWait(first->Get<Button>());
  WaitUntil([] { return Pages().IsOpen("Widgets/RewardCompleteWidget"); });
  Pages().ReleaseWidget("Widgets/RewardCompleteWidget");
  ASSERT_TRUE(isOpen());
  TapAndWait(chest);
  EXPECT_FALSE(isOpen());
  EXPECT_EQ(State().m_t_mission_reward_List[0]->ids.size(), 1u);
}

// Nothing may keep the player from touching: neither a step that can't be shown, nor one that is left.
TEST_F(QuestsTest, NoStepOfTheTutorialLeavesTheScreenBlocked) {
  const struct {
    int step;
    bool isShown;
  } steps[] = {{201, true},   // somebody talks
               {203, true},   // a button is to be touched
               {205, false},  // on another page, whose notices would bring it
               {122, false},  // it belongs to a battle
               {9999, false}};
  TutorialManager& tutorial = *Global::TutorialManager();
  const auto isBlocked = [] {
    // Asks which widget a touch on the middle of the page's third button would reach. A button at
    // (100, 40) of size (60, 20) is tried at (130, 50); whatever else answers there lies over it.
    const Ref<Box> settings = Pages().CurrentPage()->ButtonList[2]._buttonUIModule->Host()->Get<Box>();
    const glm::vec2 middle = settings->ScreenPosition() + settings->Size() / 2.f;
    return WidgetAt(ToPixels({middle.x, middle.y})) != settings->Host();
  };
  for (const auto& [step, isShown] : steps) {
    SCOPED_TRACE(step);
    Enter("LobbyPage");
    // Drops what the step before has left, so that each step starts from the same state.
    tutorial.Clear();
    tutorial.InitProgress(step);
    // 150 frames of 0.02 make three seconds of game time, enough for a step that comes late to
    // show itself.
    for (int frame = 0; frame < 150; ++frame) world.RunFrame(0.02);
    Settle();
    EXPECT_EQ(Pages().IsOpen(kTutorial), isShown);
    if (isShown) Pages().GetWidget(kTutorial)->OnRemoveSelf();
    Enter("LobbyPage");
    EXPECT_FALSE(isBlocked());
  }
}

}  // namespace
