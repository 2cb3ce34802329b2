/*
 * Enters the lobby with a small set of tables and checks what depends on time, level, options and
 * platform. The fixture stops the clock, so a test moves time by setting the server's hour. Much
 * of the lobby is decided on entry, which is why tests change the data first and then enter again.
 * Most tests do without a server; the one on the answered survey starts its own, and the last one
 * uses the fuller fixture with the character's model.
 */
#include "battle/environment/HDROutput.h"
#include "core/SoundManager.h"
#include "core/SoundObject.h"
#include "engine/Storage.h"
#include "network/NetworkManager.h"
#include "player/NotificationManager.h"
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/Surveys.h"
#include "screens/lobby/AccountOptionWidget.h"
#include "screens/lobby/HudWidget.h"
#include "screens/lobby/LobbyPage.h"
#include "screens/lobby/UserCenterButton.h"
#include "server/StandInServer.h"
#include "tests/screens/PlayedScreenTest.h"

namespace {

class LobbyTest : public ScreenTest {
 protected:
  LobbyTest() {
    ReadTables({"MessageTable", "ContentsManagerTable", "PageFlowTable", "StaminaTable", "SurveyTable", "LevelTable"});
    SignIn(3);
    Global::DataManager()->Init(Global::DataManager()->GameSurveyTable);  // else it asks the server
    world.thisDevice.uptime = [] { return 0.0; };                         // the server's clock stands
    SetTime(1);
  }
  // The day is fixed and the hour varies. It holds until the next call, since the device's uptime
  // no longer moves.
  static void SetTime(int hour, int minute = 0) {
    Global::NetworkManager()->SetNow(DateTime(2026, 12, 23, hour, minute).Ticks());
  }
  Ref<LobbyPage> Enter() {
    Pages().Transition("LobbyPage");
    Settle();
    for (int frame = 0; frame < 30; ++frame) world.RunFrame(0.02);  // the overlay fades
    return CastTo<LobbyPage>(Pages().CurrentPage());
  }
  static Ref<ButtonUIModule> Button(const std::vector<CustomButton>& buttons, std::size_t index) {
    return buttons.at(index)._buttonUIModule;
  }
};

TEST_F(LobbyTest, DayAndNightChangeWithTheNextEntry) {
  // Visit::All finds the scenery that is switched off as well, which is the half of the question
  // that expects false.
  const auto shows = [](const char* scenery) {
    return FindObject("Lobby")->FindBelow(scenery, Visit::All)->IsActiveInScene();
  };
  Enter();
  EXPECT_TRUE(shows("Day") && !shows("Night"));
  SetTime(4);
  // The hour 1 of the fixture counts as day and 4 as night. A frame alone doesn't change the
  // scenery under the player; the next entry does.
  world.RunFrame(0.02);
  EXPECT_TRUE(shows("Day"));
  Enter();
  EXPECT_TRUE(shows("Night") && !shows("Day"));
}

TEST_F(LobbyTest, SomePagesHaveTheirOwnMusic) {
  // Sends the notice of a page change without opening the page, then looks at which sound object
  // plays after one frame.
  const auto musicOf = [this](const char* page) {
    Global::NotificationManager()->NotifyToEventHandler("OnPageTransitionNotify", {std::string(page)});
    world.RunFrame(0.02);
    return BgmSound::Instance()->Host()->Name();
  };
  Enter();
  EXPECT_EQ(musicOf("ArenaPage"), "For fights(Clone)");
  // The shop has no music of its own, so the lobby's tune for the present hour returns.
  EXPECT_EQ(musicOf("StorePage"), "By day(Clone)");
}

TEST_F(LobbyTest, WhatComesLaterIsLockedAndSaysSo) {
  const Ref<LobbyPage> lobby = Enter();
  Tap(Button(lobby->ButtonList, 6));  // the guild
  EXPECT_EQ(Toast(), "This isn't open yet.");
  const auto bar = Pages().GetWidget<HudWidget>("Widgets/HudWidget");
  ASSERT_TRUE(bar);
  // The same button opens and closes the shortcuts.
  Tap(bar->_pageShortCut_ButtonUIModule);
  EXPECT_TRUE(bar->_pageShortcutOpenstate);
  Tap(bar->_pageShortCut_ButtonUIModule);
  EXPECT_FALSE(bar->_pageShortcutOpenstate);
  Tap(Button(bar->ButtonList, 0));
  EXPECT_TRUE(Pages().IsOpen("Widgets/CharaterInfoWindow"));
}

TEST_F(LobbyTest, StaminaGrowsWhileTheServerSaysNothing) {
  struct Case {
    int point, minutes;  // since the last point
    const char *stamina, *time;
  };
  // A point every five minutes.
  constexpr Case cases[] = {{10, 12, "12/30", "(03:00)"},
                            {10, 0, "10/30", "(05:00)"},
                            {29, 60, "30/30", "(Max)"},
                            {45, 12, "45/30", "(Max)"}};
  Enter();
  const auto bar = Pages().GetWidget<HudWidget>("Widgets/HudWidget");
  auto& player = *Global::DataManager()->GameDataTable();
  player.m_t_limit->stamina_max = 30;
  for (const Case& test : cases) {
    SetTime(3);
    // The last change is placed back from the present hour, so the bar has to work out the points
    // itself; the stored number stays as it was.
    player.m_t_stamina->point = test.point;
    player.m_t_stamina->change_tick =
        (Global::NetworkManager()->Now() - TimeSpan(test.minutes * TimeSpan::kTicksPerMinute)).Ticks();
    // The clock stands, so the bar is told to count again, with the name of the table that
    // changed.
    bar->OnCSChangeGameDataTable({"m_t_stamina"});
    EXPECT_EQ(bar->StaminaText->text, test.stamina);
    EXPECT_EQ(bar->StaminaRemainTimeText->text, test.time);
  }
}

TEST_F(LobbyTest, OptionsCountAtOnceAndAreKept) {
  const Ref<LobbyPage> lobby = Enter();
  Tap(Button(lobby->ButtonList, 2));
  Settle();
  const auto options = Pages().GetWidget<AccountOptionWidget>("Widgets/AccountOptionWidget");
  ASSERT_TRUE(options);
  Tap(options->_lowOptBUM);
  // The choice reaches the game and the camera at once, with no button to confirm it.
  EXPECT_EQ(Global::GameManager()->GraphicQuality(), 0);
  const auto output = Camera::Main()->Host()->Get<HDROutput>();
  EXPECT_FALSE(output->isApplyGlow);
  Tap(options->_highOptBUM);
  EXPECT_TRUE(output->isApplyGlow);
  Tap(options->_soundSettingbuttonUIModule);
  ASSERT_TRUE(options->_effectVolumeSliderUIModule->Host()->IsActiveInScene());
  // The one slider rules the sounds of battle and of the buttons together, while the music keeps
  // its 80.
  options->_effectVolumeSliderUIModule->_slider->Set(37);
  const SoundManager& sound = *Global::SoundManager();
  EXPECT_EQ(sound.EffectVolume(), 37);
  EXPECT_EQ(sound.UiVolume(), 37);
  EXPECT_EQ(sound.BgmVolume(), 80);
  // Going back closes the window, and by then both files have to be in the data folder.
  Pages().OnBackButtonAction();
  EXPECT_FALSE(Pages().IsOpen("Widgets/AccountOptionWidget"));
  EXPECT_TRUE(std::filesystem::exists(world.files.dataFolder + "/GameSettingInfo"));
  EXPECT_TRUE(std::filesystem::exists(world.files.dataFolder + "/SoundSettingInfo"));
}

// A page that he has left may hear only now that the server has nothing to show there, and lead back.
TEST_F(LobbyTest, OnlyThePlayerHimselfSignsOut) {
  Enter();
  // Going back a page, which code can ask for, stays in the lobby. The player's own back button is
  // what leads out.
  Pages().OnBackPage();
  EXPECT_FALSE(Pages().IsChangingPage());
  Pages().OnBackButtonAction();
  EXPECT_TRUE(Pages().IsChangingPage());
}

TEST_F(LobbyTest, ASurveyIsOfferedFromItsLevelOn) {
  using Database::game::t_survey;
  using Database::game::t_survey_info;
  const auto survey = std::make_shared<t_survey_info>();
  survey->survey_id = 1;  // from level 5 on
  Global::DataManager()->GameSurveyTable.table->m_t_survey_info_List = std::vector{survey};
  auto& player = *Global::DataManager()->GameDataTable();
  // Enters the lobby anew for each question, since the button is shown or hidden on entry.
  const auto isOffered = [this] { return Enter()->surveyButton->Host()->IsActiveSelf(); };
  EXPECT_FALSE(isOffered());
  player.m_t_character->level = 5;
  EXPECT_TRUE(isOffered());
  const auto answered = std::make_shared<t_survey>();
  answered->survey_id = 1;
  // The level still fits, but a survey that has been answered is no longer offered.
  player.m_t_survey_List = std::vector{answered};
  EXPECT_FALSE(isOffered());
}

TEST_F(LobbyTest, AnAnsweredSurveyIsReportedAndRewarded) {
  using namespace GameSlice::GameServer;
  StandInServer server;
  // Has to point to the new server before signing in, so that the requests of the test arrive
  // there.
  Global::NetworkManager()->NetworkHostSetting("127.0.0.1", server.port());
  ReadTables({"ItemTable"});
  SignIn(9);
  const auto survey = std::make_shared<Database::game::t_survey_info>();
  survey->survey_id = 1;
  survey->reward_gold = 3000;
  Global::DataManager()->GameSurveyTable.table->m_t_survey_info_List = std::vector{survey};
  const Ref<LobbyPage> lobby = Enter();
  // The same word comes later from an open survey. Here it may neither show a message nor send a
  // report.
  lobby->OnSdkG3dWebViewNativeCall(0, "finish");  // none is open
  EXPECT_FALSE(Pages().IsOpen("Widgets/PopupWidget"));

  Tap(lobby->surveyButton);
  lobby->OnSdkG3dWebViewNativeCall(0, "<color=red>finish");
  // The first bracket is dropped, so the text from the web page can't act as a colour tag in the
  // popup.
  EXPECT_EQ(Pages().GetWidget<PopupWidget>("Widgets/PopupWidget")->ContentsText->text, "color=red>finish");
  // The server answers in real time, so the loop sleeps between frames. It ends when the rewards
  // open, or after 3000 frames.
  for (int frame = 0; frame < 3000 && !Pages().IsOpen("Widgets/RewardCompleteWidget"); ++frame) {
    world.RunFrame(0.002);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_TRUE(Pages().IsOpen("Widgets/RewardCompleteWidget"));
  const auto calls = server.TakeCalls();
  // Exactly one report: the early word sent none, and the later one wasn't sent twice.
  EXPECT_EQ(std::ranges::count(calls, &SurveyCallBack::info, &ReceivedCall::operation), 1);
}

TEST_F(LobbyTest, ThePlatformsAccountsHaveAButtonWhereItOffersThem) {
  // Visit::All, because the button is there even where it is switched off.
  const auto button = [this] { return Enter()->Host()->GetBelow<UserCenterButton>(Visit::All); };
  EXPECT_FALSE(button()->Host()->IsActiveSelf());
  world.thisDevice.platform = Platform::Android;
  world.native.call = [](const NativeCall& call) { return call.method == "hasFeature" ? NativeValue(true) : false; };
  // Removes the page built for the old platform, so that the next entry builds it with the new
  // one.
  Pages().ClearPage(Pages().CurrentPage());
  const Ref<UserCenterButton> shown = button();
  ASSERT_TRUE(shown->Host()->IsActiveInScene());
  shown->OnSdkG3dIsVorelUpdated(0, "false");
  EXPECT_FALSE(shown->UserCenterNotifyImage->IsActiveSelf());
  // The value comes as a string and in capitals, and still has to count as true.
  shown->OnSdkG3dNotification(0, "{\"news\": \"TRUE\"}");
  EXPECT_TRUE(shown->UserCenterNotifyImage->IsActiveSelf());
}

// With the character's real model, which takes a while to come.
class LobbyPartyTest : public PlayedScreenTest {};

// A second change to the lobby stops what the first one had begun.
TEST_F(LobbyPartyTest, ThePartyStandsThereAfterAChangeToTheLobbyItself) {
  for (const char* const folder : {"Motions", "Characters/Tanker"})
    AddContentFolder(CONTENT_FOLDER "/resources", folder);
  Pages().Transition("LobbyPage");
  // Null while another page is current or no canvas has been picked, which a negative index says.
  // It is asked anew each time, as a change of page can replace the canvas.
  const auto canvas = [] {
    const auto lobby = CastTo<LobbyPage>(Pages().CurrentPage());
    return lobby && lobby->currentCanvas >= 0 ? lobby->LobbyCanvasList[static_cast<std::size_t>(lobby->currentCanvas)]
                                              : nullptr;
  };
  WaitUntil([&] { return canvas() != nullptr; });
  // Makes sure that the second change really comes while the model is loading; otherwise the test
  // would prove nothing.
  EXPECT_FALSE(canvas()->characters[0]) << "the model is still on its way";
  Pages().Transition("LobbyPage");
  Settle();
  // The first load may have been stopped, so the second entry has to bring the character by
  // itself.
  EXPECT_TRUE(canvas()->characters[0]);
}

}  // namespace
