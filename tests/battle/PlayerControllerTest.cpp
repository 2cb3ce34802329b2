/*
 * Feeds keys and an on-screen pad to the player's controller and checks which way the hero walks,
 * when his AI takes over and whom he aims at. Input enters through the world's key list or through
 * the pad's events and sticks, and a few frames later its effect is read from the hero's movement,
 * AI component or target. The controller is made after the hero has become the battle's player
 * character.
 */
#include "battle/control/PlayerController.h"

#include "battle/actions/Skill.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/level/IngameSetting.h"
#include "tests/battle/BattlefieldTest.h"

namespace {

// The on-screen controls in a form that a test can move: the sticks are open fields, and presses
// are raised by calling the events inherited from BattleControl.
class Pad : public Component, public BattleControl {
 public:
  TouchStick moving, aiming, screen;
  const TouchStick& MovingStick() const override { return moving; }
  const TouchStick& AimingStick() const override { return aiming; }
  const TouchStick& FullTouchStick() const override { return screen; }
};

class PlayerControllerTest : public BattlefieldTest {
 protected:
  PlayerControllerTest() {
    RegisterComponent<Pad, Component, BattleControl>();
    hero = Make({0, 0.05f, 0});
    hero->Host()->Add<PlayerControlInfo>()->OwnerCharacter = hero;
    battle().PlayerCharacter = hero;
    Run(0.1);
    battle().PlayerController = GivePlayerController(*hero);
  }
  // The setting is not a part of the fixture, so the pad has to be taken out of it by hand.
  ~PlayerControllerTest() override { CurrentIngameSetting().SetIngameControl(nullptr); }

  PlayerController& controller() { return *battle().PlayerController; }
  // Frames of 20 ms with a key down.
  void Hold(int key, double seconds) {
    world.inputs.keysHeld = {key};
    Run(seconds);
    world.inputs.keysHeld = {};
  }

  Ref<Character> hero;
};

TEST_F(PlayerControllerTest, KeysAndStickMoveAsTheCameraSees) {
  // Turned by 90 degrees, the camera looks along +x, so this is where 'w' leads. Its downward tilt
  // of 20 degrees must not enter the walking direction.
  battle().PlayerCamera->Host()->SetRotation(FromEuler({20, 90, 0}));
  Hold('w', 0.5);
  EXPECT_TRUE(controller().IsPressingMovingInput());
  EXPECT_TRUE(hero->Movement->IsMoving);
  EXPECT_LT(Angle(hero->Movement->MovingDirection(), {1, 0, 0}), 1);
  Run(0.1);
  EXPECT_FALSE(controller().IsPressingMovingInput());
  EXPECT_FALSE(hero->Movement->IsMoving);

  const Ref<Pad> pad = SceneObject::Create("Pad")->Add<Pad>();
  CurrentIngameSetting().SetIngameControl(pad);
  pad->OnPressedMovingStickTouchStickEvent();
  pad->moving.StickOffset = {-9, 0};  // too little to mean it
  Run(0.1);
  EXPECT_FALSE(hero->Movement->IsMoving);
  // To the left of a camera that looks along +x is +z.
  pad->moving.StickOffset = {-80, 0};
  Run(0.1);
  EXPECT_LT(Angle(hero->Movement->MovingDirection(), {0, 0, 1}), 1);
  // The stick is still pushed, but a count above zero holds the hero still.
  battle().PlayingCutsceneCount = 1;
  Run(0.1);
  EXPECT_FALSE(hero->Movement->IsMoving);
  battle().PlayingCutsceneCount = 0;

  // Switched off and on again, the buttons still work, and nothing is held.
  SetEnabled(battle().PlayerController, false);
  // The release happens while the controller is off. If it kept the old press, the hero would walk
  // on by himself after it is enabled again.
  pad->OnReleasedMovingStickTouchStickEvent();
  SetEnabled(battle().PlayerController, true);
  EXPECT_FALSE(controller().IsPressingMovingInput());
  pad->OnPressMeleeAttackButtonEvent();
  EXPECT_TRUE(controller().IsPressingMeleeAttackButton());
}

TEST_F(PlayerControllerTest, AutoBattleYieldsAtOnceAndResumes) {
  const Ref<Component> mind = hero->AiController;
  controller().IsAutoBattleMode = true;
  Run(0.1);
  EXPECT_TRUE(mind->IsActiveAndEnabled());
  world.inputs.keysHeld = {'d'};
  // Two frames are enough for the player's key to silence the AI, and three without a key to bring
  // it back.
  Run(0.04);
  EXPECT_FALSE(mind->IsActiveAndEnabled());
  world.inputs.keysHeld = {};
  Run(0.06);
  EXPECT_TRUE(mind->IsActiveAndEnabled());
  Hold(' ', 0.06);  // an attack plays out first
  // The attack is raised by hand and has no end of its own. The AI has to stay off while the count
  // is above zero, however long the keys have been up, and returns soon after it drops.
  hero->Change(MotionCount::Attack, 1);
  Run(0.5);
  EXPECT_FALSE(mind->IsActiveAndEnabled());
  hero->Change(MotionCount::Attack, -1);
  Run(0.06);
  EXPECT_TRUE(mind->IsActiveAndEnabled());
}

TEST_F(PlayerControllerTest, WithoutAutoBattleTheNearestEnemyIsTheTarget) {
  const Ref<Character> far = Make<MonsterCharacter>({0, 0.05f, 8}, CharacterTeam::RedTeam);
  Run(0.1);
  EXPECT_EQ(hero->TargetCharacter(), far);
  // A nearer enemy alone is no reason to change the target; the death of the first one is.
  const Ref<Character> near = Make<MonsterCharacter>({0, 0.05f, 4}, CharacterTeam::RedTeam);
  Run(0.1);
  EXPECT_EQ(hero->TargetCharacter(), far);  // as long as he can be aimed at
  far->Battle->Die();
  Run(0.1);
  EXPECT_EQ(hero->TargetCharacter(), near);
  // The direction isn't normalised: its z is the 4 metres to the target.
  EXPECT_NEAR(controller().GetAttackDirection().z, 4, 0.1f);
}

}  // namespace
