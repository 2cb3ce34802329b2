/*
 * Checks how an animator runs the states of a controller written as text: fades, triggers, events,
 * bone poses, movement of the model and handlers that turn bones. Behaviours and components write
 * what they hear into one global list, which Told returns and empties. The fixture builds two
 * clips of a second and a small model to match, and its Play makes a controller, hands it to the
 * animator and runs one frame. That frame only enters the first state at time 0, so the times in
 * the tests count from there. Tests then go on either by whole frames of the world or by Advance
 * alone.
 */
#include "engine/animation/Animator.h"

#include "engine/World.h"
#include "engine/animation/ClipPlayer.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

// Texts name behaviours as code does, so these lie in no namespace.
static std::vector<std::string> told;

// Tells what it hears, as the combat states do when they raise and lower their counts.
class Witness : public StateBehaviour {
 public:
  std::string name;
  static std::span<const Member> Fields() {
    // Static, because the returned span only points to the table.
    static constexpr Member fields[] = {MEMBER(Witness, name)};
    return fields;
  }
  void OnStateEnter(Animator&, const StateInfo&, int) override { told.push_back("+" + name); }
  void OnStateExit(Animator&, const StateInfo&, int) override { told.push_back("-" + name); }
};

// Ends its own animator, in the middle of a step.
class Ender : public StateBehaviour {
 public:
  void OnStateEnter(Animator& animator, const StateInfo&, int) override {
    // Takes away the controller whose state is just being entered, so the animator must look again
    // after each behaviour before it goes on with the step.
    animator.SetController(nullptr);
    Destroy(animator.Host());
  }
};

// Switches its object off instead.
class Hider : public StateBehaviour {
 public:
  void OnStateEnter(Animator& animator, const StateInfo&, int) override { SetActive(animator.Host(), false); }
};

namespace {

class Ear : public Component {
 public:
  void Say(std::string text) { told.push_back(text); }
  void Count(int number) { told.push_back(std::to_string(number)); }
  static ComponentParts Parts() {
    static constexpr NamedOperation operations[] = {OPERATION(Ear, Say), OPERATION(Ear, Count)};
    return {.operations = operations};
  }
};

class Mover : public Component, public RootMotionHandler {
 public:
  float moved = 0;
  // With such a handler on the object the animator no longer moves the model itself but only
  // reports the step.
  void OnAnimatorMove(Animator& animator) override { moved += animator.DeltaPosition().z; }
};

// Turns the head by what the clips left, in each layer's pass.
class Looker : public Component, public InverseKinematicsHandler {
 public:
  void OnAnimatorIK(Animator& animator, int layer) override {
    told.push_back("look " + std::to_string(layer));
    const Ref<SceneObject> head = animator.Find(HumanBone::Head);
    // Adds to the rotation that it finds, so the result shows whether the clip's pose was restored
    // before each pass.
    animator.SetBoneRotation(HumanBone::Head, FromEuler({0, 30, 0}) * head->LocalRotation());
    // The test names no object for this bone, so the call must do without one.
    animator.SetBoneRotation(HumanBone::LeftEye, FromEuler({0, 30, 0}));
  }
};

constexpr std::int32_t kGo = NameHash("Go"), kHurt = NameHash("Hurt"), kSpeed = NameHash("Speed");

class AnimatorTest : public testing::Test {
 protected:
  AnimatorTest() {
    told.clear();
    RegisterComponent<Animator>();
    RegisterComponent<Ear>();
    RegisterComponent<Mover, Component, RootMotionHandler>();
    RegisterComponent<Looker, Component, InverseKinematicsHandler>();
    RegisterBehaviour<Witness>();
    RegisterBehaviour<Ender>();
    RegisterBehaviour<Hider>();
    // One second each; "Walk" goes 2 forward and turns the arm from 0 to 90 degrees.
    AnimationClip stand{.name = "Stand", .length = 1, .loops = true, .rotatedBones = {1}};
    AnimationClip walk{.name = "Walk", .length = 1, .loops = true, .rotatedBones = {1, 2}};
    // Has the name of a parameter, which lets the clip drive that value from 0 to 1.
    walk.curves.push_back({kSpeed, {}});
    // 31 samples for 30 steps, so both the start and the end of the second are stored.
    for (int i = 0; i <= 30; ++i) {
      const float part = static_cast<float>(i) / 30;
      stand.rotations.push_back({});
      // Rotations lie sample by sample in the order of rotatedBones, so each sample of the walk
      // adds two: first the hips, then the arm.
      walk.rotations.push_back({});
      walk.rotations.push_back(FromEuler({90 * part, 0, 0}));
      walk.rootPositions.push_back({0, 0, 2 * part});
      walk.curves[0].values.push_back(part);
    }
    // Each bone has its name, the place of its parent, which comes earlier in the list, and its
    // position at rest. The objects made below repeat these names and parents.
    motions_ = std::make_unique<MotionSet>(
        "Test", std::vector<MotionSet::Bone>{{"Root", -1, {}}, {"Hips", 0, {0, 1, 0}}, {"Arm", 1, {}}, {"Ear", 1, {}}},
        std::vector<AnimationClip>{stand, walk});
    host_ = SceneObject::Create("Model");
    const Ref<SceneObject> root = SceneObject::Create("Root", host_), hips = SceneObject::Create("Hips", root);
    hips->SetLocalPosition({0, 1, 0});
    arm_ = SceneObject::Create("Arm", hips);
    ear_ = SceneObject::Create("Ear", hips);
    animator_ = host_->Add<Animator>();
  }

  void Play(const std::string& text, const std::string& base = "{}") {
    // Whatever name the text asks for, it gets the same base text and the same motions. If the
    // text is wrong the constructor throws, and the controller from before stays in place.
    controller_ = std::make_unique<AnimatorController>(
        "Test", text, [&](std::string_view) { return base; }, [&](std::string_view) { return Ref(motions_.get()); });
    animator_->SetController(Ref(controller_.get()));
    world_.RunFrame(0.1);
  }
  std::vector<std::string> Told() { return std::exchange(told, {}); }
  using Words = std::vector<std::string>;

  World world_;
  std::unique_ptr<MotionSet> motions_;
  std::unique_ptr<AnimatorController> controller_;
  Ref<SceneObject> host_, arm_, ear_;
  Ref<Animator> animator_;
};

TEST_F(AnimatorTest, NamesHaveTheHashThatOtherPlayersKnow) {
  // The value lies above the range of a signed 32-bit number, so the cast turns it negative and
  // keeps its bits.
  EXPECT_EQ(NameHash("123456789"), static_cast<std::int32_t>(0xCBF43926));
  EXPECT_EQ(NameHash(""), 0);
}

// The new state is entered before the old one is left, so a count that both raise never falls to 0 in between.
TEST_F(AnimatorTest, FadesEnterBeforeTheyLeave) {
  Play(R"({"clips": "", "triggers": ["Hurt"], "bools": ["Go"], "states": {
    "Idle": {"clip": "Stand", "do": [{"Witness": {"name": "idle"}}], "to": ["Fight when Go in 0.25"]},
    "Fight": {"do": [{"Witness": {"name": "fight"}}], "states": {
      "One": {"clip": "Walk", "do": [{"Witness": {"name": "one"}}], "to": ["Two at 1 in 0.15"]},
      "Two": {"clip": "Stand"}}},
    "Pain": {"clip": "Stand", "from": ["any when Hurt in 0.15 again"], "do": [{"Witness": {"name": "pain"}}]}}})");
  EXPECT_EQ(Told(), Words({"+idle"}));
  animator_->SetBool(kGo, true);
  world_.RunFrame(0.1);
  // A state that holds others is entered before the one inside it. "Idle" is not left yet, because
  // the fade takes 0.25 seconds.
  EXPECT_EQ(Told(), Words({"+fight", "+one"}));
  EXPECT_EQ(animator_->CurrentState().path, NameHash("Base.Fight.One"));
  EXPECT_TRUE(animator_->IsInTransition());
  for (int i = 0; i < 3; ++i) world_.RunFrame(0.1);
  EXPECT_EQ(Told(), Words({"-idle"}));
  EXPECT_FALSE(animator_->IsInTransition());
  for (int i = 0; i < 8; ++i) world_.RunFrame(0.1);
  // "One" has reached the end of its clip and fades to "Two". Both lie in "Fight", so its
  // behaviour hears a second entry for "Two" before it hears the exit for "One".
  EXPECT_EQ(Told(), Words({"+fight"}));
  // Hurt in the middle of the fade: the oldest state is left at once, the next one when the new fade ends.
  animator_->SetTrigger(kHurt);
  world_.RunFrame(0.1);
  EXPECT_EQ(Told(), Words({"+pain", "-fight", "-one"}));
  animator_->SetTrigger(kHurt);
  world_.RunFrame(0.1);
  // "again" lets "Pain" fade into itself, so it is entered a second time. The exit belongs to
  // "Two", which has no behaviour of its own and is heard only through "Fight".
  EXPECT_EQ(Told(), Words({"+pain", "-fight"}));
}

TEST_F(AnimatorTest, ATriggerIsAFlagThatATransitionConsumes) {
  Play(R"({"triggers": ["Hurt"], "bools": ["Go"], "floats": {"Speed": 3}, "states": {
    "Idle": {"to": ["Next when Hurt Go in 0"]}, "Next": {"to": ["Idle when !Hurt Speed>5 in 0"]}}})");
  const auto state = [&] { return animator_->CurrentState().path; };
  animator_->SetTrigger(kHurt);
  world_.RunFrame(0.1);
  // "Hurt" alone doesn't fulfil the condition, which also asks for "Go", so the trigger stays set.
  EXPECT_TRUE(animator_->GetBool(kHurt)) << "it waits until it is used";
  animator_->SetTrigger(kGo);
  world_.RunFrame(0.1);
  EXPECT_EQ(state(), NameHash("Base.Next"));
  EXPECT_FALSE(animator_->GetBool(kHurt));
  EXPECT_TRUE(animator_->GetBool(kGo)) << "it isn't declared a trigger";
  animator_->SetFloat(kSpeed, 6);
  // "Go" is no float, and the next name isn't known at all. Neither write may do harm.
  animator_->SetFloat(kGo, 6);
  animator_->SetFloat(NameHash("Unknown"), 6);
  EXPECT_EQ(animator_->GetFloat(NameHash("Unknown")), 0);
  world_.RunFrame(0.1);
  EXPECT_EQ(state(), NameHash("Base.Idle"));

  // An inactive animator is back at its beginning; what is written meanwhile counts.
  SetActive(host_, false);
  // Switching the object off puts the parameters back to what the text declares: "Go" to false and
  // "Speed" to 3.
  EXPECT_FALSE(animator_->GetBool(kGo));
  EXPECT_EQ(animator_->GetFloat(kSpeed), 3);
  animator_->SetFloat(kSpeed, 7);
  animator_->Play(NameHash("Next"));
  SetActive(host_, true);
  world_.RunFrame(0.1);
  // "Speed" is 7 and "Hurt" is not set, so the way back to "Idle" is already open, but the first
  // frame only enters the state.
  EXPECT_EQ(state(), NameHash("Base.Next"));
  EXPECT_EQ(animator_->GetFloat(kSpeed), 7);
}

TEST_F(AnimatorTest, EventsCallOperationsOnceForEachLoop) {
  // Two listeners on one object, so each event that is heard is told twice.
  host_->Add<Ear>();
  host_->Add<Ear>();
  Play(
      R"({"clips": "", "states": {"Walk": {"clip": "Walk", "events": ["0 Say start", "0.25 Count 7", "0.25 NobodyHears"]}}})");
  animator_->Advance(0);
  EXPECT_EQ(Told(), Words());
  animator_->Advance(0.25f);
  // A step takes in its beginning but not its end: from 0 to 0.25 "start" is due and "7" is not.
  EXPECT_EQ(Told(), Words({"start", "start"}));
  animator_->Advance(0.75f);
  EXPECT_EQ(Told(), Words({"7", "7"}));
  animator_->Advance(1.5f);
  // From 1 to 2.5 the clip passes its start at 1 and 2 and the second event at 1.25 and 2.25. An
  // event that no component knows is passed over.
  EXPECT_EQ(Told(), Words({"start", "start", "7", "7", "start", "start", "7", "7"}));
}

TEST_F(AnimatorTest, ClipsMoveTheirOwnBonesAndTheModel) {
  Play(R"({"clips": "", "bools": ["Go"], "floats": {"Speed": 0}, "states": {
    "Walk": {"clip": "Walk", "to": ["Idle when Go in 0.2"]}, "Idle": {"clip": "Stand"}}})");
  ear_->SetLocalRotation(FromEuler({0, 45, 0}));
  // Half of the clip: 45 of 90 degrees, 1 of 2 forward, and the curve at 0.5.
  animator_->Advance(0.5f);
  EXPECT_NEAR(ToEuler(arm_->LocalRotation()).x, 45, 0.1);
  EXPECT_NEAR(ToEuler(ear_->LocalRotation()).y, 45, 0.1) << "no clip drives it";
  EXPECT_NEAR(animator_->GetFloat(kSpeed), 0.5, 0.001);
  EXPECT_NEAR(host_->Position().z, 1, 0.001);
  host_->SetRotation(FromEuler({0, 90, 0}));
  // From 0.5 to 1.5: one unit up to the end of the loop and one after it. The jump of the stored
  // position back to 0 must not pull the model back.
  animator_->Advance(1);
  EXPECT_NEAR(host_->Position().x, 2, 0.001) << "over the loop's end, and where the model looks";

  // The new clip doesn't drive the arm: it fades to its rest and is left alone then.
  animator_->SetBool(kGo, true);
  // Starts the fade without spending any of its 0.2 seconds.
  animator_->Advance(0);
  animator_->Advance(0.1f);
  // The walk has reached 0.6 of its second, which is 54 degrees, and half of the fade leaves 27.
  EXPECT_NEAR(ToEuler(arm_->LocalRotation()).x, 27, 1);
  animator_->Advance(0.1f);
  // The fade is over, so a rotation set by hand must survive the next step.
  arm_->SetLocalRotation(FromEuler({10, 0, 0}));
  animator_->Advance(0.1f);
  EXPECT_NEAR(ToEuler(arm_->LocalRotation()).x, 10, 0.1);

  const Ref<Mover> mover = host_->Add<Mover>();
  animator_->Play(NameHash("Walk"), 0, 0.5f);
  animator_->Advance(0);
  host_->SetRotation({});
  const Ref<SceneObject> giant = SceneObject::Create("Giant");
  giant->SetLocalScale({3, 3, 3});
  // The model takes on the giant's scale of 3. A quarter of the walk is then 0.5 * 3 = 1.5, which
  // the handler hears while the model stays where it is.
  host_->SetParent(giant, Placement::KeepLocal);
  const Vector3 before = host_->Position();
  animator_->Advance(0.25f);
  EXPECT_NEAR(mover->moved, 1.5, 0.001) << "whoever is larger makes larger steps";
  EXPECT_EQ(host_->Position(), before);
}

TEST_F(AnimatorTest, AHeadLooksWhereAHandlerTurnsIt) {
  host_->Add<Looker>();
  animator_->humanBones = {{HumanBone::Head, arm_}};
  // The base layer is number 0 and "Quiet" number 1, which doesn't ask for the handler. So it is
  // called for 0 and 2.
  Play(R"({"clips": "", "ik": true, "states": {"Walk": {"clip": "Walk"}},
    "layers": {"Quiet": {"states": {"Idle": {}}}, "Eyes": {"ik": true, "states": {"Idle": {}}}}})");
  animator_->Advance(0.5f);
  Told();
  // A step without time repeats both passes on the same pose. If they built on each other's
  // result, the turn of 30 degrees would grow with each call.
  animator_->Advance(0);
  EXPECT_EQ(Told(), Words({"look 0", "look 2"}));
  const Vector3 turned = ToEuler(arm_->LocalRotation());
  EXPECT_NEAR(turned.x, 45, 0.1);
  EXPECT_NEAR(turned.y, 30, 0.1) << "once, since both passes read what the clip left";
}

TEST_F(AnimatorTest, WithoutItsClipsAnAnimatorStandsStill) {
  Play(R"({"clips": "", "bools": ["Go"], "states": {"Walk": {"clip": "Walk"}}})");
  animator_->SetBool(kGo, true);
  // Destroys the motions while the animator still plays them. It must notice and fall back to no
  // state, with its parameters reset.
  motions_.reset();
  world_.RunFrame(0.1);
  EXPECT_FALSE(animator_->GetBool(kGo));
  EXPECT_EQ(animator_->CurrentState().path, 0);
  // Resetting an animator that has lost its motions has to work too.
  SetActive(host_, false);
}

TEST_F(AnimatorTest, ControllersGrowFromOthers) {
  const std::string base =
      R"({"triggers": ["Hurt"], "states": {"Idle": {"to": ["Pain when Hurt"]}, "Pain": {}, "Old": {}}})";
  // A null removes the state "Old" that came from the base, and "from" adds a transition to
  // "Idle", which only the base declares.
  Play(R"({"like": "Base", "bools": ["Go"], "states": {"Old": null, "Run": {"from": ["Idle when Go in 0"]}}})", base);
  // There would be five if "Old" were still there.
  EXPECT_EQ(controller_->nodes.size(), 4u);
  animator_->SetBool(kGo, true);
  world_.RunFrame(0.1);
  EXPECT_EQ(animator_->CurrentState().path, NameHash("Base.Run"));
  try {
    // The condition names a parameter that neither text declares. This is found when the
    // controller is made, and the message gives the state and the whole transition.
    Play(R"({"like": "Base", "states": {"Run": {"to": ["Idle when Gone"]}}})", base);
    FAIL();
  } catch (const std::exception& error) {
    EXPECT_STREQ(error.what(), "Test: Base.Run: to \"Idle when Gone\": there is no parameter 'Gone'.");
  }
}

TEST_F(AnimatorTest, ABehaviourMayEndItsOwnAnimator) {
  // In both states a Witness follows the behaviour that ends things. It must stay silent, because
  // the animator has left the state by the time its turn comes.
  Play(
      R"({"bools": ["Go"], "states": {"Idle": {"to": ["Hide when Go", "End when !Go at 2"]},
        "Hide": {"do": ["Hider", {"Witness": {"name": "late"}}]}, "End": {"do": ["Ender", {"Witness": {"name": "late"}}]}}})");
  animator_->SetBool(kGo, true);
  world_.RunFrame(0.1);
  EXPECT_FALSE(host_->IsActiveSelf());
  EXPECT_EQ(Told(), Words()) << "a state that it is no longer in";
  // Being switched off has set "Go" back to false, so this time the way to "End" opens, once
  // "Idle" has gone on long enough.
  SetActive(host_, true);
  animator_->Advance(0);
  animator_->Advance(3);
  world_.RunFrame(0.1);
  EXPECT_FALSE(animator_);
  // These functions take a reference that may be empty: a write does nothing and a read gives
  // false.
  SetTrigger(animator_, kGo);
  EXPECT_FALSE(GetBool(animator_, kGo));
  EXPECT_EQ(Told(), Words());
}

TEST_F(AnimatorTest, ASingleClipNeedsNoController) {
  RegisterComponent<ClipPlayer>();
  const Ref<ClipPlayer> player = host_->Add<ClipPlayer>();
  player->motions = Ref(motions_.get());
  player->clip = "Walk";
  player->Play();
  world_.RunFrame(0.2);
  // The player moves on in its very first frame: 0.2 of 90 degrees is 18.
  EXPECT_NEAR(ToEuler(arm_->LocalRotation()).x, 18, 0.1);
  // Four quarters make one whole round, so the arm is back at the same angle.
  for (int i = 0; i < 4; ++i) world_.RunFrame(0.25);
  EXPECT_NEAR(ToEuler(arm_->LocalRotation()).x, 18, 0.1) << "it goes round";
  player->Stop();
  // Stopping puts the bones back to their rest at once, without another frame.
  EXPECT_NEAR(ToEuler(arm_->LocalRotation()).x, 0, 0.1);
}

}  // namespace
