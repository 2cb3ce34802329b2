/*
 * Checks that a hero can hand the battle over to a second body and get it back. The wolf takes his
 * place as player and in the battle's list, with his health and silence; at the end these return
 * to the hero, together with the spot where the wolf stood. The body takes some frames to make, so
 * one case waits for it and the other ends the change at various moments of the making.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/buffs/BuffManager.h"
#include "battle/stats/StatusManager.h"
#include "tests/battle/BattleTest.h"

namespace {

// A hero in a battle, who can turn into a wolf.
class MetamorphosisTest : public BattleTest {
 protected:
  // The order counts: content is added before a character is asked for, the level gets a frame
  // before its manager is used, and the battle begins once the player is in place.
  MetamorphosisTest() {
    AddContent("Characters/Melee");
    AddContent("Characters/TideWolf");
    SceneObject::Create("Level")->Add<Level>();
    world.RunFrame(0.02);
    CharacterRequest request;
    request.id = 2;
    const auto given = Ask(request);
    RunUntil([&] { return given->count > 0; });
    hero = given->character;
    SetActive(hero, true);
    hero->Host()->SetPosition({1, 0, 2});
    hero->InitializeForIngame();
    Level::IngameManager()->PlayerCharacter = hero;
    Global::IsGameStart = true;
    Level::IngameManager()->SetIsInBattle(true);
  }
  static constexpr int kTideWolf = 201;
  Ref<Character> hero;
};

TEST_F(MetamorphosisTest, TheSecondBodyTakesOverAndGivesBack) {
  hero->Battle->SetHealthPoint(30);
  hero->Battle->IsSilentState = true;
  hero->StartMetamorphosis(kTideWolf);
  hero->StartMetamorphosis(kTideWolf);  // one at a time
  RunUntil([&] { return static_cast<bool>(hero->MetamorphicCharacter); });
  const Ref<Character> wolf = hero->MetamorphicCharacter;
  EXPECT_EQ(Level::IngameManager()->PlayerCharacter, wolf);
  EXPECT_EQ(Level::IngameManager()->AllCharacters(), IngameManager::Characters{wolf});
  EXPECT_LT(Distance(wolf->Host()->Position(), hero->Host()->Position()), 0.05f);  // it falls to the ground
  EXPECT_FALSE(hero->Host()->IsActiveInScene());
  EXPECT_EQ(wolf->Battle->HealthPoint(), 30);
  EXPECT_TRUE(wolf->Battle->IsSilentState);
  EXPECT_EQ(wolf->NewBuffManager->Owner(), wolf);

  wolf->Battle->SetHealthPoint(20);
  wolf->Host()->SetPosition({3, 0, 0});
  hero->EndMetamorphosis();
  EXPECT_EQ(Level::IngameManager()->PlayerCharacter, hero);
  // No frame runs since the end, so the place is handed over exactly.
  EXPECT_EQ(hero->Host()->Position(), Vector3(3, 0, 0));
  EXPECT_EQ(hero->Battle->HealthPoint(), 20);
  EXPECT_TRUE(hero->Battle->IsSilentState);
  EXPECT_EQ(hero->NewBuffManager->Owner(), hero);
  EXPECT_TRUE(wolf->IsReleasedCharacter);
  EXPECT_NE(wolf->StatusManager, hero->StatusManager);  // its next user would heal the hero
}

// The buff may end while the body is still being made.
TEST_F(MetamorphosisTest, AChangeThatEndsEarlyLeavesNoBodyInTheBattle) {
  // From 0 to 5 frames pass before the end, and the half second afterwards gives a late body time
  // to turn up.
  for (int frames = 0; frames < 6; ++frames) {
    hero->StartMetamorphosis(kTideWolf);
    for (int frame = 0; frame < frames; ++frame) world.RunFrame(0.02);
    hero->EndMetamorphosis();
    Run(0.5);
    EXPECT_FALSE(hero->MetamorphicCharacter);
    EXPECT_TRUE(hero->Host()->IsActiveInScene());
    EXPECT_EQ(Level::IngameManager()->AllCharacters(), IngameManager::Characters{hero});
  }
  for (const Ref<Character>& character : FindAllInScenes<Character>()) EXPECT_EQ(character, hero);
}

}  // namespace
