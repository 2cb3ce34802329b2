/*
 * Checks how the root object starts, updates and ends the managers, and what remains when one of
 * them fails. The managers note each call as a line, and TakeTold returns the lines and empties
 * the list, so a comparison sees only what happened since the last one. The order of the lines is
 * part of what is tested.
 */
#include "tests/core/Boot.h"

namespace {

using GlobalTest = BootTest;

TEST_F(GlobalTest, ManagersHearOfEverythingInTheirOrders) {
  const Ref<SceneObject> root = Boot();
  EXPECT_EQ(TakeTold(),
            (Lines{"AssetBundleManager start with AssetBundleManagerSetting", "UIManager start with UIManagerSetting",
                   "NetworkManager start with NetworkManagerSetting", "PluginManager start with PluginManagerSetting",
                   "ContentsManager start with ContentsManagerSetting"}));
  EXPECT_EQ(root->GetAll<ManagerSetting>().size(), 18u);
  EXPECT_EQ(Global::GameManager()->RootObject(), nullptr);
  EXPECT_EQ(Global::LogManager()->RootObject()->Parent(), root);
  world.RunFrame(0);
  // The update has an order of its own, different from that of the start, so a manager can't be
  // moved in one round on the strength of another.
  EXPECT_EQ(TakeTold(),
            (Lines{"NetworkManager update", "UIManager update", "PluginManager update", "AssetBundleManager update"}));
  world.Focus(false);
  EXPECT_EQ(TakeTold().size(), 4u);
  Global::OnLevelStart();
  EXPECT_EQ(TakeTold(), (Lines{"UIManager level start", "NetworkManager level start", "PluginManager level start",
                               "AssetBundleManager level start"}));
  Global::OnLevelEnd();
  EXPECT_FALSE(Global::IsInGame());
  EXPECT_EQ(TakeTold(), (Lines{"UIManager level end", "NetworkManager level end", "PluginManager level end",
                               "AssetBundleManager level end"}));
  world.Quit();
  EXPECT_EQ(TakeTold(), (Lines{"PluginManager quit", "AssetBundleManager end", "NetworkManager end"}));
  // The quit has already ended AssetBundleManager and NetworkManager, and both are told again
  // here, so their end has to bear a second call.
  Global::DeinitializeManagers();
  EXPECT_EQ(TakeTold(), (Lines{"PluginManager end", "NetworkManager end", "UIManager end", "AssetBundleManager end"}));
  EXPECT_EQ(Global::GameManager(), nullptr);
  LogMessage("what still listens to the log must still be there");
  world.RunFrame(0);
  EXPECT_EQ(TakeTold(), Lines{});
}

TEST_F(GlobalTest, AFailingManagerKeepsNobodyElseFromHearing) {
  Boot();
  for (const std::string_view hook : {"UIManager level end", "NetworkManager update"}) {
    failing = hook;
    Global::OnLevelStart();
    TakeTold();
    Global::OnLevelEnd();
    world.RunFrame(0);
    // Four lines for the end of the level and four for the frame. The failing manager notes its
    // line as well, and those behind it in the order still get their turn.
    EXPECT_EQ(TakeTold().size(), 8u);
    EXPECT_FALSE(Global::IsInGame());
  }
  const std::string& log = Global::LogManager()->LogText(LOG_TYPE::EXCEPTION);
  EXPECT_NE(log.find("on purpose\n  in UIManager of Global"), std::string::npos) << log;
}

TEST_F(GlobalTest, ASecondRootObjectDestroysItself) {
  const Ref<SceneObject> first = Boot();
  GameManager* game = Global::GameManager();
  // The second object is gone by the time Boot returns, and the first keeps its place and its
  // managers.
  const Ref<SceneObject> second = Boot();
  EXPECT_FALSE(second);
  EXPECT_EQ(Global::SceneObject(), first);
  EXPECT_EQ(Global::GameManager(), game);
  // Even a change to an empty scene leaves the root object alive.
  world.ChangeScene("next", [] { return std::vector<Ref<SceneObject>>(); });
  world.RunFrame(0);
  EXPECT_TRUE(first);
}

TEST_F(GlobalTest, AFailingStartLeavesTheClientWithoutFramesButWithLevels) {
  failing = "NetworkManager start with NetworkManagerSetting";
  Boot();
  TakeTold();
  world.RunFrame(0);
  world.Focus(true);
  EXPECT_EQ(TakeTold(), Lines{});
  Global::OnLevelStart();
  // PluginManager is missing, since its start comes after the one that failed. NetworkManager
  // still hears of levels although its own start threw.
  EXPECT_EQ(TakeTold(),
            (Lines{"UIManager level start", "NetworkManager level start", "AssetBundleManager level start"}));
}

TEST_F(GlobalTest, SettingsAreFoundBelowTheRootObjectAndSeedsRepeat) {
  std::vector<std::uint32_t> draws;
  for (int i = 0; i < 2; ++i) {
    // Built outside the scene, so that the seed flag and the settings below the root are in place
    // before Enter starts the Global.
    const Ref<SceneObject> root = SceneObject::CreateOutside("Global");
    root->Add<Global>()->UseCustomRandomSeed = true;
    SceneObject::Create("settings", root)->Add<GameManagerSetting>()->FrameRate = 30;
    world.Enter({{root}});
    EXPECT_EQ(Time().targetFrameRate, 30);
    draws.push_back(SharedRandom().Next());
    DestroyNow(root);
  }
  EXPECT_EQ(draws[0], draws[1]);
}

TEST_F(GlobalTest, RoutinesWithoutAnOwnerBelongToTheGameManager) {
  Boot();
  // The wait of 9 seconds keeps the routine running, as no frame passes here. The lambda dies at
  // once, which is harmless only because it captures nothing that the routine could use later.
  const Task task = Global::StartCoroutine([]() -> Task { co_await Seconds(9); }());
  EXPECT_TRUE(task.IsRunning());
  Global::StopCoroutine(task);
  EXPECT_FALSE(task.IsRunning());
  EXPECT_THROW(Global::StartCoroutine(Task()), std::invalid_argument);
  EXPECT_THROW(Global::StopCoroutine(Task()), std::invalid_argument);
}

}  // namespace
