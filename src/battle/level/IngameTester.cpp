/*
 * Makes a character in a test scene the player's and offers debug buttons that act on it. `Update`
 * notices when `testPlayerCharacter` changes, takes the controller from the former character and
 * lets `TakeOver` set up the new one. `OnDrawLogMenuGUI` is hooked into the log menu while the
 * component lives and builds the buttons. Some buttons change the knock-back numbers kept here,
 * others use them, so a throw follows whatever was set last.
 */
#include "battle/level/IngameTester.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/actions/SkillInfo.h"
#include "battle/animation/AnimatorHash.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterInfoHelper.h"
#include "battle/control/PlayerControlInfo.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "battle/movement/CharacterMovement.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/animation/Animator.h"

#include <array>
#include <fmt/format.h>

ComponentParts IngameTester::Parts() {
  static constexpr Member fields[] = MEMBERS(IngameTester, testPlayerCharacter, simpleLookAtTarget);
  return {fields, {}};
}

void IngameTester::OnStarted() {
  if (Global::LogManager()) {
    Global::LogManager()->Setting()->OnDrawExtraMenuGUI.Add({this, &IngameTester::OnDrawLogMenuGUI});
  }
}
// Has to name the same object and method as the `Add` in `OnStarted`, or the menu would keep a
// handler bound to this component.
void IngameTester::OnDestroyed() {
  if (Global::LogManager()) {
    Global::LogManager()->Setting()->OnDrawExtraMenuGUI.Remove({this, &IngameTester::OnDrawLogMenuGUI});
  }
}

void IngameTester::Update() {
  // Until the battle's manager exists nothing is remembered, so a character set in the scene
  // beforehand is still taken over on the first frame that has one.
  if (!Global::IsInGame() || !Level::IngameManager() || testPlayerCharacter == prevTestPlayerCharacter_) return;
  if (prevTestPlayerCharacter_) {
    // The former character loses its controller, so that it doesn't go on being steered beside the
    // new one.
    Destroy(Ref<Component>(prevTestPlayerCharacter_->Host()->Get<::PlayerController>()));
  }
  if (testPlayerCharacter) TakeOver();
  prevTestPlayerCharacter_ = testPlayerCharacter;
}

void IngameTester::TakeOver() {
  Character& character = *testPlayerCharacter;
  // Started but not awaited: the steps below don't wait for the coroutine to finish.
  Global::StartCoroutine(CharacterInfoHelper::ApplyTableData(testPlayerCharacter, 0));
  character.InitializeForIngame();
  character.Animation->UpdateLookAtEnableState(true);
  SetEnabled(character.Animation->BaseAnimator, true);
  GivePlayerController(character)->IsUpdatingTargetInfo = false;
  character.Animation->SetAnimatorTrigger(AnimatorHash::BattleIdle, true);
  character.Animation->SetLookAtTarget(simpleLookAtTarget);
  IngameManager& battle = *Level::IngameManager();
  // The same character fills both roles, the player's and the enemy boss's, so one character is
  // enough for the scene.
  battle.PlayerCharacter = testPlayerCharacter;
  battle.SetEnemyBossCharacter(testPlayerCharacter);
  battle.SetPlayerCameraAnchor(character.Host(), 0);
  battle.SetPlayerCameraViewTarget(character.Host(), 0);
}

// ---- The menu

namespace {

// `right` and `forward` are factors for the character's own axes, not the world's. The order of
// the table is the order in which the menu's button goes round, an eighth of a turn at a time, and
// `direction_` is an index into it.
struct Direction {
  const char* label;
  float right, forward;
};
constexpr std::array<Direction, 8> directions{{{"Back", 0, -1},
                                               {"Left Back", -1, -1},
                                               {"Left", -1, 0},
                                               {"Left Forward", -1, 1},
                                               {"Forward", 0, 1},
                                               {"Right Forward", 1, 1},
                                               {"Right", 1, 0},
                                               {"Right Back", 1, -1}}};

struct Motion {
  const char* label;
  std::int32_t trigger;
};
constexpr Motion idles[] = {{"UI Idle\nPlayer", AnimatorHash::PeaceIdle},
                            {"UI Idle Event1\nPlayer", AnimatorHash::PeaceIdleEvent1},
                            {"UI Idle Event2\nPlayer", AnimatorHash::PeaceIdleEvent2},
                            {"UI Select\nPlayer", AnimatorHash::Select},
                            {"Battle Idle\nPlayer", AnimatorHash::BattleIdle}};
constexpr Motion hits[] = {{"Hit\nPlayer", AnimatorHash::Hit}, {"Hit On Action\nPlayer", AnimatorHash::HitOnAction}};

}  // namespace

Vector3 IngameTester::KnockBackDirection() const {
  const SceneObject& host = *testPlayerCharacter->Host();
  const Direction& direction = directions[static_cast<std::size_t>(direction_)];
  // Normalizing makes diagonals as strong as straight throws: "Left Forward" at power 16 gives
  // about 11.3 along each axis, not 16. Dropping y first keeps the throw level even if the
  // character is tilted; the upward part is added by the caller.
  Vector3 towards = host.Right() * direction.right + host.Forward() * direction.forward;
  towards.y = 0;
  return Normalize(towards) * power_;
}

void IngameTester::KnockBack(const Vector3& force, int motion) const {
  testPlayerCharacter->Battle->KnockBack(force, powerTime_, damping_, static_cast<KnockBackMotionType>(motion),
                                         downTime_, nullptr, true);
}

void IngameTester::Reset() const {
  Character& character = *testPlayerCharacter;
  // The metamorphosis is ended before the character is switched off and on, so that the restart is
  // done on its ordinary form.
  if (character.NewBuffManager && character.MetamorphicCharacter) character.EndMetamorphosis();
  SetActive(testPlayerCharacter, false);
  SetActive(testPlayerCharacter, true);
  character.InitializeForIngame();
  SetEnabled(character.Animation->BaseAnimator, true);
  // Without a level setting the character is restored where it stands.
  if (const Ref<LevelSetting> level = Global::GameManager()->GetData<LevelSetting>()) {
    character.Host()->SetPosition(level->Host()->Position() + Vector3{0, level->CharacterSpawnHeight(), 0});
  }
}

void IngameTester::OnDrawLogMenuGUI(LogMenu& menu) {
  if (kThisBuild != BuildConfig::DEBUG || !testPlayerCharacter) return;
  Character& character = *testPlayerCharacter;
  // The character is checked again on the press, since it may have gone after the menu was built.
  // For the same reason the actions go through `testPlayerCharacter` and don't capture the local
  // `character`.
  const auto add = [&](std::string label, std::function<void()> act) {
    menu.push_back({std::move(label), [this, act = std::move(act)] {
                      if (testPlayerCharacter) act();
                    }});
  };
  // The motion is captured by value because "Victory" below is passed as a temporary, which is
  // gone before the button is pressed.
  const auto play = [&](const Motion& motion) {
    add(motion.label, [this, motion] { testPlayerCharacter->Animation->SetAnimatorTrigger(motion.trigger, true); });
  };
  // Beyond the last value it begins again with the first.
  const auto step = [&](std::string label, float& value, float by, float last, float first) {
    // The reference outlives this call, so only fields may be passed, never locals. The last value
    // itself is still reached, as only a greater one wraps. Power goes 16, 21 and so on to 46,
    // then to 1, since 51 is over 50; damping does reach 30 before it returns to 10.
    add(std::move(label), [&value, by, last, first] { value = value + by > last ? first : value + by; });
  };
  const auto flip = [&](const char* label, const std::string& trigger) {
    // The name is hashed once, when the button is built, but the state is read on each press. So
    // one press turns the animator's bool on and the next turns it off.
    add(label, [this, hash = NameHash(trigger)] {
      CharacterAnimation& animation = *testPlayerCharacter->Animation;
      animation.SetAnimatorBool(hash, !GetBool(animation.BaseAnimator, hash), false);
    });
  };

  for (const Motion& motion : idles) play(motion);
  // A character without this component gets no attack or skill buttons; the rest of the menu
  // doesn't need it.
  if (const auto control = character.Host()->Get<PlayerControlInfo>()) {
    flip("Melee Attack\nPlayer", control->meleeAttackTriggerName);
    flip("Range Attack\nPlayer", control->rangeAttackTriggerName);
    for (std::size_t i = 0; i < 4; ++i) {
      add(fmt::format("Skill {}\nPlayer", i + 1), [this, i] {
        CharacterBattle& fighter = *testPlayerCharacter->Battle;
        // Four buttons are offered however many skills there are, so a press beyond the last does
        // nothing. The labels count from 1: "Skill 1" is index 0.
        if (i >= fighter.Skills.size()) return;
        const std::shared_ptr<Skill> skill = fighter.Skills[i];
        const Vector3 ahead = testPlayerCharacter->Host()->Forward();
        // The cast to void is needed because both branches must have the same type and `UseSkill`
        // returns nothing.
        skill->Info->isToggleSkill ? (void)fighter.ToggleSkill(skill, ahead, true)
                                   : fighter.UseSkill(skill, ahead, true);
      });
    }
  }
  // The jump borrows the knock-back numbers: power is its forward speed, up power its upward
  // speed.
  add("Jump\nPlayer", [this] {
    testPlayerCharacter->Movement->jumpForwardSpeed = power_;
    testPlayerCharacter->Movement->jumpUpSpeed = upPower_;
    testPlayerCharacter->Movement->Jump(0, 0);
  });
  // The labels are made anew with each build of the menu, so they show the present value. After
  // "Right Back", index 7, the remainder leads back to "Back".
  add(fmt::format("KnockBack Dir.\n{}", directions[static_cast<std::size_t>(direction_)].label),
      [this] { direction_ = (direction_ + 1) % static_cast<int>(directions.size()); });
  step(fmt::format("KnockBack\nPower: {:.0f}", power_), power_, 5, 50, 1);
  step(fmt::format("KnockBack\nUp Power: {:.0f}", upPower_), upPower_, 5, 50, 1);
  step(fmt::format("KnockBack\nDamping: {:.0f}", damping_), damping_, 2, 30, 10);
  step(fmt::format("KnockBack\nPowerTime: {:.0f}", powerTime_), powerTime_, 1, 5, 0);
  step(fmt::format("KnockBack\nDownTime: {:.1f}", downTime_), downTime_, 0.5f, 3, 0);
  // The four throws differ in force and in motion number. FlyBack and UpBack push alike and differ
  // in the number alone, while DownBack goes straight down and ignores the chosen direction.
  add("KnockBack\nPlayer", [this] { KnockBack(KnockBackDirection(), 1); });
  add("FlyBack\nPlayer", [this] { KnockBack(KnockBackDirection() + Vector3{0, upPower_, 0}, 2); });
  add("UpBack\nPlayer", [this] { KnockBack(KnockBackDirection() + Vector3{0, upPower_, 0}, 3); });
  add("DownBack\nPlayer", [this] { KnockBack({0, -upPower_, 0}, 4); });
  for (const Motion& motion : hits) play(motion);
  add("Stun\nPlayer", [] {});
  add("Moribund\nPlayer", [this] { testPlayerCharacter->Battle->Moribund(); });
  add("Die\nPlayer", [this] { testPlayerCharacter->Battle->Die(); });
  play({"Victory\nPlayer", AnimatorHash::Victory});
  add("Reset\nPlayer", [this] { Reset(); });
}
