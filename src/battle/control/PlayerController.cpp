/*
 * Drives the player's character from keys, touch flags and, in auto battle, the AI. Each Update
 * first decides whether the AI or the player is in charge, then handles moving and skills, and
 * then attacks. Moving goes a longer way: Update only asks the state manager for InputMove, and
 * that state calls back into UpdateInputMoveState, which moves the character and says when to
 * stop. Pressed inputs are kept as flags shared by these steps, and a user action outlasts its
 * press for a while, so the AI doesn't cut in on an attack that the player began.
 */
#include "battle/control/PlayerController.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/ai/AIController.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/StateManager.h"
#include "battle/control/PlayerControlInfo.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Time.h"
#include "engine/physics/CharacterController.h"
#include "protocol/CharacterTypes.h"
#include "protocol/Room.h"

#include <cmath>

// Gives the host a controller that fits the character's class, in place of one it may already
// have. Only the auto battle mode is carried over, so it must be read before the old controller is
// destroyed.
Ref<PlayerController> GivePlayerController(Character& character) {
  const Ref<SceneObject> host = character.Host();
  bool isAutoBattleMode = false;
  if (const Ref<PlayerController> old = host->Get<PlayerController>()) {
    isAutoBattleMode = old->IsAutoBattleMode;
    Destroy(Ref<Component>(old));
  }
  const bool aims =
      character.characterClass == CharacterClass::Range || character.characterClass == CharacterClass::Supporter;
  Ref<PlayerController> controller;
  if (aims) {
    controller = host->Add<AtpsPlayerController>();
  } else {
    controller = host->Add<AtpPlayerController>();
  }
  controller->IsAutoBattleMode = isAutoBattleMode;
  return controller;
}

void PlayerController::OnCreated() {
  // Character and control info come first, as the steps below read them; without either, no skills
  // or items are taken over.
  playerCharacter_ = Host()->Get<Character>();
  playerControlInfo_ = Host()->Get<PlayerControlInfo>();
  if (IngameManager* battle = Level::IngameManager()) {
    battle->PlayerController = this;
    if (battle->PlayerCamera) battle->PlayerCamera->SetAnchorTransform(Host());
  }
  InitializeSkillInfos();
  InitializeItemSkillInfos();
  InitializeCompanionSkillInfos();
  InitializePlayerCamera();
}

void PlayerController::OnDisabled() {
  // Nobody hears of releases from here on.
  isPressingMovingPad_ = isPressingMovingKey_ = isPressingMeleeAttackKey_ = false;
  isPressingMeleeAttackButton_ = isPressingRangeAttackButton_ = isPressingSkillButton_ = false;
  isPressingSkillKey_ = {};
  // The movement last ordered would otherwise outlive the input that caused it.
  if (playerCharacter_ && playerCharacter_->Movement) playerCharacter_->Movement->StopMoving();
}

void PlayerController::LogAction(std::string_view text) const {
  if (!useDebugLog) return;
  Global::LogManager()->AddLog(LOG_TYPE::CHARACTER, fmt::format("{}[ {} ].{}", SchemeName(), Host()->Name(), text));
}

// ---- What it commands

void PlayerController::InitializeSkillInfos() {
  if (!playerCharacter_ || !playerControlInfo_) return;
  // A copy, so taking out the item skills leaves the battle's own list whole. Empty entries stay
  // in and are passed over when buttons are assigned. The keys index the battle's list instead,
  // see UpdateBattleControl.
  skills_ = playerCharacter_->Battle->Skills;
  std::erase_if(skills_, [](const std::shared_ptr<Skill>& skill) { return skill && skill->IsItemSkill; });
}

void PlayerController::InitializeItemSkillInfos() {
  if (!playerCharacter_ || !playerControlInfo_) return;
  useItems_ = playerCharacter_->Battle->useItems;
  // A mode without items leaves the list empty, and the item buttons then have nothing to use.
  if (!CurrentIngameSetting().Mode().hasItems) useItems_.clear();
}

static bool IsCompanion(const Character& character) {
  return character.characterDivision == GameSlice::eCharacterDivisionType::COMPANION;
}

void PlayerController::InitializeCompanionSkillInfos() {
  companionSkills_.clear();
  const IngameManager* battle = Level::IngameManager();
  if (!battle) return;
  for (const Ref<Character>& companion : battle->AllyCompanions) {
    if (!companion) continue;
    // In a battle of several players, the companions of the others get no buttons here.
    if (CurrentIngameSetting().IsMultiPlayerGame() && !companion->IsMyPlayerOwnedCharacterForMulti) continue;
    const auto& skills = companion->Battle->Skills;
    // Each ally takes two places, its first skill and an empty one. Two companions give skill,
    // none, skill, none. An ally who is no companion or has no skills still takes both, left
    // empty.
    companionSkills_.push_back(!skills.empty() && IsCompanion(*companion) ? skills[0] : nullptr);
    companionSkills_.push_back(nullptr);
  }
}

void PlayerController::InitializePlayerCamera() {
  IngameManager* battle = Level::IngameManager();
  if (!battle) return;
  // Anchor and view target go to the manager even when there is no camera yet; only the calls
  // below need one.
  battle->SetPlayerCameraAnchor(Host(), 0);
  battle->SetPlayerCameraViewTarget(nullptr, 0);
  if (!battle->PlayerCamera) return;
  battle->PlayerCamera->UpdateView();
  battle->PlayerCamera->LookAtViewTarget();
}

// ---- Who is in control

bool PlayerController::IsPressingActionButtons() const {
  // Skill buttons and skill keys aren't counted, so pressing one doesn't by itself take the
  // character away from auto battle.
  return IsPressingMovingInput() || isPressingMeleeAttackButton_ || isPressingRangeAttackButton_ ||
         isPressingMeleeAttackKey_;
}

bool PlayerController::IsControllingByUser() const {
  // Counts beyond the press itself: flying and an unfinished user action also keep the AI switched
  // off.
  return playerCharacter_ && playerCharacter_->Movement &&
         (IsPressingActionButtons() || playerCharacter_->Movement->IsFlying() || userActionState_);
}

bool PlayerController::IsRangeFreeTargetMode() const {
  return !playerControlInfo_ || playerControlInfo_->isRangeFreeTargetMode;
}

void PlayerController::SetUserActionState(bool isActing) {
  // Repeating true while acting doesn't start the hold time again; it runs from the first call.
  if (isActing == userActionState_) return;
  userActionState_ = isActing;
  // Covers the moment between the order and the rise of the Attack or Skill count, which
  // UpdateAutoBattle asks for afterwards.
  if (isActing) userActionHoldTime_ = 0.1f;
}

void PlayerController::Update() {
  if (playerCharacter_ && playerCharacter_->Battle) {
    const IngameManager* battle = Level::IngameManager();
    if (!playerCharacter_->Battle->IsDeathState) {
      // Runs outside a battle too, so the AI is switched off there as well.
      UpdateAutoBattle();
      UpdateReviveEnableState();
      if (Global::IsInGame() && battle && battle->IsInBattle()) {
        UpdateMovingControl();
        UpdateBattleControl();
        // In auto battle the attack flags count only while the player is in control; otherwise the
        // AI attacks on its own.
        if (!IsAutoBattleMode || IsControllingByUser()) {
          UpdateMeleeAttack();
          UpdateRangeAttack();
        }
      }
    } else if (std::exchange(playerCharacter_->Battle->DeathStateChangeFlag, false)) {
      // The flag is taken down in the reading, so a death is reported once and not in every frame
      // that the character lies dead.
      if (IngameManager* ended = Level::IngameManager()) {
        ended->SetActiveIngameControl(false);
        ended->OnPlayerDie();
      }
    }
  }
  // Bound keys are served even when the character is dead or absent; the handlers must test for
  // that themselves.
  keyCodeHandler_.Update();
}

void PlayerController::UpdateAutoBattle() {
  if (const Ref<AI::AIController> ai = playerCharacter_->AiController) {
    const IngameManager* battle = Level::IngameManager();
    const bool isRunning = Global::IsInGame() && battle && battle->IsInBattle();
    // The AI fights only in a running battle, in auto mode and with no player input. The moment
    // the player acts it is switched off, and it returns once his action has ended.
    const bool fightsAlone = isRunning && IsAutoBattleMode && !IsControllingByUser();
    SetEnabled(ai, fightsAlone);
    if (!fightsAlone) {
      UpdateTargetByManualControlMode();
      // The disabled AI is still used to keep the target data up to date for manual play.
      ai->UpdateTargetInfo(playerControlInfo_, false);
    }
  }
  if (!userActionState_) return;
  if (userActionHoldTime_ > 0) {
    userActionHoldTime_ -= Time().delta;
  } else {
    // After a short press the state holds for 0.1 seconds and then for as long as an attack or
    // skill motion lasts. With neither, control goes back to the AI in the next frame.
    userActionState_ = playerCharacter_->Is(MotionCount::Skill) || playerCharacter_->Is(MotionCount::Attack);
  }
}

// The nearest enemy, until he can't be aimed at any more.
void PlayerController::UpdateTargetByManualControlMode() {
  const Ref<Character> present = playerCharacter_->TargetCharacter();
  const IngameManager* battle = Level::IngameManager();
  // A target that can still be aimed at is kept, even if another enemy has come nearer.
  if (!battle || (present && present->IsAbleTargetting())) return;
  Ref<Character> nearest;
  float least = kNoLimit;
  for (const Ref<Character>& enemy : battle->AllCharacters()) {
    if (!enemy || enemy->characterTeam == playerCharacter_->characterTeam || !enemy->IsAbleTargetting()) continue;
    const float distance = Distance(Host()->Position(), enemy->Host()->Position());
    // Flying enemies are passed over, and of two equally near the first in the list wins.
    if (enemy->Movement->IsFlying() || distance >= least) continue;
    least = distance;
    nearest = enemy;
  }
  // With no fitting enemy this sets none, which drops a target that can't be aimed at any more.
  // The caller has made sure that there is an AI.
  playerCharacter_->AiController->SetTargetCharacter(nearest);
}

// ---- Moving

void PlayerController::OnPressMovingTouchStick() {
  isPressingMovingPad_ = true;
  LogAction("OnPressMovingTouchStick()");
}
void PlayerController::OnReleaseMovingTouchStick() {
  isPressingMovingPad_ = false;
  LogAction("OnReleaseMovingTouchStick()");
}

void PlayerController::UpdateMovingControl() {
  if (isPressingMovingPad_ || Axis(InputAxis::Horizontal) != 0 || Axis(InputAxis::Vertical) != 0) {
    // Asked for in every frame; when the character is already in InputMove, the request changes
    // nothing.
    playerCharacter_->StateManager->Transition(Tolvane::FSM::StateType::InputMove);
  } else {
    // UpdateInputMoveState, which sets this flag, runs only in a state that moves by input, so the
    // flag has to be cleared here once the input is gone.
    isPressingMovingKey_ = false;
  }
}

// Called by the input states once per update. True means that the move is over; false keeps the
// state, even when the character isn't allowed to take a step.
bool PlayerController::UpdateInputMoveState() {
  if (!playerCharacter_ || !Global::IsInGame()) return true;
  const IngameManager* battle = Level::IngameManager();
  const float sideways = Axis(InputAxis::Horizontal), ahead = Axis(InputAxis::Vertical);
  isPressingMovingKey_ = std::abs(sideways) > 0.1f || std::abs(ahead) > 0.1f;
  Vector2 wish{sideways, ahead};
  const Ref<BattleControl>& control = CurrentIngameSetting().IngameControl();
  if (control && isPressingMovingPad_) {  // 100 pixels are all the way
    const Vector2 stick = control->MovingStick().StickOffset * 0.01f;
    // An offset of 50 pixels gives 0.5, one of 250 gives 1. Stick and keys are added, so opposite
    // ones cancel out.
    wish += Vector2{Clamp(stick.x, -1, 1), Clamp(stick.y, -1, 1)};
  }
  // Compares squares: a wish shorter than 0.1, for example 0.08, ends the move, while 0.2 goes on.
  if (SquaredLength(wish) <= 0.01f || (battle && battle->IsPlayingCutscene())) return true;
  // Without a camera, ahead and sideways follow the axes of the world.
  Vector3 forward{0, 0, 1}, right{1, 0, 0};
  if (battle && battle->PlayerCamera) {
    forward = FlatDirection(battle->PlayerCamera->Host()->Forward());
    right = FlatDirection(battle->PlayerCamera->Host()->Right());
  }
  CharacterBattle& fighter = *playerCharacter_->Battle;
  if (!fighter.IsAutoReviveState) playerCharacter_->Movement->Move(forward * wish.y + right * wish.x, 5);
  // In manual play the running attacks are the player's own, so moving stops none of them.
  if (!IsAutoBattleMode || !playerControlInfo_) return false;
  // What the AI had begun ends here.
  if (!isPressingMeleeAttackButton_ && !isPressingMeleeAttackKey_) {
    fighter.StopAttack(playerControlInfo_->meleeAttackTriggerName);
  }
  if (!isPressingRangeAttackButton_) {
    fighter.StopAttack(playerControlInfo_->rangeAttackTriggerName);
    playerCharacter_->Movement->ForceRotatingToTargetRemainTime = 0;
  }
  return false;
}

// ---- Fighting

void PlayerController::UseSkill(const std::shared_ptr<Skill>& skill, Character& user, const Vector3& direction) {
  if (skill->Info && skill->Info->isToggleSkill) {
    user.Battle->ToggleSkill(skill, direction, false);
  } else {
    user.Battle->UseSkill(skill, direction, false);
  }
}

// A key acts once each time that it goes down.
void PlayerController::UpdateSkillKey(InputButton button, Character& user, std::size_t index) {
  bool& wasHeld = isPressingSkillKey_[static_cast<std::size_t>(button)];
  const bool isHeld = IsHeld(button);
  // Leaving before wasHeld is updated keeps the change open: a key held while its place has no
  // skill acts as soon as one appears there. Starting to type makes IsHeld false, which counts as
  // letting go.
  if (isHeld == wasHeld || index >= user.Battle->Skills.size()) return;
  const std::shared_ptr<Skill> skill = user.Battle->Skills[index];
  if (!skill) return;
  wasHeld = isHeld;
  if (isHeld) {
    // The player's character aims by the rules of GetAttackDirection; a companion uses its skill
    // in the direction it faces.
    UseSkill(skill, user, playerCharacter_.Get() == &user ? GetAttackDirection() : user.Host()->Forward());
  } else if (skill->Info && skill->Info->stopOnReleaseButton) {
    user.Battle->StopSkill(skill, true);
  }
}

void PlayerController::UpdateBattleControl() {
  isPressingMeleeAttackKey_ = IsHeld(InputButton::MeleeAttack);
  const auto buttonAfter = [](InputButton first, std::size_t index) {
    // Relies on the skill buttons lying next to each other in InputButton: Skill0 plus 2 is
    // Skill2.
    return static_cast<InputButton>(static_cast<std::size_t>(first) + index);
  };
  for (std::size_t i = 0; i < 5; ++i) {
    UpdateSkillKey(buttonAfter(InputButton::Skill0, i), *playerCharacter_, i);
  }
  // A copy, so the loop isn't disturbed if a skill changes the manager's list. Update has already
  // made sure of the manager.
  const IngameManager::Characters companions = Level::IngameManager()->AllyCompanions;
  for (std::size_t i = 0; i < std::min<std::size_t>(3, companions.size()); ++i) {
    // An empty place is skipped but still counted, so the keys of the companions after it don't
    // shift.
    if (!companions[i]) continue;
    UpdateSkillKey(buttonAfter(InputButton::CompanionSkill1, i), *companions[i], 0);
  }
  // Acts on the release, so holding the key down doesn't switch back and forth.
  if (WasReleased(InputButton::AutoBattle)) IsAutoBattleMode = !IsAutoBattleMode;
}

void PlayerController::UpdateMeleeAttack() {
  if (!playerControlInfo_) return;
  const std::string& name = playerControlInfo_->meleeAttackTriggerName;
  const bool isOnGround = playerCharacter_->Movement->IsOnGround();
  if (isPressingMeleeAttackButton_ || isPressingMeleeAttackKey_) {
    if (isOnGround) {
      // Repeated in every frame while the button is held, and each time the combo's waiting time
      // is filled up again; it starts to run only after the release.
      playerCharacter_->Battle->RunAttack(name, false);
      remainComboAttackCancelTime_ = kComboAttackCancelTime;
      SetUserActionState(true);
    } else if (!isJumpAttacking_ && remainComboAttackCancelTime_ == 0) {
      isJumpAttacking_ = true;
      SetUserActionState(true);
    }
  } else if (remainComboAttackCancelTime_ > 0) {  // the next press continues the combo until then
    // Stopping at exactly 0 is what makes the next test work and the combo end once: with 0.01
    // left and a frame of 0.016 the result is 0, not -0.006.
    remainComboAttackCancelTime_ = std::max(0.0f, remainComboAttackCancelTime_ - Time().delta);
    if (remainComboAttackCancelTime_ == 0) playerCharacter_->Battle->CancelComboAttack(name);
  }
}

void PlayerController::UpdateRangeAttack() {
  if (!playerControlInfo_ || !isPressingRangeAttackButton_) return;
  playerCharacter_->Battle->RunAttack(playerControlInfo_->rangeAttackTriggerName, false);
  // Renewed in every frame of the press, so in auto battle the AI stays off during the shooting.
  SetUserActionState(true);
}

// Tries its sources in a fixed order: the crosshair during a range attack, then the moving
// direction, the targeted body part, the target character, and at last the way the character
// faces. The first that applies decides.
Vector3 PlayerController::GetAttackDirection() const {
  const auto say = [this](std::string_view rule, const Vector3& direction) {
    // Each rule's result passes through Flat here, so callers get the same kind of direction from
    // all of them.
    const Vector3 flat = Flat(direction);
    // LogAction tests this as well; asking first saves formatting the text for nothing.
    if (useDebugLog) {
      LogAction(fmt::format("GetAttackDirection(): {} -> AttackDirection: ({:.1f}, {:.1f}, {:.1f})", rule, flat.x,
                            flat.y, flat.z));
    }
    return flat;
  };
  const Vector3 forward = Host()->Forward();
  if (!playerCharacter_ || !playerCharacter_->Battle) return say("ForwardDirection", forward);
  const Character& player = *playerCharacter_;
  const Ref<Crosshair>& crosshair = CurrentIngameSetting().Crosshair;
  if (IsPressingRangeAttackButton() && crosshair) {
    const bool aimsFreely = IsRangeFreeTargetMode() && !player.Is(MotionCount::WeaponAimingDisable);
    // When free aiming is off or disabled by the motion, only a lock-on makes the crosshair's
    // position count.
    if (!aimsFreely && !crosshair->IsLockonState()) return say("ForwardDirection", forward);
    return say("LockonPosition", crosshair->LockonPosition() - player.Host()->Position());
  }
  if (IsPressingMovingInput()) return say("MovingDirection", player.Movement->MovingDirection());
  const Vector3 center = player.Battle->CenterTransform()->Position();
  const Ref<BodyCollider>& body = player.Battle->TargetBodyCollider;
  // A body part without a Collider falls through to the target character below.
  if (const Ref<Collider> volume = body ? body->Host()->Get<Collider>() : nullptr) {
    return say("TargetBodyCollider", volume->WorldBounds().Center() - center);
  }
  if (const Ref<Character>& target = player.TargetCharacter()) {
    return say("TargetCharacter", target->Battle->CenterTransform()->Position() - center);
  }
  return say("ForwardDirection", forward);
}

void PlayerController::UpdateReviveEnableState() {
  reviveEnableUpdateRemainTime_ -= Time().delta;
  // The search for someone to revive runs only once per cycle, 0.5 seconds without control info;
  // IsReviveEnable keeps its last answer in between.
  if (reviveEnableUpdateRemainTime_ >= 0) return;
  reviveEnableUpdateRemainTime_ = playerControlInfo_ ? playerControlInfo_->reviveEnableUpdateCycleTime : 0.5f;
  const IngameManager* battle = Level::IngameManager();
  const CharacterBattle& player = *playerCharacter_->Battle;
  // Searches within half of reviveDistance: 4 gives a radius of 2.
  IsReviveEnable = battle && player.IsEnableRevive() &&
                   battle->FindNearMoribundCharacter(playerCharacter_, player.reviveDistance * 0.5f, true);
}

// For debugging: takes their bodies from all but monsters, and gives them back.
void PlayerController::ToggleTest() {
  const IngameManager* battle = Level::IngameManager();
  if (!battle) return;
  for (const Ref<Character>& character : battle->AllCharacters()) {
    // Goes past the count CharacterControllerDisable, so the next change of that count, or
    // ResetMotionStates, overrides what is set here.
    if (character && !character->IsMonster()) character->Movement->EnableCharacterController(enablesColliders_);
  }
  enablesColliders_ = !enablesColliders_;
}
