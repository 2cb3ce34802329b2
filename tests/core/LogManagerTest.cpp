/*
 * Checks the log manager of a booted client: which texts it keeps, how it cuts and colours them,
 * and what its menu and overlay do. Menu entries are either called directly through their click
 * function or touched where the overlay has drawn them. Several tests compare whole texts, so the
 * fixture first removes what would differ from run to run.
 */
#include "tests/core/Boot.h"

#include <algorithm>

namespace {

class LogManagerTest : public BootTest {
 protected:
  LogManagerTest() {
    Boot();
    // Times would make the exact comparisons below impossible, and lines from the boot would stand
    // in front of the expected ones.
    log().Setting()->showLogTime = false;
    log().ClearLogs();
  }
  static LogManager& log() { return *Global::LogManager(); }
  // Only the beginning is compared, because a text goes on with the present value, as in "Frame
  // Rate_60". The menu is fetched anew for each call, and without a match the click function is
  // empty.
  static LogMenuButton Button(std::string_view text) {
    for (const LogMenuButton& button : log().Menu()) {
      if (button.text.starts_with(text)) return button;
    }
    return {};
  }
};

TEST_F(LogManagerTest, EveryCategoryTakesItsWay) {
  log().AddLog(LOG_TYPE::NETWORK, "a");
  // AddLog takes nothing for DEBUG; that text is filled through LogMessage, as the d below shows.
  // A value outside the enumeration is dropped as well.
  log().AddLog(LOG_TYPE::DEBUG, "dropped");
  log().AddLog(LOG_TYPE::HIDE, "dropped");
  log().AddLog(static_cast<LOG_TYPE>(99), "dropped");
  log().AddLog(LOG_TYPE::ERROR, "b");
  LogWarning("c");
  LogMessage("d");
  EXPECT_EQ(log().LogText(LOG_TYPE::NETWORK), "NETWORK LOG START!\na\n");
  // Errors and warnings are followed by an empty line, network and debug lines are not.
  EXPECT_EQ(log().LogText(LOG_TYPE::ERROR), "ERROR LOG START!\nb\n\n");
  EXPECT_EQ(log().LogText(LOG_TYPE::WARNING), "WARNING LOG START!\nc\n\n");
  EXPECT_EQ(log().LogText(LOG_TYPE::DEBUG), "DEBUG LOG START!\nd\n");
  EXPECT_EQ(log().LogText(LOG_TYPE::HIDE), "HIDE LOG START!\n");
  log().Setting()->showLogInfo = false;
  log().AddLog(LOG_TYPE::ERROR, "dropped");
  EXPECT_EQ(log().LogText(LOG_TYPE::ERROR), "ERROR LOG START!\nb\n\n");
}

TEST_F(LogManagerTest, TextsAreCutToTheScreen) {
  world.thisDevice.screenHeight = 1080;
  for (int i = 0; i < 59; ++i) log().AddLog(LOG_TYPE::PAGE, std::to_string(i));
  world.RunFrame(0);
  const std::string& text = log().LogText(LOG_TYPE::PAGE);
  // The heading and 59 lines make 60, of which 53 fit. The oldest 7 go, which are the heading and
  // 0 to 5.
  EXPECT_EQ(std::ranges::count(text, '\n'), 53);
  EXPECT_TRUE(text.starts_with("6\n"));
  EXPECT_TRUE(text.ends_with("58\n"));
}

TEST_F(LogManagerTest, ReportsAreColouredByTheirTime) {
  const std::pair<int, const char*> cases[] = {{100, "x"},
                                               {101, "<color=#00ff00ff>x</color>"},
                                               {501, "<color=#ffff00ff>x</color>"},
                                               {1001, "<color=#ff00ffff>x</color>"},
                                               {5001, "<color=#ff0000ff>x</color>"}};
  for (const auto& [time, text] : cases)
    EXPECT_EQ(LogManager::ElaspsedProfileInfo::GetColorElaspsedProfile(time, "x"), text);
  log().StartGlobalElaspsedProfile("Load", "stage 3");
  log().EndGlobalElaspsedProfile("Load", true, true);
  // The measurement has ended already, so the second call adds no line.
  log().EndGlobalElaspsedProfile("Load", true, true);
  EXPECT_EQ(log().LogText(LOG_TYPE::PROFILE), "PROFILE LOG START!\nGlobal Load : [Elaspsed 0ms], [stage 3]\n");
}

TEST_F(LogManagerTest, TheMenuDoesWhatItSays) {
  // Each click goes one step on, from 1 to 0.5, to 0.1 and back to 1.
  for (const float scale : {0.5f, 0.1f, 1.0f}) {
    Button("Time Scale").click();
    EXPECT_EQ(Time().scale, scale);
  }
  Button("Set Low").click();
  EXPECT_EQ(Global::GameManager()->GraphicQuality(), 0);
  Button("Set High").click();
  EXPECT_EQ(Global::GameManager()->GraphicQuality(), 1);
  EXPECT_FALSE(Button("Frame Rate").click);
  // Before this there is no frame rate to click. The text names the present 60, and the click
  // moves on to 40.
  world.thisDevice.platform = Platform::Android;
  Button("Frame Rate_60").click();
  EXPECT_EQ(Time().targetFrameRate, 40);
  int unlocked = 0;
  Global::GameManager()->Setting()->OnUnlockAllGameContents.Add({Global::Instance(), [&] { ++unlocked; }});
  Button("Unlock All").click();
  EXPECT_EQ(unlocked, 1);
  log().LogTypeComboBox().ClickButton();
  log().LogTypeComboBox().ClickItem(static_cast<int>(LOG_TYPE::AI));
  EXPECT_EQ(log().LogDisplayType(), LOG_TYPE::AI);
  EXPECT_TRUE(log().InfoLine().ends_with("1280 x 720, DEV, DEBUG"));
  Global::GameManager()->Setting()->buildConfig = BuildConfig::RELEASE;
  EXPECT_TRUE(log().Menu().empty());
}

TEST_F(LogManagerTest, TheOverlayIsUsedByTouches) {
  const auto look = [this] {
    world.RunFrame(0.02);
    log().DrawGUI();
  };
  // Draws once to learn where the text is now, sets a touch just inside its corner and draws again
  // for the touch to act. A failing ASSERT_NE leaves only this lambda, not the test.
  const auto click = [&](std::string_view text) {
    look();
    const auto& items = world.overlay.Items();
    const auto item = std::ranges::find(items, text, &Overlay::Item::text);
    ASSERT_NE(item, items.end()) << text;
    world.inputs.touches = {{0, Touch::Phase::Down, ToPixels({item->rect.x + 1, item->rect.y + 1})}};
    look();
  };
  log().AddLog(LOG_TYPE::PAGE, "The lobby opens");
  click("Show Menu");
  click("Time Scale\nx1.0");
  EXPECT_EQ(Time().scale, 0.5f);
  // The box shows the present choice, and touching it opens the list that holds PAGE LOG.
  click("HIDE LOG");
  click("PAGE LOG");
  EXPECT_EQ(log().LogDisplayType(), LOG_TYPE::PAGE);
  look();
  EXPECT_EQ(world.overlay.Items()[1].text, "PAGE LOG START!\nThe lobby opens\n");
  Global::GameManager()->Setting()->buildConfig = BuildConfig::RELEASE;
  look();
  EXPECT_EQ(world.overlay.Items().size(), 2u);
}

}  // namespace
