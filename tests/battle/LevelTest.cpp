/*
 * Takes a battle through its life: loading a battlefield scene has to bring a manager with camera,
 * spawn points and bounds, and destroying the level has to take it away again. Cases that need the
 * battle go through Level::IngameManager(), which answers null until a level has come up, so they
 * run frames before they use it. The rest work on a single LevelSetting or on the battle settings,
 * which outlive one battle and must carry nothing over into the next.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/character/CharacterKinds.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/LevelSetting.h"
#include "battle/level/SpawnPoint.h"
#include "battle/stats/StatusManager.h"
#include "engine/Template.h"
#include "protocol/Room.h"
#include "tables/HuntTable.h"
#include "tests/battle/BattleTest.h"
#include "tests/core/HeardScreens.h"

namespace {

class LevelTest : public BattleTest {
 protected:
  // The name is a parameter of the lambda, not a capture: a coroutine copies its parameters into
  // its frame, while captures would die with the temporary closure before the load is done.
  void LoadLevel(std::string name) {
    Global::StartCoroutine([](std::string name) -> Task { co_await std::make_shared<SceneLoad>(name); }(name));
    RunUntil([&] { return Level::IngameManager() != nullptr; });
  }
};

TEST_F(LevelTest, ABattlefieldBringsTheBattleAndTakesItAway) {
  KeepAcrossScenes(Global::SceneObject());
  LoadLevel("Battle_FishMarket");
  IngameManager& battle = *Level::IngameManager();
  EXPECT_TRUE(Global::IsInGame());
  ASSERT_TRUE(battle.LevelSetting);
  ASSERT_TRUE(battle.PlayerCamera);
  ASSERT_TRUE(battle.CharacterSpawnPointManager);
  battle.CharacterSpawnPointManager->SetSpawnPoints();
  // Setting the points a second time must not add them again: the count below stays at 5.
  battle.CharacterSpawnPointManager->SetSpawnPoints();
  EXPECT_EQ(battle.MonsterSpawnPoint.size(), 5u);
  EXPECT_EQ(battle.BlueTeamSpawnPoint->GetSpawnPosition(), Vector3(0, 0.5f, -5));
  EXPECT_TRUE(battle.FindLevelAnchor(1));
  EXPECT_FALSE(battle.FindLevelAnchor(-1) || battle.FindLevelAnchor(4));

  Vector3 outside{0, 0.5f, 12};  // the wall stands 10.5 metres from the middle
  // The call corrects the place it is given and tells whether it had to: 10.5 less the radius of
  // 0.5 leaves z at 10, so the second call finds nothing to do.
  EXPECT_TRUE(battle.LevelSetting->CheckCharacterBound(outside, 0.5f));
  EXPECT_NEAR(outside.z, 10, 0.3f);
  EXPECT_FALSE(battle.LevelSetting->CheckCharacterBound(outside, 0.5f));

  Destroy(FindInScenes<Level>()->Host());
  world.RunFrame(0.02);
  EXPECT_FALSE(Level::IngameManager());
  EXPECT_FALSE(Global::IsInGame());
}

TEST_F(LevelTest, WhoLeavesTheGroundIsPutBack) {
  const Ref<LevelSetting> level = SceneObject::Create("Ground")->Add<LevelSetting>();
  level->groundColliderHeight = 2;
  struct Case {
    Vector3 from, to;
    GroundBoundErrorType error;
  };
  // The order of the checks shows in the mixed cases. At x 70 the low height of 1.8, under the
  // ground's 2, is reported and lifted to 2.5 while x stays; at z -70 the radius is reported, yet
  // the height comes down from 60 to 52 as well. A distance of exactly 50 still passes.
  const Case cases[] = {
      {{70, 1.8f, 0}, {70, 2.5f, 0}, GroundBoundErrorType::BelowMinHeight},
      {{0, 60, -70}, {0, 52, -50}, GroundBoundErrorType::OuterBoundRadius},
      {{0, 60, 0}, {0, 52, 0}, GroundBoundErrorType::UpperMaxHeight},
      {{50, 3, 0}, {50, 3, 0}, GroundBoundErrorType::None},
  };
  for (const Case& test : cases) {
    Vector3 place = test.from, velocity{0, 5, 0};
    EXPECT_EQ(level->CheckGroundBound(place, velocity), test.error);
    EXPECT_EQ(place, test.to);
  }
}

TEST_F(LevelTest, TheAutoBattleOptionsOutliveTheRun) {
  CurrentIngameSetting().SaveAutoBattleMode();
  EXPECT_EQ(world.files.ReadData("AutoBattleMode"), "16022901\nFalse\nFalse\n");
  struct Case {
    const char* file;
    bool isTutorial, local, network;
  };
  // A first line that doesn't match voids the others, and missing lines count as false. The
  // tutorial holds back only the local mode; blanks and small letters in "true" are accepted.
  const Case cases[] = {{"16022901\nTrue\nTrue\n", false, true, true},
                        {"16022901\nTrue\n true \n", true, false, true},
                        {"1\nTrue\nTrue\n", false, false, false},
                        {"16022901\n", false, false, false}};
  for (const Case& test : cases) {
    world.files.WriteData("AutoBattleMode", test.file);
    Global::IsTutorial_Ing = test.isTutorial;
    IngameSetting setting;
    setting.LoadAutoBattleMode();
    EXPECT_EQ(setting.LocalAutoBattleMode(), test.local) << test.file;
    EXPECT_EQ(setting.NetworkAutoBattleMode, test.network) << test.file;
  }
  Global::IsTutorial_Ing = false;
}

TEST_F(LevelTest, ABattleStartsWithNothingOfTheLastOne) {
  IngameSetting& setting = CurrentIngameSetting();
  std::string heard;
  HeardScreens screens{[&](const std::string& what) { heard = what; }};
  Global::SetScreens(&screens);
  BattleDescription raid;
  raid.IngameBattleType = IngameBattleType::LowRaid;
  raid.BattleTimeLimit = 90;
  EXPECT_TRUE(StartBattle(raid, 5));
  EXPECT_EQ(heard, "IngameBattlePage");
  const auto* const field = screens.pageData.Get<TBL::HuntTable::FieldInfo::Handle>();
  ASSERT_TRUE(field);
  EXPECT_EQ((*field)->Level_Path, "Battle_DeepChurch");
  EXPECT_TRUE(setting.IsRaid());

  // This description sets no time limit, so the 90 of the raid would show below if it were left
  // over.
  BattleDescription hunt;
  hunt.IngameBattleType = IngameBattleType::SingleNormal;
  hunt.MonsterHuntItem = TBL::HuntTable::MonsterHunt::Find(10101);
  EXPECT_TRUE(StartBattle(hunt, 1));
  EXPECT_FALSE(setting.IsRaid());
  EXPECT_EQ(setting.BattleTimeLimit, 0);
  EXPECT_TRUE(setting.MonterHuntGameType);
  // No field is found for 999: the start is refused and a message is heard instead of a page.
  EXPECT_FALSE(StartBattle(hunt, 999));
  EXPECT_EQ(heard, "message");
}

TEST_F(LevelTest, TheBattleKnowsWhoTakesPart) {
  SceneObject::Create("Level")->Add<Level>();
  world.RunFrame(0.02);
  IngameManager& battle = *Level::IngameManager();
  const auto make = [] {
    const Ref<Character> character = SceneObject::Create("Somebody")->Add<MonsterCharacter>();
    character->StatusManager->HPControl.Init(1);
    return character;
  };
  battle.PlayerCharacter = make();
  battle.AllyCompanions = {make(), nullptr, make()};
  const Ref<Character> boss = make();
  battle.SetEnemyBossCharacter(boss);
  boss->characterTeam = CharacterTeam::RedTeam;
  battle.SetIsInBattle(true);
  // The empty companion is skipped: the player, two companions and the boss make 4. The player
  // isn't counted among his own allies, so the next line finds 2.
  EXPECT_EQ(battle.AllCharacters().size(), 4u);
  EXPECT_EQ(battle.GetCharacters(battle.PlayerCharacter, false, true, true).size(), 2u);
  EXPECT_EQ(battle.GetCharacters(battle.PlayerCharacter, true, false, true), IngameManager::Characters{boss});

  boss->Battle->Die();
  Destroy(battle.AllyCompanions[0]->Host());  // its last hook takes it out of the lists
  world.RunFrame(0.02);
  EXPECT_EQ(battle.AllCharacters().size(), 2u);
}

}  // namespace
