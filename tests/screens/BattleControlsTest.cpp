/*
 * Tests the battle controls with simulated fingers on a real layout. The fixture builds a hero
 * with two skills, makes him the player's character and shows the controls for a chosen class.
 * Touches are then sent to the middle of a control, and the tests read what the PlayerController,
 * the sticks or the hero make of them. Some effects are there right after the touch, while others,
 * such as walking, need frames to run first.
 */
#include "battle/actions/Skill.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameSetting.h"
#include "screens/battle/IngameBattlePage.h"
#include "screens/battle/marks/HpGaugeManagerWidget.h"
#include "tests/screens/BattleDisplay.h"

namespace {

using enum Engine::Touch::Phase;

class BattleControlsTest : public BattleDisplayTest {
 protected:
  BattleControlsTest() {
    hero = Make({0, 0.05f, 0});
    hero->Host()->Add<PlayerControlInfo>()->OwnerCharacter = hero;
    for (const SkillType type : {SkillType::NormalSkill, SkillType::DodgeSkill}) {
      const auto skill = std::make_shared<Skill>();
      skill->Owner = hero;
      skill->Info->skillType = type;
      // These two are the hero's only skills, and the second skill button stays unused in the
      // tests below.
      hero->Battle->Skills.push_back(skill);
    }
    battle().PlayerCharacter = hero;
    Run(0.1);
  }
  // The current setting isn't part of this fixture, so it must not keep a control from a finished
  // test.
  ~BattleControlsTest() override { CurrentIngameSetting().SetIngameControl(nullptr); }

  void ShowControls(CharacterClass type) {
    // The class comes before Initialize, which lays out the attack controls for it. The setting
    // must know the control by then as well.
    hero->characterClass = type;
    control = Show("  IngameControlWidget fill")->GetBelow<IngameControlWidget>();
    CurrentIngameSetting().SetIngameControl(control);
    control->Initialize();
    Run(0.1);
  }
  PlayerController& controller() { return *battle().PlayerController; }

  Ref<Character> hero;
  Ref<IngameControlWidget> control;
};

TEST_F(BattleControlsTest, ThreeFingersActAtOnceAndEachForItself) {
  ShowControls(CharacterClass::Melee);
  // Without a turned camera, pushing the stick has a known direction.
  battle().PlayerCamera->Host()->SetRotation({});
  const Vector2 stick = MiddleOf(control->movingStick->Host());
  const Vector2 attack = MiddleOf(control->MeleeAttackButtons[1]->Host());
  const Vector2 skill = MiddleOf(control->skillButtons[0]->Host());
  Touch(1, Down, stick);
  Touch(1, Moved, stick + Vector2{0, 90});
  Touch(2, Down, attack);
  Touch(3, Down, skill);
  // The hero starts to move only when frames run.
  Run(0.1);
  EXPECT_TRUE(controller().IsPressingMovingInput());
  EXPECT_TRUE(hero->Movement->IsMoving);
  EXPECT_TRUE(controller().IsPressingMeleeAttackButton());
  EXPECT_TRUE(controller().IsPressingSkillButtons());

  Touch(3, Up, skill);
  // Checked without running a frame: lifting a finger counts at once, and only for the button it
  // was on.
  EXPECT_FALSE(controller().IsPressingSkillButtons());
  EXPECT_TRUE(controller().IsPressingMeleeAttackButton() && control->movingStick->IsPressingTouchStick);
  EXPECT_EQ(control->movingStick->StickOffset.y, 90);
  // Finger 1 began on the stick and is lifted over the attack button. It must end the walking and
  // leave the attack of finger 2 alone, as a touch belongs to the control where it started.
  Touch(1, Up, attack);  // wherever it is lifted
  Run(0.1);
  EXPECT_FALSE(hero->Movement->IsMoving);
  EXPECT_TRUE(controller().IsPressingMeleeAttackButton());
  world.RunFrame(0.02);
  // No finger is lifted here. Losing the focus must release the button by itself, or the hero
  // would go on attacking.
  control->OnApplicationFocus(false);  // a call comes in
  EXPECT_FALSE(controller().IsPressingMeleeAttackButton());
}

TEST_F(BattleControlsTest, EachClassHasItsOwnAttack) {
  struct Case {
    CharacterClass type;
    bool hasShield, hasSword, aims, hasMagazine;
  };
  // The columns are shield button, sword button, aiming stick with crosshair, and reload display.
  // Range and Supporter both aim, but only Range has something to reload.
  constexpr Case cases[] = {{CharacterClass::Tanker, true, false, false, false},
                            {CharacterClass::Melee, false, true, false, false},
                            {CharacterClass::Range, false, false, true, true},
                            {CharacterClass::Supporter, false, false, true, false}};
  for (const Case& test : cases) {
    ShowControls(test.type);
    const auto shows = [](const auto& part) { return part->Host()->IsActiveInScene(); };
    EXPECT_EQ(shows(control->MeleeAttackButtons[0]), test.hasShield);
    EXPECT_EQ(shows(control->MeleeAttackButtons[1]), test.hasSword);
    EXPECT_EQ(shows(control->aimingStick), test.aims);
    EXPECT_EQ(shows(control->CrosshairWidget), test.aims);
    EXPECT_EQ(shows(control->reloadUI), test.hasMagazine);
    // Pressing the aiming stick already fires, without moving it.
    if (test.aims) {
      const Vector2 place = MiddleOf(control->aimingStick->Host());
      Touch(1, Down, place);
      EXPECT_TRUE(controller().IsPressingRangeAttackButton());
      Touch(1, Up, place);
      EXPECT_FALSE(controller().IsPressingRangeAttackButton());
    }
    // Removes the whole layout, so the next class doesn't share the screen with these controls.
    Destroy(control->Host()->Parent());
  }
}

TEST_F(BattleControlsTest, TwoFingersOnTheFreeViewPinch) {
  ShowControls(CharacterClass::Melee);
  // Lets the free area of the screen act as one large stick.
  control->SetActiveFullTouchStick(true);
  Run(0.04);
  const TouchStick& screen = control->FullTouchStick();
  const Vector2 stick = MiddleOf(control->movingStick->Host());
  Touch(1, Down, stick);  // which walks, and has no part in it
  Touch(2, Down, {700, 500});
  EXPECT_TRUE(screen.IsPressingTouchStick);
  // Finger 1 is down as well, but it belongs to the walking stick and doesn't make this a pinch.
  EXPECT_FALSE(screen.IsTwoTouchState);
  Touch(3, Down, {800, 500});
  EXPECT_TRUE(screen.IsTwoTouchState);
  // The fingers are 100 apart from the start, which is no change yet. Moving one from 800 to 840
  // makes it 140, a delta of 40.
  EXPECT_EQ(screen.TwoTouchDistanceDelta, 0);
  Touch(3, Moved, {840, 500});
  EXPECT_EQ(screen.TwoTouchDistanceDelta, 40);
  Touch(2, Up, {700, 500});  // the other one goes on turning, without a jump
  EXPECT_TRUE(screen.IsPressingTouchStick);
  // The stick passes from finger 2 at 700 to finger 3 at 840. This distance must not count as
  // movement, or the view would jump. Only the next move, from 840 to 850, gives 10.
  EXPECT_EQ(screen.StickOffsetDelta.x, 0);
  Touch(3, Moved, {850, 500});
  EXPECT_EQ(screen.StickOffsetDelta.x, 10);
}

TEST_F(BattleControlsTest, SkillButtonsFollowTheirOwner) {
  ShowControls(CharacterClass::Melee);
  // The first button shows a skill of the hero, while the second has none and stays hidden.
  const Ref<SkillButtonInfo> button = control->skillButtons[0], unused = control->skillButtons[1];
  const auto shows = [&] { return button->Host()->IsActiveInScene(); };
  EXPECT_TRUE(shows());
  EXPECT_FALSE(unused->Host()->IsActiveInScene());
  const auto skill = button->GetSkill();
  skill->Info->coolTime = 8;
  // 2 of 8 seconds remain, so the gauge is a quarter full. The tolerance covers the frame of 0.02
  // seconds: 1.98 / 8 is 0.2475.
  skill->RemainCoolTime = 2;
  world.RunFrame(0.02);
  EXPECT_TRUE(button->skillCoolTimeGaugeImage->Host()->IsActiveSelf());
  EXPECT_NEAR(button->skillCoolTimeGaugeImage->fillAmount, 0.25f, 0.01f);
  // Death hides the button but doesn't take its skill away, so it returns once the state is
  // cleared.
  hero->Battle->IsDeathState = true;
  Run(0.04);
  EXPECT_FALSE(shows());
  hero->Battle->IsDeathState = false;  // revived
  Run(0.04);
  EXPECT_TRUE(shows());
}

TEST_F(BattleControlsTest, ATouchedGaugeChoosesTheTarget) {
  const auto page = Show("  IngameBattlePage bleed")->GetBelow<IngameBattlePage>();
  page->ShowIngameUIs(true);
  page->_ingameControlWidget->SetActiveFullTouchStick(true);  // which takes what nobody else does
  // Keeps the camera from following the hero, so that the position and rotation set next stay as
  // they are.
  SetEnabled(battle().PlayerCamera, false);
  battle().PlayerCamera->Host()->SetPosition({0, 3, -8});
  battle().PlayerCamera->Host()->SetRotation(FromEuler({10, 0, 0}));
  const Ref<Character> near = Make<MonsterCharacter>({0, 0.05f, 3}, CharacterTeam::RedTeam);
  const Ref<Character> far = Make<MonsterCharacter>({2, 0.05f, 6}, CharacterTeam::RedTeam);
  // The gauge to be touched belongs to the enemy who is not the target, otherwise the tap would
  // prove nothing.
  CurrentIngameSetting().HpGuageManager->Create(far);
  hero->SetTargetCharacter(near);
  Run(0.04);
  // Looked up after the frames above, which put the gauge at its place on the screen.
  const Vector2 gauge = MiddleOf(page->Host()->GetBelow<HpGaugeManagerWidget>()->GetWidget(far.Id())->Host());
  Touch(1, Down, gauge);
  Touch(1, Up, gauge);
  EXPECT_EQ(hero->TargetCharacter(), far);
  // Away from the gauges the same touch goes to the large stick, so the gauge really took the
  // earlier one.
  Touch(1, Down, {640, 300});
  EXPECT_TRUE(page->_ingameControlWidget->FullTouchStick().IsPressingTouchStick);
}

}  // namespace
