/*
 * Runs small behaviour trees, written as JSON in the tests, in a world with frames of 0.1 seconds
 * and compares the order in which their tasks are called. The tasks append their steps to one
 * shared string, so a whole run can be read as a line such as "a+ a a- b+ ". The fixture registers
 * the tasks and makes a content folder of its own; each tree is written there before its owner is
 * created. The last test builds trees directly from faulty texts and looks at the reasons they
 * give.
 */
#include "engine/World.h"
#include "engine/behaviour/BehaviourTreeOwner.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace {

// Global because the tasks are plain functions without captures and have no other place to write
// to. The fixture empties it before each test.
std::string told;  // what the tasks did, in order

void Tell(BehaviourRun& run, std::string_view step) {
  told += run.Get<std::string>("name", "?") + std::string(step) + " ";
}
// Count writes "+" at its start, its bare name at an update and "-" at its end. AtOnce is over
// within its own start and has no update, and Is is a mere condition.
constexpr BehaviourTask tasks[] = {
    {"Count", [](BehaviourRun& run) { Tell(run, "+"); },
     [](BehaviourRun& run) {
       Tell(run, "");
       // When the time is up, both Ends are called and the first one holds. A Count without
       // seconds ends with true and then with false, and the Sequence of the first test still goes
       // on to b.
       if (run.ElapsedTime() >= run.Get<float>("seconds")) run.End(run.Get<bool>("succeeds", true));
       run.End(false);  // too late, or for one without time
     },
     [](BehaviourRun& run) { Tell(run, "-"); }},
    {"AtOnce",
     [](BehaviourRun& run) {
       // Given as "$Result", the parameter stands for a variable of the tree, and setting it
       // writes to that variable. Most of the trees give no "out" at all, and then this must do no
       // harm.
       run.Set("out", std::string("set"));
       run.End(run.Get<bool>("succeeds", true));
       Tell(run, "!");  // its step goes on behind the end
     }},
    {.name = "Is", .check = [](BehaviourRun& run) { return run.Get<bool>("value"); }},
};

class BehaviourTreeTest : public testing::Test {
 protected:
  BehaviourTreeTest() {
    RegisterComponent<BehaviourTreeOwner>();
    RegisterBehaviourTasks(tasks);
    std::filesystem::create_directories(folder_ / "behaviours");
    world.files.contentFolder = folder_.string();
    told.clear();
  }
  ~BehaviourTreeTest() override { std::filesystem::remove_all(folder_); }

  // The stream is a temporary and closes at the end of its statement, so the text is complete on
  // disk before the owner is added. The owner isn't told any name, so the file has to keep this
  // one.
  Ref<BehaviourTreeOwner> Run(const std::string& tree) {
    std::ofstream(folder_ / "behaviours" / "Fight.json") << tree;
    const auto owner = SceneObject::Create("Somebody")->Add<BehaviourTreeOwner>();
    return owner;
  }
  void Frames(int count) {
    for (; count > 0; --count) world.RunFrame(0.1);
  }

  // The process id keeps test programs that run side by side out of each other's folder, which the
  // destructor removes.
  const std::filesystem::path folder_ =
      std::filesystem::temp_directory_path() / ("behaviour-test-" + std::to_string(getpid()));
  World world;
};

TEST_F(BehaviourTreeTest, TheNextTaskStartsWithTheEndOfTheLastAndIsUpdatedATickLater) {
  Run(R"({"tree": {"Sequence": [{"Count": {"name": "a"}}, {"Count": {"name": "b"}}, {"AtOnce": {"name": "c"}}]}})");
  Frames(1);
  EXPECT_EQ(told, "a+ ");
  Frames(1);
  EXPECT_EQ(told, "a+ a a- b+ ");
  Frames(1);
  EXPECT_EQ(told, "a+ a a- b+ b b- c! ");
  Frames(1);  // behind its end it begins anew, but not in the same tick
  EXPECT_EQ(told, "a+ a a- b+ b b- c! a+ ");
}

TEST_F(BehaviourTreeTest, SelectorsTakeTheFirstThatSucceeds) {
  // In the first tick a fails, Not turns the true Tired into a failure, b succeeds and c is not
  // reached. The second Not then fails the Sequence before d. With Tired false the Selector is
  // content with Not, so b is left out and d has its turn.
  const auto owner = Run(R"({"variables": {"Tired": true, "Result": "none"},
    "tree": {"Sequence": [
      {"Selector": [{"AtOnce": {"name": "a", "succeeds": false}}, {"Not": {"Is": {"value": "$Tired"}}},
                    {"AtOnce": {"name": "b", "out": "$Result"}}, {"AtOnce": {"name": "c"}}]},
      {"Not": {"Is": {"value": "$Tired"}}},
      {"AtOnce": {"name": "d"}}]}})");
  Frames(1);
  EXPECT_EQ(told, "a! b! ");
  EXPECT_EQ(*owner->Get<std::string>("Result"), "set");
  told.clear();
  EXPECT_TRUE(owner->Set("Tired", false));
  // Set refuses a float for a bool variable as well as a name the tree doesn't declare, and says
  // so by returning false.
  EXPECT_FALSE(owner->Set("Tired", 1.0f) || owner->Set("Unknown", true));
  Frames(1);
  EXPECT_EQ(told, "a! d! ");
}

TEST_F(BehaviourTreeTest, WhatGoesOnIsEndedByARestartAndByTheSwitch) {
  const auto owner =
      Run(R"({"restart": "Again", "variables": {"Again": false}, "tree": {"Count": {"name": "a", "seconds": 9}}})");
  // Frames of 0.1 add up to 0.1, 0.2 and 0.3, and the third is the first to reach 0.25.
  owner->updateInterval = 0.25f;
  Frames(2);
  EXPECT_EQ(told, "") << "it ticks only every third frame";
  Frames(1);
  EXPECT_EQ(told, "a+ ");
  owner->updateInterval = 0;
  // The restart ends the running task and starts it anew within one tick, without an update
  // between. The variable is set back to false, or the tree would restart at each tick.
  owner->Set("Again", true);
  Frames(1);
  EXPECT_EQ(told, "a+ a- a+ ");
  EXPECT_FALSE(*owner->Get<bool>("Again"));
  // Switching off ends the task at once, before any further frame, and the frame below must add
  // nothing.
  SetEnabled(owner, false);
  EXPECT_EQ(told, "a+ a- a+ a- ");
  Frames(1);
  EXPECT_EQ(told, "a+ a- a+ a- ");
}

TEST_F(BehaviourTreeTest, TextsThatCannotBeUsedSayWhy) {
  const std::pair<const char*, const char*> cases[] = {
      {R"({"tree": "Fly"})", "no task 'Fly'"},
      {R"({"tree": {"Sequence": []}})", "a Sequence has a list"},
      {R"({"tree": {"Count": {"name": []}}})", "'name' is neither"},
      {R"({})", "tree"},
  };
  for (const auto& [text, reason] : cases) {
    try {
      // The constructor has to throw, so the next line is reached only by a text that was wrongly
      // accepted. The reason is looked for as a part of the message.
      BehaviourTree("Test", text);
      ADD_FAILURE() << text;
    } catch (const std::runtime_error& error) {
      EXPECT_NE(std::string(error.what()).find(reason), std::string::npos) << error.what();
    }
  }
}

}  // namespace
