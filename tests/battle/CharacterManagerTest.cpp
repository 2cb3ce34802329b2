#include "battle/animation/CharacterAnimation.h"
#include "tests/battle/BattleTest.h"

namespace {

class CharacterManagerTest : public BattleTest {
 protected:
  CharacterManagerTest() {
    AddContent("Characters/Melee");
    AddContent("Monsters/ReefCrab");
  }
  static constexpr int kYssa = 2, kReefCrab = 1001;

  static CharacterRequest Own(int id) {
    CharacterRequest request;
    request.id = id;
    request.isPlayerOwnedCharacter = true;
    return request;
  }
};

TEST_F(CharacterManagerTest, EverybodyWhoAsksForAnOwnCharacterGetsTheSameOneOnce) {
  const auto first = Ask(Own(kYssa)), second = Ask(Own(kYssa));
  RunUntil([&] { return first->count > 0 && second->count > 0; });
  ASSERT_TRUE(first->character);
  EXPECT_EQ(first->character, second->character);
  EXPECT_TRUE(first->character->IsPlayer());
  EXPECT_EQ(first->character->displayName, "Yssa");
  EXPECT_EQ(characters().Count(), 1u);

  characters().ReleaseCharacter(first->character);
  EXPECT_FALSE(first->character->Host()->IsActiveInScene());
  const auto third = Ask(Own(kYssa));
  RunUntil([&] { return third->count > 0; });
  EXPECT_EQ(third->character, first->character);
  EXPECT_FALSE(third->character->Host()->Parent());
  Run(1);
  EXPECT_EQ(first->count + second->count + third->count, 3);
}

// A screen that closes stops its tasks; another may ask again at once.
TEST_F(CharacterManagerTest, ARequestThatIsStoppedWhileItLoadsLeavesNothing) {
  Task task;
  const auto stopped = Ask(Own(kYssa), &task);
  const auto waiting = Ask(Own(kYssa));
  task.Stop();
  RunUntil([&] { return waiting->count > 0; });
  EXPECT_TRUE(waiting->character);
  EXPECT_EQ(stopped->count, 0);
  EXPECT_EQ(characters().Count(), 1u);
}

}  // namespace
