/*
 * Checks how the character manager loads, shares, takes back and destroys characters. Requests are
 * answered later, so each test asks first, runs the world until the answers have come, and then
 * looks at the count and the character of each answer. The count tells whether an asker was
 * answered exactly once, or not at all after his task was stopped. ReleaseCharacter() keeps a
 * character for the next asker, while ClearCharacters() does away with them.
 */
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "tests/battle/BattleTest.h"

namespace {

class CharacterManagerTest : public BattleTest {
 protected:
  CharacterManagerTest() {
    // Only these two templates are there, and the last test relies on that: it asks for a
    // character whose template is missing.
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
  // A character that was given back is switched off but kept, so the third asker gets the same
  // one, taken out from under its parent again.
  EXPECT_FALSE(first->character->Host()->IsActiveInScene());
  const auto third = Ask(Own(kYssa));
  RunUntil([&] { return third->count > 0; });
  EXPECT_EQ(third->character, first->character);
  EXPECT_FALSE(third->character->Host()->Parent());
  // Leaves time for an answer that might come twice. Three askers must add up to three answers.
  Run(1);
  EXPECT_EQ(first->count + second->count + third->count, 3);
}

// A screen that closes stops its tasks; another may ask again at once.
TEST_F(CharacterManagerTest, ARequestThatIsStoppedWhileItLoadsLeavesNothing) {
  Task task;
  const auto stopped = Ask(Own(kYssa), &task);
  const auto waiting = Ask(Own(kYssa));
  // Both requests wait for the same character. Stopping one must neither answer it nor take the
  // character from the other.
  task.Stop();
  RunUntil([&] { return waiting->count > 0; });
  EXPECT_TRUE(waiting->character);
  EXPECT_EQ(stopped->count, 0);
  EXPECT_EQ(characters().Count(), 1u);
}

// Characters that are given back serve whoever comes next; what nobody keeps is gone after a page change.
TEST_F(CharacterManagerTest, AHundredCharactersComeAndGo) {
  SceneObject::Create("Level")->Add<Level>();
  world.RunFrame(0.02);
  // Counted after the level has had its first frame, so that what the level creates isn't mistaken
  // for leftovers of the crabs.
  const std::size_t before = FindAllInScenes<Component>().size();
  std::vector<std::shared_ptr<Given>> crabs;
  for (int i = 0; i < 100; ++i) crabs.push_back(AskMonster(kReefCrab, 101));
  RunUntil([&] { return std::ranges::all_of(crabs, [](const auto& crab) { return crab->count == 1; }); });
  std::set<ObjectId> different;
  for (const auto& crab : crabs) {
    ASSERT_TRUE(crab->character);
    // Keeps ids rather than references, so that the crabs can be recognised when they come back.
    different.insert(crab->character.Id());
    crab->character->InitializeForIngame();
  }
  EXPECT_EQ(different.size(), 100u);
  Run(0.2);

  for (const auto& crab : crabs) {
    characters().ReleaseCharacter(crab->character);
    characters().ReleaseCharacter(crab->character);  // twice is once
  }
  const auto first = AskMonster(kReefCrab, 101), second = AskMonster(kReefCrab, 101);
  RunUntil([&] { return first->count > 0 && second->count > 0; });
  EXPECT_TRUE(different.contains(first->character.Id()));
  EXPECT_TRUE(first->character->Host()->IsActiveInScene());
  // Had the second release put a crab among the free ones twice, both askers could be given the
  // same one.
  EXPECT_NE(first->character, second->character);

  characters().ClearCharacters(false);
  Run(0.1);
  // These two were never given back, and still they are gone along with the 98 others.
  EXPECT_EQ(characters().Count(), 0u);
  EXPECT_EQ(FindAllInScenes<Component>().size(), before);
}

TEST_F(CharacterManagerTest, ACharacterThatIsGivenBackWhileSomebodyElseSetsItUpStillReachesHim) {
  const auto first = Ask(Own(kYssa)), second = Ask(Own(kYssa));
  RunUntil([&] { return first->count > 0; });
  // The case arises only if the second asker is still waiting. If both were answered together,
  // there is nothing to give back, and the checks below hold anyway.
  if (second->count == 0) characters().ReleaseCharacter(first->character);
  RunUntil([&] { return second->count > 0; });
  ASSERT_EQ(second->character, first->character);
  // "CharacterManager" is the parent of characters that wait for their next use, and one that is
  // in use must not be among them.
  if (second->character->Host()->Parent()) EXPECT_NE(second->character->Host()->Parent()->Name(), "CharacterManager");
  EXPECT_FALSE(second->character->IsReleasedCharacter);
}

TEST_F(CharacterManagerTest, WhatCantBeMadeIsNone) {
  const auto unknown = Ask(Own(999)), withoutTemplate = Ask(Own(3));
  const auto monster = AskMonster(999, 101);
  // Failure is an answer too: each asker hears once, with no character, and so doesn't wait
  // forever.
  RunUntil([&] { return unknown->count + withoutTemplate->count + monster->count == 3; });
  EXPECT_FALSE(unknown->character || withoutTemplate->character || monster->character);
  EXPECT_EQ(characters().Count(), 0u);
}

}  // namespace
