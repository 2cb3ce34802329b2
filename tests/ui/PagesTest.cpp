/*
 * Tests how pages and widgets replace, cover and outlive one another. Sample pages and windows
 * write each step of their life into one shared list, and the tests compare that list with the
 * expected order. Go asks for a page and lets the world settle, while tests about overlapping
 * requests run single frames instead. The fixture empties the list before each test, and TakeHeard
 * empties it whenever it is read, so a check covers just what happened since the last one.
 */
#include "tables/HuntTable.h"
#include "tables/TableText.h"
#include "tests/ui/ScreenTest.h"
#include "ui/messages/PopupWidget.h"

namespace {

std::vector<std::string> heard;

void Hear(std::string what) { heard.push_back(std::move(what)); }

class SamplePage : public Page {
 public:
  bool closesItself = false, fails = false;

  // Writes "enter" before anything else and "entered" only once the base class has finished, so a
  // page that leaves or fails in between never says "entered". Data that is a short is written as
  // its number, anything else by its type name: a plain Transition gives -1, the int 7 gives
  // "int".
  Task OnEnterPage(Value data) override {
    const auto* const number = data.Get<short>();
    Hear(fmt::format("enter {} {}", ResourcePath, number ? std::to_string(*number) : std::string(data.TypeName())));
    if (closesItself) Global::PageManager()->OnBackPage();
    if (fails) throw std::runtime_error("on purpose");
    co_await Page::OnEnterPage(data);
    Hear("entered " + ResourcePath);
  }
  void OnExitPage() override {
    Hear("exit " + ResourcePath);
    Page::OnExitPage();
  }
  void OnPageTransitionNotify(const std::string& path) override { Hear("now " + path); }
  static ComponentParts Parts() { return {}; }
};
class Lobby : public SamplePage {};
class Bag : public SamplePage {};
class Quests : public SamplePage {
 public:
  Quests() { closesItself = true; }
};
class Battle : public SamplePage {};

class Window : public Widget {
 public:
  void InitializeWidget(const Value& data) override {
    Widget::InitializeWidget(data);
    Hear("open " + WidgetPath + (data.Is<int>() ? " " + std::to_string(data.As<int>()) : ""));
    // A negative number makes the window close itself while it is still being opened, after the
    // base class has been initialized.
    if (data.Is<int>() && data.As<int>() < 0) OnRemoveSelf();
  }
  void FinalizeWidget() override {
    Hear("close " + WidgetPath);
    Widget::FinalizeWidget();
  }
  static ComponentParts Parts() { return {}; }
};
// Adds nothing to Window, so the two differ in the tests only by the names they are registered and
// opened under.
class Full : public Window {};

class PagesTest : public ScreenTest {
 protected:
  PagesTest()
      : ScreenTest({{"LobbyPage", "LobbyPage: page\n  MainContents: stack fill"},
                    {"InventoryPage", "InventoryPage: page"},
                    {"QuestPage", "QuestPage: page"},
                    {"IngameBattlePage", "IngameBattlePage: page"},
                    {"EquipmentChangeWidget", "EquipmentChangeWidget: window"},
                    {"CashShopWidget", "CashShopWindowWidget: window"},
                    {"SmithyExtractWidget", "SmithyExtractWidget: window"}}) {
    RegisterComponent<SamplePage, Page>();
    StandIn<Lobby, SamplePage>("LobbyPage");
    StandIn<Bag, SamplePage>("InventoryPage");
    StandIn<Quests, SamplePage>("QuestPage");
    StandIn<Battle, SamplePage>("IngameBattlePage");
    StandIn<Window, Widget>("CashShopWindowWidget");
    StandIn<Full, Window>("SmithyExtractWidget");
    heard.clear();
  }
  static Lines TakeHeard() { return std::exchange(heard, {}); }
  void Go(const std::string& path) {
    Pages().Transition(path);
    Settle();
  }
  // A page can be out of sight because it is transparent or because it is inactive, so both are
  // checked. Of the layouts above only LobbyPage declares MainContents, which this needs.
  static bool IsShown(const Ref<Page>& page) {
    const Ref<CanvasGroup> group = page->MainContents->Get<CanvasGroup>();
    return group->alpha == 1 && page->Host()->IsActiveInScene();
  }
};

TEST_F(PagesTest, FromTheLobbyAndBackAgain) {
  Go("LobbyPage");
  EXPECT_EQ(world.SceneName(), "Outgame");
  EXPECT_EQ(TakeHeard(), (Lines{"enter LobbyPage -1", "entered LobbyPage", "now LobbyPage"}));
  // Kept to show later that a page left behind is switched off but not destroyed, and that going
  // back returns the same object.
  const Ref<Page> lobby = Pages().CurrentPage();

  Go("InventoryPage");
  EXPECT_EQ(TakeHeard(),
            (Lines{"exit LobbyPage", "enter InventoryPage -1", "entered InventoryPage", "now InventoryPage"}));
  EXPECT_FALSE(lobby->Host()->IsActiveInScene());

  // The back button closes the window, undoes what the page did, and goes back.
  Pages().AddWidget("Widgets/CashShopWidget", 3);
  int undone = 0;
  Pages().CurrentPage()->BackAction.push_back({root, [&] { ++undone; }});
  world.RunFrame(0.02);
  Pages().OnBackButtonAction();
  EXPECT_EQ(TakeHeard(), (Lines{"open Widgets/CashShopWidget 3", "close Widgets/CashShopWidget"}));
  Pages().OnBackButtonAction();
  EXPECT_EQ(undone, 1);
  Pages().OnBackButtonAction();
  Settle();
  EXPECT_EQ(Pages().CurrentPage(), lobby);  // out of the cache
}

TEST_F(PagesTest, WhoeverMeetsAFailingPageGetsAMessageInsteadOfALoadingScreen) {
  Go("InventoryPage");
  // The flag is set on the living page and takes effect at its next opening. This works because
  // the page comes out of the cache with its fields as they were.
  CastTo<SamplePage>(Pages().CurrentPage())->fails = true;
  Go("LobbyPage");
  Go("InventoryPage");
  const Ref<Widget> message = Pages().GetWidget<PopupWidget>("Widgets/PopupWidget");
  ASSERT_TRUE(message);
  EXPECT_TRUE(message->IsActive);
  for (int frame = 0; frame < 100; ++frame) world.RunFrame(0.02);
  EXPECT_FALSE(FindObject("LoadingWidget"));  // it has faded
}

// So that it is ready when the picture fades.
TEST_F(PagesTest, APlaceIsDrawnBeneathTheLoadingPicture) {
  Global::UIManager()->OnLoadingProgress(true, true, nullptr);
  Settle();
  const Ref<SceneObject> loading = FindObject("LoadingWidget");
  ASSERT_TRUE(loading);
  EXPECT_FALSE(loading->Get<Canvas>()->HidesScenes());
}

TEST_F(PagesTest, AnUnknownScreenChangesNothing) {
  Go("LobbyPage");
  TakeHeard();
  Go("GuildLobbyPage");
  Pages().AddWidget("Widgets/NoSuchWidget");
  Settle();
  // Not even "exit LobbyPage" is heard, so an unknown path has to be noticed before the current
  // page is told to leave.
  EXPECT_EQ(TakeHeard(), Lines{});
  EXPECT_EQ(Pages().CurrentPageResourcePath(), "LobbyPage");
  const std::string& log = Global::LogManager()->LogText(LOG_TYPE::PAGE);
  EXPECT_NE(log.find("There is no screen \"GuildLobbyPage\"."), std::string::npos) << log;
}

TEST_F(PagesTest, TheNewestRequestWins) {
  Go("LobbyPage");
  TakeHeard();
  int reached = 0;
  const auto field = std::make_shared<TBL::HuntTable::FieldInfo>();
  field->Level_Path = "PatchScene";  // another scene, on its way when the player thinks again
  Pages().TransitionWithData("IngameBattlePage", TBL::HuntTable::FieldInfo::Handle(field), true,
                             {root, [&] { reached += 100; }});
  world.RunFrame(0.02);
  Pages().Transition("InventoryPage", true, {root, [&] { ++reached; }});
  Settle(50);
  EXPECT_EQ(reached, 1);
  EXPECT_EQ(world.SceneName(), "Outgame");
  EXPECT_EQ(Pages().CurrentPageResourcePath(), "InventoryPage");
}

TEST_F(PagesTest, APageMayLeaveWhileItOpens) {
  Go("LobbyPage");
  TakeHeard();
  Go("QuestPage");
  EXPECT_EQ(Pages().CurrentPageResourcePath(), "LobbyPage");
  // QuestPage goes back from inside its own opening, so its exit follows its enter directly. The
  // lobby is then entered afresh, and only the page that stays is told "now".
  EXPECT_EQ(TakeHeard(), (Lines{"exit LobbyPage", "enter QuestPage -1", "exit QuestPage", "enter LobbyPage -1",
                                "entered LobbyPage", "now LobbyPage"}));
}

TEST_F(PagesTest, NewContentIsTakenInBetweenTwoScenes) {
  Pages().Setting()->_needPatch = true;
  Pages().TransitionWithData("InventoryPage", 7);
  Settle();
  EXPECT_EQ(world.SceneName(), "PatchScene");
  EXPECT_EQ(Pages().CurrentPageResourcePath(), "PatchPage");
  DestroyNow(FindObject("PatchScene"));  // it would ask a server
  // Continues the transition that the patch interrupted. The page and its data must survive the
  // detour: "int" in the list below stands for the 7 given above.
  Pages().LoadNextScene();
  Settle();
  EXPECT_EQ(world.SceneName(), "Outgame");
  EXPECT_EQ(TakeHeard(), (Lines{"enter InventoryPage int", "entered InventoryPage", "now InventoryPage"}));
}

TEST_F(PagesTest, AMessageMayFollowAnother) {
  Go("LobbyPage");
  std::string answer;
  const auto second = [&] { UI().OnPopUp(ePopup::OneBtn, "second", {root, [&] { answer = "second"; }}); };
  UI().OnPopUp(ePopup::TwoBtn, "first", {root, second});
  world.RunFrame(0.02);
  const auto popup = Pages().GetWidget<PopupWidget>("Widgets/PopupWidget");
  // The action of this click opens the second message in the same popup. The popup must therefore
  // not close after the action has run, or it would take the new message with it.
  popup->ButtonList[1]._buttonUIModule->_button->Click();
  EXPECT_TRUE(popup->IsActive);
  EXPECT_EQ(popup->ContentsText->text, "second");
  popup->ButtonList[0]._buttonUIModule->_button->Click();
  EXPECT_EQ(answer, "second");
  EXPECT_FALSE(popup->IsActive);
}

// "Show what went wrong, then go back": the change of the page would take the message away unread.
TEST_F(PagesTest, AMessageOutlivesTheChangeThatFollowsIt) {
  Go("InventoryPage");
  UI().OnPopUp(ePopup::OneBtn, "It went wrong.");
  // No page was opened before this one, and going back then leads to the lobby. The message
  // survives this one change of page but not the next.
  Pages().OnBackPage();
  Settle();
  EXPECT_EQ(Pages().CurrentPageResourcePath(), "LobbyPage");
  EXPECT_TRUE(Pages().IsOpen("Widgets/PopupWidget"));
  Go("InventoryPage");
  EXPECT_FALSE(Pages().IsOpen("Widgets/PopupWidget"));
}

TEST_F(PagesTest, HoweverOftenAWindowIsOpenedItLiesRightAboveThePage) {
  Go("LobbyPage");
  const auto openAndClose = [this] {
    Pages().AddWidget("Widgets/CashShopWidget");
    Settle();
    const Ref<Widget> window = Pages().GetWidget("Widgets/CashShopWidget");
    // Read while the window is open. The second opening must get the same number, so a closed
    // window has to give its place back and the order cannot keep climbing.
    const int order = window->Canvas->sortingOrder;
    window->OnRemoveSelf();
    return order;
  };
  const int first = openAndClose();
  EXPECT_EQ(openAndClose(), first);
}

TEST_F(PagesTest, AFullWidgetHidesThePage) {
  Go("LobbyPage");
  const Ref<Page> lobby = Pages().CurrentPage();
  Pages().AddWidget("Widgets/CashShopWidget");
  Pages().AddWidget("Widgets/SmithyExtractWidget");
  Settle();
  EXPECT_FALSE(IsShown(lobby));
  // The other window stays open, yet the page is back at once, without waiting for a frame. So it
  // was the full widget alone that hid it.
  Pages().GetWidget("Widgets/SmithyExtractWidget")->OnRemoveSelf();
  EXPECT_TRUE(IsShown(lobby));

  // The -1 makes the window remove itself during its initialization. Opening it must not hide the
  // page after that, as no closing would follow to bring the page back.
  Pages().AddWidget("Widgets/SmithyExtractWidget", -1);  // changes its mind while it opens
  EXPECT_TRUE(IsShown(lobby));
  EXPECT_FALSE(Pages().IsOpen("Widgets/SmithyExtractWidget"));
}

}  // namespace
