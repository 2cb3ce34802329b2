#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/level/SpawnPoint.h"
#include "battle/stats/StatusManager.h"
#include "engine/Template.h"
#include "tests/battle/BattleTest.h"

namespace {

// The smallest real battle: one hero and one crab on a beach, both made from the sample game's tables.
class FightTest : public BattleTest {
 protected:
  FightTest() {
    KeepAcrossScenes(Global::SceneObject());
    for (const char* folder :
         {"Characters/Melee", "Monsters/ReefCrab", "Motions", "Weapons/MeleeWeapon", "Weapons/MeleeSub"}) {
      AddContent(folder, true);
    }
    Global::StartCoroutine([]() -> Task { co_await std::make_shared<SceneLoad>("Battle_FishMarket"); }());
    RunUntil([] { return Level::IngameManager() != nullptr; });
    IngameManager& battle = *Level::IngameManager();
    battle.CharacterSpawnPointManager->SetSpawnPoints();

    CharacterRequest request;
    request.id = 2;
    request.level = 5;
    const auto yssa = Ask(request), reefCrab = AskMonster(1001, 101);
    RunUntil([&] { return yssa->count > 0 && reefCrab->count > 0; });
    hero = yssa->character;
    crab = reefCrab->character;
    battle.PlayerCharacter = hero;
    battle.EnemySummons = {crab};
    Enter(hero, CharacterTeam::BlueTeam, battle.BlueTeamSpawnPoint);
    Enter(crab, CharacterTeam::RedTeam, battle.RedTeamSpawnPoint);
    Global::IsGameStart = true;
    battle.SetIsInBattle(true);
    battle.SetActiveCharacterAIs(true);
  }

  static void Enter(const Ref<Character>& character, CharacterTeam team, const Ref<SpawnPoint>& place) {
    character->characterTeam = team;
    SetActive(character, true);
    character->Host()->SetPosition(place->GetSpawnPosition());
    character->InitializeForIngame();
    character->AiController->Initialize();
    Global::StartCoroutine(character->AiController->SelectFirstBattlePhase(false));
  }

  Ref<Character> hero, crab;
};

TEST_F(FightTest, BothStandOnTheBeachAndLive) {
  Run(2);
  ASSERT_TRUE(hero && crab);
  EXPECT_EQ(Level::IngameManager()->AllCharacters(), (IngameManager::Characters{hero, crab}));
  EXPECT_FALSE(hero->IsDead() || crab->IsDead());
  EXPECT_EQ(hero->Level, 5);
  EXPECT_TRUE(hero->AiController->IsActiveAndEnabled() && crab->AiController->IsActiveAndEnabled());
}

TEST_F(FightTest, BlowsFallWhenTheAnimationSaysAndKillInTheEnd) {
  crab->Host()->SetPosition(hero->Host()->Position() + Vector3{0, 0, 1.2f});
  hero->Host()->SetRotation({});
  hero->StatusManager->Damage().weapon = {.attack = 40, .min = 90, .max = 110};
  const int whole = crab->Battle->HealthPoint();
  hero->Battle->RunAttack("MeleeAttack", false);
  Run(0.1);
  EXPECT_TRUE(hero->Is(MotionCount::Attack));
  EXPECT_EQ(crab->Battle->HealthPoint(), whole);  // the sword is still raised
  Run(0.5);
  EXPECT_LT(crab->Battle->HealthPoint(), whole);
  for (int i = 0; i < 3000 && !crab->IsDead(); ++i) {
    crab->Host()->SetPosition(hero->Host()->Position() + hero->Host()->Forward() * 1.2f);
    hero->Battle->RunAttack("MeleeAttack", false);
    Run(0.02);
  }
  EXPECT_TRUE(crab->IsDead());
  EXPECT_FALSE(hero->IsDead());
  EXPECT_EQ(crab->Battle->HealthPoint(), 0);
}

}  // namespace
