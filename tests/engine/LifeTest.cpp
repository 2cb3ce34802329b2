/*
 * Checks the life of objects and components: when their hooks run, in which order, and what
 * becomes of references, look-ups and time. A witness writes a line for each hook and can then
 * change the world from inside it, so the expected lists show the exact sequence. Creating and
 * activating call hooks at once, starting and updating belong to a frame, and the last hooks of
 * destroyed objects wait for the frame's end. TakeLines empties the shared list between the steps.
 */
#include "engine/World.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

namespace {

using Lines = std::vector<std::string>;

Lines lines;

Lines TakeLines() { return std::exchange(lines, {}); }

// Writes down its hooks, and does what the test says when one runs.
class Witness : public Component {
 public:
  std::string name;
  std::function<void(const std::string& hook)> react;

  void OnCreated() override { Note("created"); }
  void OnEnabled() override { Note("enabled"); }
  void OnStarted() override { Note("started"); }
  void OnDisabled() override { Note("disabled"); }
  void OnDestroyed() override { Note("destroyed"); }
  void Update() override { Note("update"); }
  void LateUpdate() override { Note("late"); }
  void FixedUpdate() override { Note("fixed"); }

 private:
  void Note(const std::string& hook) {
    lines.push_back((name.empty() ? Host() ? Host()->Name() : "?" : name) + " " + hook);
    // The line is written first, so it stands before everything that the reaction causes, even if
    // that throws.
    if (react) react(hook);
  }
};

// The base is named when the type is registered, which lets a search for Witness find a Leader.
class Leader : public Witness {};
// This type is never registered, so it can't be added, and looking for it finds nothing.
class Unmade : public Component {};

struct Named {
  virtual ~Named() = default;
  virtual std::string Title() const = 0;
};

class Knight : public Component, public Named {
 public:
  std::string Title() const override { return "knight"; }
};

class LifeTest : public testing::Test {
 protected:
  LifeTest() {
    RegisterComponent<Witness>();
    RegisterComponent<Leader, Witness>();
    RegisterComponent<Knight, Component, Named>();
    // The list is global and outlives each test, so what the last one left is dropped.
    TakeLines();
  }

  // A tree outside the scene, "a/b" below "top": one witness each.
  static Ref<SceneObject> MakeTree() {
    // Outside the scene no hooks run, not even for adding components, until the world takes the
    // tree in.
    Ref<SceneObject> top = SceneObject::CreateOutside("top");
    Ref<SceneObject> a = SceneObject::Create("a", top);
    Ref<SceneObject> b = SceneObject::Create("b", a);
    for (const auto& object : {top, a, b}) object->Add<Witness>();
    return top;
  }

  World world;
};

TEST_F(LifeTest, HooksRunInTheOrderOfALife) {
  Ref<SceneObject> object = SceneObject::Create("hero");
  Ref<Witness> witness = object->Add<Witness>();
  EXPECT_EQ(TakeLines(), (Lines{"hero created", "hero enabled"}));
  world.RunFrame(0.03);
  EXPECT_EQ(TakeLines(), (Lines{"hero started", "hero fixed", "hero update", "hero late"}));
  SetEnabled(witness, false);
  // Repeating a state calls no hook, and a disabled component takes no part in the frame.
  SetEnabled(witness, false);
  world.RunFrame(0.01);
  EXPECT_EQ(TakeLines(), (Lines{"hero disabled"}));
  SetEnabled(witness, true);
  Destroy(object);
  // References are false directly after Destroy, while the hooks for the end run only in the next
  // frame.
  EXPECT_FALSE(object);
  EXPECT_FALSE(witness);
  EXPECT_EQ(TakeLines(), (Lines{"hero enabled"}));
  world.RunFrame(0);
  EXPECT_EQ(TakeLines(), (Lines{"hero disabled", "hero destroyed"}));
}

TEST_F(LifeTest, WhatOneCallActivatesIsAllCreatedBeforeTheFirstIsEnabled) {
  Ref<SceneObject> top = MakeTree();
  EXPECT_EQ(TakeLines(), Lines{});
  world.Enter({{top}});
  EXPECT_EQ(TakeLines(), (Lines{"top created", "a created", "b created", "top enabled", "a enabled", "b enabled"}));
  SetActive(top->FindPath("a"), false);
  EXPECT_EQ(TakeLines(), (Lines{"a disabled", "b disabled"}));
  SetActive(top, false);
  // Below an inactive parent this only stores the state. It takes effect when top is activated,
  // and nothing is created a second time.
  SetActive(top->FindPath("a"), true);
  EXPECT_EQ(TakeLines(), (Lines{"top disabled"}));
  SetActive(top, true);
  EXPECT_EQ(TakeLines(), (Lines{"top enabled", "a enabled", "b enabled"}));
}

TEST_F(LifeTest, HooksMayChangeWhatIsBeingActivated) {
  Ref<SceneObject> top = MakeTree();
  Ref<SceneObject> b = top->FindPath("a/b");
  top->Get<Witness>()->react = [&](const std::string& hook) {
    // The object b is switched off before its turn comes, so it is never created, and later has no
    // end to report either.
    if (hook == "created") SetActive(b, false);
    // The object a was created but not yet enabled, so it gets its destroyed hook without a
    // disabled one.
    if (hook == "enabled") Destroy(top->FindPath("a"));
  };
  world.Enter({{top}});
  EXPECT_EQ(TakeLines(), (Lines{"top created", "a created", "top enabled"}));
  world.RunFrame(0);
  EXPECT_EQ(TakeLines(), (Lines{"top started", "top update", "top late", "a destroyed"}));
}

TEST_F(LifeTest, AFailingHookEndsAlone) {
  Ref<SceneObject> top = MakeTree();
  top->Get<Witness>()->react = [](const std::string& hook) {
    // Neither the other components nor the later hooks of the same one are lost: top is still
    // enabled, started and updated.
    if (hook == "created" || hook == "update") throw std::runtime_error("on purpose");
  };
  world.Enter({{top}});
  world.RunFrame(0);
  EXPECT_EQ(TakeLines(),
            (Lines{"top created", "a created", "b created", "top enabled", "a enabled", "b enabled", "top started",
                   "a started", "b started", "top update", "a update", "b update", "top late", "a late", "b late"}));
}

TEST_F(LifeTest, UpdatesFollowTheOrderOfTypesThenOfCreation) {
  // Listed types come before the others. So the leader is first in Update, while in LateUpdate the
  // witnesses are listed and the leader comes last.
  const ComponentType* frame[] = {&componentTypeOf<Leader>};
  const ComponentType* late[] = {&componentTypeOf<Witness>};
  world.SetUpdateOrder(frame, late);
  SceneObject::Create("first")->Add<Witness>();
  SceneObject::Create("second")->Add<Leader>();
  Ref<Witness> third = SceneObject::Create("third")->Add<Witness>();
  world.RunFrame(0);
  TakeLines();
  SetEnabled(third, false);
  // Enabling it again doesn't move it to the end: its place comes from its creation.
  SetEnabled(third, true);
  SceneObject::Create("fourth")->Add<Witness>()->react = [](const std::string& hook) {
    // What is created during the updates starts in the same frame and takes part in LateUpdate,
    // but has no Update until the next one.
    if (hook == "update") SceneObject::Create("late comer")->Add<Witness>();
  };
  TakeLines();
  world.RunFrame(0);
  EXPECT_EQ(TakeLines(), (Lines{"fourth started", "second update", "first update", "third update", "fourth update",
                                "late comer created", "late comer enabled", "late comer started", "first late",
                                "third late", "fourth late", "late comer late", "second late"}));
}

TEST_F(LifeTest, ADestroyedObjectIsGoneForOthersAndBackForItsLastHooks) {
  Ref<SceneObject> top = MakeTree();
  world.Enter({{top}});
  Ref<SceneObject> a = top->FindPath("a");
  Ref<Witness> witness = top->FindPath("a/b")->Get<Witness>();
  Lines seen;
  witness->react = [&](const std::string& hook) {
    // For the time of the hooks the destroyed objects exist again, with the parents they had.
    seen.push_back(hook + (witness && witness->Host()->Parent() == a && a->Parent() == top ? " exists" : " gone"));
    // This has no effect: the destroyed hook still finds the old parent. Nothing new can be
    // created below a destroyed object or added to it either.
    witness->Host()->SetParent(nullptr);
    EXPECT_FALSE(SceneObject::Create("too late", a));
    EXPECT_FALSE(a->Add<Witness>());
  };
  Destroy(witness->Host());
  Destroy(a);
  EXPECT_FALSE(witness);
  EXPECT_EQ(top->ChildCount(), 0u);
  // The one that is left is the witness of top itself, since the search includes the object it
  // begins at.
  EXPECT_TRUE(top->GetAllBelow<Witness>(Visit::All).size() == 1);
  Destroy(top);
  TakeLines();
  world.RunFrame(0);
  EXPECT_EQ(seen, (Lines{"disabled exists", "destroyed exists"}));
  EXPECT_EQ(TakeLines(),
            (Lines{"b disabled", "b destroyed", "a disabled", "a destroyed", "top disabled", "top destroyed"}));
  EXPECT_FALSE(FindObject("b"));
}

TEST_F(LifeTest, AReferenceNeverFitsAnotherObjectInTheSamePlace) {
  std::vector<Ref<SceneObject>> old;
  for (int round = 0; round < 100; ++round) {
    Ref<SceneObject> object = SceneObject::Create("x");
    // Memory may be used again for the new object, but an old reference must not begin to fit it.
    for (const auto& ref : old) EXPECT_FALSE(ref);
    old.push_back(object);
    Destroy(object);
    world.RunFrame(0);
  }
  // References without a target are equal to each other, though their ids still differ. Reading
  // through one throws, while SetActive ignores it.
  EXPECT_TRUE(old[0] == old[1]);
  EXPECT_NE(old[0].Id(), old[1].Id());
  EXPECT_THROW(old[0]->Name(), NoTarget);
  SetActive(old[0], true);
}

TEST_F(LifeTest, ASceneChangeEndsTheOldSceneBeforeTheNewOneBegins) {
  const Ref<SceneObject> friendly = SceneObject::Create("friend");
  SceneObject::Create("old")->Add<Witness>()->react = [friendly](const std::string& hook) {
    // Objects that are made while the old scene ends belong to it and are ended too, before
    // anything of the new one is created.
    if (hook == "destroyed") SceneObject::Create("left over")->Add<Witness>();
    if (hook == "destroyed") Destroy(friendly);
  };
  // This puts the friend behind the old object, whose last hook then destroys it before its own
  // turn.
  friendly->SetSiblingIndex(1);
  friendly->Add<Witness>();
  Ref<SceneObject> kept = SceneObject::Create("kept", FindObject("old"));
  SceneObject::Create("kept child", kept)->Add<Witness>();
  // The kept object leaves its parent and becomes a root, otherwise it would end together with the
  // old object.
  KeepAcrossScenes(kept);
  world.RunFrame(0);
  world.ChangeScene("Lobby", [] { return std::vector{MakeTree()}; });
  // The change is only noted here; the next frame carries it out and calls the function that makes
  // the new tree.
  EXPECT_NE(world.SceneName(), "Lobby");
  TakeLines();
  world.RunFrame(0);
  EXPECT_EQ(world.SceneName(), "Lobby");
  Lines first = TakeLines();
  // The rest of the frame isn't of interest: the other hooks of the new tree and the updates of
  // the kept child.
  first.resize(12);
  EXPECT_EQ(first, (Lines{"old disabled", "old destroyed", "left over created", "left over enabled", "friend disabled",
                          "friend destroyed", "left over disabled", "left over destroyed", "top created", "a created",
                          "b created", "top enabled"}));
  ASSERT_TRUE(kept);
  EXPECT_FALSE(kept->Parent());
  // These are the new top and the kept object.
  EXPECT_EQ(RootObjects().size(), 2u);
}

TEST_F(LifeTest, LookUpsFollowTheRulesOfActivity) {
  Ref<SceneObject> top = SceneObject::Create("top");
  Ref<SceneObject> hidden = SceneObject::Create("hidden", top);
  Ref<SceneObject> below = SceneObject::Create("below", hidden);
  Ref<Leader> leader = below->Add<Leader>();
  below->Add<Knight>();
  SetActive(hidden, false);
  // A component is found on its own object even if that is inactive.
  EXPECT_EQ(below->Get<Witness>(), leader);
  EXPECT_EQ(below->Get<Named>()->Title(), "knight");
  EXPECT_FALSE(below->Get<Unmade>());
  EXPECT_FALSE(top->GetBelow<Witness>());
  EXPECT_TRUE(top->GetBelow<Witness>(Visit::All));
  // The state of the object where the search begins doesn't count, only what lies below it.
  EXPECT_TRUE(hidden->GetBelow<Witness>());
  EXPECT_FALSE(FindInScenes<Named>());
  // Searches through the whole scene see active objects only, while a path leads to inactive ones
  // too.
  EXPECT_FALSE(FindObject("below"));
  EXPECT_TRUE(top->FindPath("hidden/below"));
  SetActive(hidden, true);
  EXPECT_TRUE(FindInScenes<Named>());
  EXPECT_EQ(FindObject("below"), below);
  EXPECT_THROW(top->Add<Unmade>(), std::logic_error);
}

TEST_F(LifeTest, TimeStandsStillDuringAPauseAndSkipsLongFrames) {
  SceneObject::Create("x")->Add<Witness>();
  // Scaled time stops and with it the fixed steps, but Update and LateUpdate go on.
  Time().scale = 0;
  world.RunFrame(0.1);
  EXPECT_EQ(TakeLines(), (Lines{"x created", "x enabled", "x started", "x update", "x late"}));
  EXPECT_EQ(Time().delta, 0);
  EXPECT_FLOAT_EQ(Time().unscaledDelta, 0.1f);
  Time().scale = 1;
  world.RunFrame(5);
  // A frame counts for a third of a second at most, so five seconds give 16 fixed steps and not
  // hundreds. The time since the start isn't cut: 0.1 + 5 = 5.1.
  EXPECT_FLOAT_EQ(Time().delta, 1.0f / 3);
  EXPECT_EQ(std::ranges::count(lines, "x fixed"), 16);
  EXPECT_DOUBLE_EQ(Time().sinceStart, 5.1);
}

}  // namespace
