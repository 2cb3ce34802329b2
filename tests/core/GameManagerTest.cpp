/*
 * Boots the client in a simulated world and checks what the game manager decides at the start and
 * what it carries into the next one, from graphic quality and picture size to the recent server.
 * The tests set up the device, files or bundles, boot, and then read the result from the manager,
 * the device or the render state. Where a test boots again it destroys the first root object,
 * because a living one would stay in charge. The last test needs no client and drives an event
 * scheduler by hand.
 */
#include "engine/assets/Bundle.h"
#include "tables/DeviceSpecInfoTable.h"
#include "tables/TableFile.h"
#include "tests/core/Boot.h"

namespace {

using GameManagerTest = BootTest;

TEST_F(GameManagerTest, TheDeviceDecidesTheFirstQuality) {
  struct Case {
    Platform platform;
    int width, height, memory;
    int quality, newWidth, newHeight, detail;
  };
  // On Android both screen and memory count: 1920 x 1080 with 3000 MB gives quality 2 and a
  // picture of 1280 x 720, but with 1024 MB quality 0 and 960 x 540. The desktop row shows that
  // 512 MB and a small window lower nothing there.
  const Case cases[] = {
      {Platform::Android, 1920, 1080, 3000, 2, 1280, 720, 2000},
      {Platform::Android, 1280, 720, 3000, 1, 1280, 720, 2000},
      {Platform::Android, 960, 540, 3000, 0, 960, 540, 200},
      {Platform::Android, 1920, 1080, 1024, 0, 960, 540, 200},
      {Platform::IPhone, 1136, 640, 1000, 1, 1136, 640, 2000},
      {Platform::Desktop, 800, 600, 512, 2, 800, 600, 2000},
  };
  for (const Case& test : cases) {
    // Statics outlive the root object, so this is put back for the rows not to depend on one
    // another.
    Global::DisableHighGraphicQuality = false;
    // The whole device is set anew, because the boot writes the reduced picture size back into it.
    world.thisDevice = {.platform = test.platform,
                        .memoryMegabytes = test.memory,
                        .screenWidth = test.width,
                        .screenHeight = test.height};
    const Ref<SceneObject> root = Boot();
    EXPECT_EQ(Global::GameManager()->GraphicQuality(), test.quality) << test.width;
    EXPECT_EQ(world.thisDevice.screenWidth, test.newWidth);
    EXPECT_EQ(world.thisDevice.screenHeight, test.newHeight);
    EXPECT_EQ(RenderState().maximumShaderDetail, test.detail);
    DestroyNow(root);
  }
}

TEST_F(GameManagerTest, AResizedWindowKeepsItsProportions) {
  Boot();
  world.thisDevice.screenWidth = 1600;
  world.thisDevice.screenHeight = 720;
  world.thisDevice.notch = {100, 0, 0, 0};
  // The width of 1600 comes down to 1280, a factor of 0.8, so the height becomes 576 and the notch
  // 80. The second frame must change nothing; a notch scaled twice would be 64.
  for (int frame = 0; frame < 2; ++frame) {
    world.RunFrame(0.02);
    EXPECT_EQ(world.thisDevice.screenWidth, 1280);
    EXPECT_EQ(world.thisDevice.screenHeight, 576);
    EXPECT_EQ(world.thisDevice.notch[0], 80);
  }
}

TEST_F(GameManagerTest, TheSettingsFileIsReadOrReplacedByTheDefaults) {
  struct Case {
    const char* text;
    int quality, server;
  };
  // Version, quality and server stand on a line each. A bad quality, such as x, falls back to 2 by
  // itself and the server 17 is still read, while another version discards the whole file, even a
  // usable 0 and 17.
  const Case cases[] = {
      {"16041701\n1\n17\n", 1, 17},
      {"16041701\r\n0\r\n3\r\n", 0, 3},
      {"16041701\nx\n17\n", 2, 17},
      {"16041701\n-1", 2, 0},
      {"16041701\n99\n0\n", 2, 0},
      {"1\n0\n17\n", 2, 0},
      {"", 2, 0},
      {"\xff\xfe", 2, 0},
  };
  for (const Case& test : cases) {
    Files().WriteData("GameSettingInfo", test.text);
    const Ref<SceneObject> root = Boot();
    EXPECT_EQ(Global::GameManager()->GraphicQuality(), test.quality) << test.text;
    EXPECT_EQ(Global::GameManager()->RecentServerID(), test.server) << test.text;
    const std::string errors = Global::LogManager()->LogText(LOG_TYPE::ERROR);
    // Damage is reported only for the texts without a number at the front. An old version is
    // replaced too, but not called damaged.
    const bool hasVersion = test.text[0] == '1';
    EXPECT_EQ(errors.find("is damaged") == errors.npos, hasVersion) << test.text;
    DestroyNow(root);
  }
}

TEST_F(GameManagerTest, AnUnusableSettingsFileDoesNotStopTheClient) {
  // A folder with the name of the file makes both reading and writing fail.
  std::filesystem::create_directories(std::filesystem::path(world.files.dataFolder) / "GameSettingInfo");
  Boot();
  // Empties the lines of the start, so that those found after the frame prove that the managers
  // still run.
  TakeTold();
  EXPECT_EQ(Global::GameManager()->GraphicQuality(), 2);
  EXPECT_NE(Global::LogManager()->LogText(LOG_TYPE::ERROR).find("GameSettingInfo can't be read"), std::string::npos);
  world.RunFrame(0);
  EXPECT_FALSE(TakeTold().empty());
  Global::GameManager()->SetRecentServer(5, true);
  // The choice holds for this run although it could not be saved.
  EXPECT_EQ(Global::GameManager()->RecentServerID(), 5);
  EXPECT_NE(Global::LogManager()->LogText(LOG_TYPE::ERROR).find("can't be saved"), std::string::npos);
}

TEST_F(GameManagerTest, TheDeviceTableLimitsThePresentQuality) {
  Boot();
  EXPECT_EQ(Global::GameManager()->GraphicQuality(), 2);
  const std::uint8_t row[] = {1, 0, 0, 0, 2, 'X', '1', 1, 0};
  // The table and the model arrive after the boot has chosen quality 2, so the limit has to reach
  // a client that is already running, and the picture shrinks along with the quality.
  ReadTableFile(TBL::DeviceSpecInfoTable::file, PackTableFile(row));
  world.thisDevice.model = "X1";
  Global::GameManager()->UpdateDeviceLimits();
  EXPECT_EQ(Global::GameManager()->GraphicQuality(), 0);
  EXPECT_EQ(world.thisDevice.screenWidth, 960);
}

TEST_F(GameManagerTest, WhatIsSavedIsThereAtTheNextStart) {
  Ref<SceneObject> root = Boot();
  Global::GameManager()->SetGraphicQuality(1);
  Global::GameManager()->SetRecentServer(5, true);
  EXPECT_EQ(Files().ReadData("GameSettingInfo"), "16041701\n1\n5\n");
  // Otherwise the first manager would stay, and the values would come from its memory instead of
  // the file.
  DestroyNow(root);
  Boot();
  EXPECT_EQ(Global::GameManager()->GraphicQuality(), 1);
  EXPECT_EQ(Global::GameManager()->RecentServerID(), 5);
}

TEST_F(GameManagerTest, ACooperativeBattleRaisesTheQualityAndGivesItBack) {
  world.thisDevice.memoryMegabytes = 1200;
  Boot();
  GameManager& game = *Global::GameManager();
  game.SetGraphicQuality(0);
  game.SetPrevGameSetting();  // no cooperative battle before: the player's choice stays
  EXPECT_EQ(game.GraphicQuality(), 0);
  // With 1200 MB the battle gets quality 1, and the 0 from before is what SetPrevGameSetting
  // returns to.
  game.SetGameSettingByMemory(true);
  EXPECT_EQ(game.GraphicQuality(), 1);
  game.SetPrevGameSetting();
  EXPECT_EQ(game.GraphicQuality(), 0);
}

TEST_F(GameManagerTest, DataIsSharedByItsType) {
  struct BattleSetting {
    int stage = 0;
  };
  Boot();
  GameManager& game = *Global::GameManager();
  // The first request makes the object and the second gets the same one, or stage would be 0
  // again. A Global is not made this way: the answer is null until SetData supplies one.
  game.GetData<BattleSetting>()->stage = 3;
  EXPECT_EQ(game.GetData<BattleSetting>()->stage, 3);
  EXPECT_FALSE(game.GetData<Global>());
  game.SetData(Global::Instance());
  EXPECT_EQ(game.GetData<Global>(), Global::Instance());
}

TEST_F(GameManagerTest, LookUpTexturesArePublishedOnceTheyAreThere) {
  Boot();
  world.RunFrame(0);
  EXPECT_FALSE(RenderState().globals.Find("_SinTex"));
  // The frame before found no bundle and published nothing. The manager has to keep looking, since
  // the texture may come in any later frame.
  world.builtIn = std::make_unique<Bundle>(Bundle::Pack({{"LookUpTables/sintable", Bundle::Texture, ""}}));
  world.RunFrame(0);
  EXPECT_EQ(RenderState().globals.Get<Ref<Texture>>("_SinTex")->Name(), "sintable");
}

// A job that fires repeatedly. The timer itself is in the base class, which leaves it to the
// subclass to store the interval and to say that the job repeats.
class Repeating : public TimeEventJob {
 public:
  using TimeEventJob::TimeEventJob;
  bool IsRepeatable() const override { return true; }
  void SetRepetitionInterval(float interval) override { interval_ = interval; }
  float GetRepetitionInterval() const override { return interval_; }
  void ExecuteJob(float delta) override {
    if (UpdateTimer(delta)) CallBackEventDelegate("FIRED");
  }

 private:
  float interval_ = 0;
};

TEST(EventSchedulerTest, JobsReportTheirLifeAndFireInTime) {
  std::vector<std::string> heard;
  const auto hear = [&heard](std::string_view command, EventJob& job) {
    heard.push_back(job.Name() + " " + std::string(command));
  };
  EventScheduler scheduler;
  const auto job = std::make_shared<Repeating>("a", hear);
  EXPECT_TRUE(scheduler.AddEventJob(job));
  EXPECT_FALSE(scheduler.AddEventJob(std::make_shared<Repeating>("a", hear)));
  EXPECT_FALSE(scheduler.AddEventJob(nullptr));
  job->StartTimer(1);
  // Six steps of 0.4 make 2.4 seconds, in which a timer of 1 second runs out twice. The rejected
  // duplicate and the null job leave no line in heard.
  for (int i = 0; i < 6; ++i) scheduler.ExecuteAllJob(0.4f);
  scheduler.RemoveEventJobWithName("");
  scheduler.RemoveEventJobWithName("a");
  EXPECT_EQ(heard, (std::vector<std::string>{"a START_EVENT_JOB", "a FIRED", "a FIRED", "a END_EVENT_JOB"}));
  TimeEventJob once("b", nullptr);
  // A timer can also be given a point in time. Then the clock decides and not the delta, which is
  // 0 here, and a job that does not repeat is due just once.
  once.StartTimer(DateTime::Now() + TimeSpan::Seconds(60));
  EXPECT_FALSE(once.UpdateTimer(0));
  once.StartTimer(DateTime::Now() - TimeSpan(1));
  EXPECT_TRUE(once.UpdateTimer(0));
  EXPECT_FALSE(once.UpdateTimer(0));
}

}  // namespace
