// Plays the controllers of all characters of the sample game, whatever happens around them.
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/CharacterRoot.h"
#include "tables/CharacterTable.h"
#include "tables/MonsterTable.h"
#include "tests/battle/BeachTest.h"

#include <random>

namespace {

// Loads the character, companion and monster folders, so that one test can put the whole cast on
// the field. The tests step the animators by hand through Play and then compare the state they are
// in and the motion counts they hold.
class ControllersTest : public BeachTest {
 protected:
  ControllersTest() : BeachTest(true) {
    for (const char* kind : {"Characters", "Companions", "Monsters"}) {
      for (const auto& folder : std::filesystem::directory_iterator(CONTENT_FOLDER "/resources/" + std::string(kind))) {
        const std::string path = fmt::format("{}/{}", kind, folder.path().filename().string());
        if (path != "Characters/Melee" && path != "Monsters/ReefCrab") AddContent(path, true);
      }
    }
  }

  // The id alone decides the way: one with a row in the monster table is asked for with that row's
  // Summon_Stat_ID, any other as a plain character request. The answer comes later, so the scene
  // runs until its count is above zero; before that there is no character to enter.
  Ref<Character> Make(int id) {
    CharacterRequest request;
    request.id = id;
    const auto monster = TBL::MonsterTable::Monster::Find(id);
    const auto given = monster ? AskMonster(id, monster->Summon_Stat_ID) : Ask(request);
    RunUntil([&] { return given->count > 0; });
    Enter(given->character, CharacterTeam::BlueTeam, Level::IngameManager()->BlueTeamSpawnPoint);
    return given->character;
  }
  // Nothing but the animators runs.
  static void Play(const std::vector<Ref<Character>>& all, double seconds) {
    // One call with 1 / 60.0 makes exactly one step, which the random test relies on to look at
    // the states after each frame. Over longer times rounding may add a step.
    for (; seconds > 0; seconds -= 1 / 60.0) {
      for (const Ref<Character>& one : all) one->Animation->BaseAnimator->Advance(1 / 60.f);
    }
  }
  static bool Stands(const Character& one) {
    return one.Animation->BaseAnimator->CurrentState().path == NameHash("Base.Alive.Standing.Idle");
  }
};

TEST_F(ControllersTest, WhatIsBelowTheGroundStaysThereUntilItEmerges) {
  const Ref<Character> eater = Make(1008);
  const Ref<Animator> animator = eater->Animation->BaseAnimator;
  const Ref<SceneObject> hips = animator->Host()->FindBelow("Bip001 Pelvis", Visit::All);
  // Measured from the animator's own object, so it tells how far the motion has lowered the body,
  // wherever the character stands.
  const auto height = [&] { return hips->Position().y - animator->Host()->Position().y; };
  // The trigger is given once. The way back up has to come from the controller itself during the
  // second five seconds, and TargetDisable has to be released with it.
  animator->SetTrigger(NameHash("Dive"));
  Play({eater}, 5);
  EXPECT_LT(height(), -2);
  EXPECT_TRUE(eater->Is(MotionCount::TargetDisable));
  Play({eater}, 5);
  EXPECT_TRUE(Stands(*eater));
  EXPECT_GT(height(), 0.3f);
  EXPECT_FALSE(eater->Is(MotionCount::TargetDisable));
}

// Random orders for half a minute; then all calm down, and no count may be left over.
TEST_F(ControllersTest, EverybodyFindsBackToStanding) {
  constexpr auto kCounts = static_cast<std::size_t>(MotionCount::Count);
  std::vector<Ref<Character>> all;
  for (const auto& row : TBL::CharacterTable::Character::Rows()) all.push_back(Make(row.character_id));
  for (const auto& row : TBL::MonsterTable::Monster::Rows()) all.push_back(Make(row.Monster_ID));
  Play(all, 1);
  // One flat list: count i of character c is at c * kCounts + i. With ten counts, entry 23 would
  // be count 3 of the third character, which is how the message at the end finds its name again.
  const auto counts = [&] {
    std::vector<int> read;
    for (const Ref<Character>& one : all) {
      for (std::size_t i = 0; i < kCounts; ++i) read.push_back(one->CountOf(static_cast<MotionCount>(i)));
    }
    return read;
  };
  // Standing may itself hold counts, so the end is compared with this and not with zero.
  const std::vector<int> resting = counts();
  // A fixed seed gives the same orders on each run, so a failure can be repeated.
  std::mt19937 random(1);
  std::set<std::int32_t> played;
  for (int i = 0; i < 1800; ++i) {
    for (const Ref<Character>& one : all) {
      // One character in eight gets an order in a frame, on average. Over 1800 frames that is
      // about 225 orders each.
      if (random() % 8) continue;
      Animator& animator = *one->Animation->BaseAnimator;
      const auto parameters = animator.Parameters();
      const Parameter& chosen = parameters[random() % parameters.size()];
      // Relies on the order of ParameterKind: the kinds up to Bool take yes or no, the ones after
      // it a number, here from 0 to 0.99.
      if (chosen.kind <= ParameterKind::Bool) {
        animator.SetBool(chosen.hash, random() % 2);
      } else {
        animator.SetFloat(chosen.hash, static_cast<float>(random() % 100) / 100);
      }
    }
    Play(all, 1 / 60.0);
    for (const Ref<Character>& one : all) played.insert(one->Animation->BaseAnimator->CurrentState().path);
  }
  // Guards the test itself: if the orders didn't arrive, everybody would keep standing and the
  // checks below would pass for nothing.
  EXPECT_GT(played.size(), 30u);
  // The wishes are repeated once a second for twenty seconds, so that long motions can end and
  // what follows them still finds the values that lead back to standing.
  for (int i = 0; i < 20; ++i) {
    for (const Ref<Character>& one : all) {
      Animator& animator = *one->Animation->BaseAnimator;
      for (const Parameter& parameter : animator.Parameters()) {
        const bool isWanted =
            parameter.name == "DownIdleEnd" || parameter.name == "IsOnGround" || parameter.name == "BattleIdle";
        if (parameter.kind <= ParameterKind::Bool) animator.SetBool(parameter.hash, isWanted);
        if (parameter.name == "MoveSpeedMultiplier") animator.SetFloat(parameter.hash, 1);
        if (parameter.name == "RightwardSpeed") animator.SetFloat(parameter.hash, 0);  // nobody turns on
      }
    }
    Play(all, 1);
  }
  for (const Ref<Character>& one : all) EXPECT_TRUE(Stands(*one)) << one->displayName;
  const std::vector<int> left = counts();
  for (std::size_t i = 0; i < left.size(); ++i) {
    EXPECT_EQ(left[i], resting[i]) << all[i / kCounts]->displayName << ", count " << i % kCounts;
  }
}

TEST_F(ControllersTest, AtHomeEverybodyStandsAtEase) {
  for (const auto& row : TBL::CharacterTable::Character::Rows()) {
    const Ref<Character> one = Make(row.character_id);
    one->Host()->Get<CharacterRoot>()->SetAnimatorController(false);
    // Cleared before the second of play, so that the sheathed weapon is judged by the controller
    // that was just put in.
    one->ResetMotionStates();
    Play({one}, 1);
    // Rows whose out-of-game controller path contains TideWolf pass whether or not the weapon is
    // sheathed.
    EXPECT_TRUE(one->Is(MotionCount::WeaponSheath) || row.OutGameAnimator_Path.find("TideWolf") != std::string::npos)
        << row.Name;
  }
}

}  // namespace
