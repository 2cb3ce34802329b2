/*
 * Connects the widgets of the battle's page with the player's controller. While the controller is
 * enabled, its handlers are bound to the control's events, and each button is given the skill or
 * item it stands for. Attack buttons only leave flags behind, which the controller's Update turns
 * into attacks frame by frame, whereas skills and items act within the event. The controller for
 * shooters adds a key for the range attack, starts and stops that attack directly, and tells the
 * player when the target is too near or too far.
 */
#include "base/Entries.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/actions/UseItem.h"
#include "battle/character/Character.h"
#include "battle/control/PlayerControlInfo.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "core/Global.h"
#include "engine/Time.h"
#include "network/requests/ItemRequests.h"
#include "protocol/CharacterTypes.h"
#include "protocol/Room.h"

// In seconds, counted for each button by itself: after a use at 10.0 a press at 10.2 is dropped
// and one at 10.4 counts.
static constexpr double kReInputIgnoreTime = 0.3;

// ---- Binding

void AtpPlayerController::OnEnabled() {
  // The control is remembered, so that OnDisabled unbinds from the same one even if the setting
  // has another by then.
  control_ = CurrentIngameSetting().IngameControl();
  if (!control_) return;
  Bind(*control_, true);
  if (playerControlInfo_) AssignButtons(*control_);
}

void AtpPlayerController::OnDisabled() {
  if (control_) Bind(*control_, false);
  control_ = nullptr;
  PlayerController::OnDisabled();
}

// One list serves both directions, so whatever is added on enabling is also removed on disabling.
// A new event belongs in this list and nowhere else.
void AtpPlayerController::Bind(BattleControl& control, bool isOn) {
  const auto bind = [&](auto& event, auto operation) {
    if (isOn) {
      event.Add({this, operation});
    } else {
      event.Remove({this, operation});
    }
  };
  using Self = AtpPlayerController;
  bind(control.OnPressedFreeViewStickTouchStickEvent, &Self::OnPressFreeViewTouchStick);
  bind(control.OnReleasedFreeViewStickTouchStickEvent, &Self::OnReleaseFreeViewTouchStick);
  bind(control.OnPressedMovingStickTouchStickEvent, &Self::OnPressMovingTouchStick);
  bind(control.OnReleasedMovingStickTouchStickEvent, &Self::OnReleaseMovingTouchStick);
  bind(control.OnPressMeleeAttackButtonEvent, &Self::OnPressMeleeAttackButton);
  bind(control.OnReleaseMeleeAttackButtonEvent, &Self::OnReleaseMeleeAttackButton);
  bind(control.OnPressRangeAttackButtonEvent, &Self::OnPressRangeAttackButton);
  bind(control.OnReleaseRangeAttackButtonEvent, &Self::OnReleaseRangeAttackButton);
  bind(control.OnPressSkillButtonEvent, &Self::OnPressSkillButton);
  bind(control.OnReleaseSkillButtonEvent, &Self::OnReleaseSkillButton);
  bind(control.OnPressItemSkillButtonEvent, &Self::OnPressItemSkillButton);
  bind(control.OnPressCompanionSkillButtonEvent, &Self::OnPressCompanionSkillButton);
  bind(control.OnReleaseCompanionSkillButtonEvent, &Self::OnReleaseCompanionSkillButton);
}

void AtpPlayerController::AssignButtons(BattleControl& control) {
  const auto assign = [](const auto& buttons, const std::vector<std::shared_ptr<Skill>>& skills) {
    for (const Ref<SkillButton>& button : buttons) {
      if (!button) continue;
      // Counts down over the skills of the button's type. With place 1 and skills of the types A,
      // B, A, a button for A passes the first, skips B and takes the third. Below 0 it can't match
      // again, so later skills don't replace the choice.
      int place = button->GetSkillTypeIndex();
      std::shared_ptr<Skill> chosen;
      for (const auto& skill : skills) {
        if (!skill || !skill->Info || static_cast<int>(skill->Info->skillType) != button->GetSkillType()) continue;
        if (place-- == 0) chosen = skill;
      }
      // Also called when nothing was found, which clears a skill left from an earlier assignment.
      button->SetSkillInfos(chosen);
    }
  };
  assign(control.skillButtonInfos, skills_);
  assign(control.companionSkillButtonInfos, companionSkills_);
  // Items go by place alone: button 2 gets item 2, whatever its kind.
  for (int i = 0; i < std::ssize(control.itemSkillButtonInfos); ++i) {
    if (const auto button = At(control.itemSkillButtonInfos, i)) button->SetUseItem(At(useItems_, i));
  }
}

// ---- Attacks

void AtpPlayerController::OnPressMeleeAttackButton() {
  LogAction("OnPressMeleeAttackButton()");
  // No attack starts here; UpdateMeleeAttack reads the flag in each frame for as long as it is
  // set.
  isPressingMeleeAttackButton_ = true;
}
void AtpPlayerController::OnReleaseMeleeAttackButton() {
  LogAction("OnReleaseMeleeAttackButton()");
  isPressingMeleeAttackButton_ = false;
}
void AtpPlayerController::OnPressRangeAttackButton() {
  LogAction("OnPressRangeAttackButton()");
  isPressingRangeAttackButton_ = true;
}
void AtpPlayerController::OnReleaseRangeAttackButton() {
  LogAction("OnReleaseRangeAttackButton()");
  isPressingRangeAttackButton_ = false;
}

// ---- Skills and items

void AtpPlayerController::UpdateSkillButtonState() {
  // Asked anew from all buttons instead of being set by the one event, as releasing one of two
  // held buttons must leave it true.
  isPressingSkillButton_ = control_ && std::ranges::any_of(control_->skillButtonInfos, [](const auto& button) {
                             return button && button->IsPressingButton;
                           });
}

void AtpPlayerController::OnPressSkillButton(int index) {
  LogAction(fmt::format("OnPressSkillButton( {} )", index));
  const auto button = control_ ? At(control_->skillButtonInfos, index) : nullptr;
  const auto skill = button ? button->GetSkill() : nullptr;
  // Only the attack buttons hold skills back; the melee key isn't looked at here.
  const bool isAttacking = isPressingMeleeAttackButton_ || isPressingRangeAttackButton_;
  if (skill && playerCharacter_ && !isAttacking && Time().now - button->LastUseTime > kReInputIgnoreTime) {
    UseSkill(skill, *playerCharacter_, GetAttackDirection());
    // The waiting time starts with the attempt, as UseSkill gives no answer about whether the
    // skill really began.
    button->LastUseTime = Time().now;
  }
  UpdateSkillButtonState();
}

void AtpPlayerController::OnReleaseSkillButton(int index) {
  LogAction(fmt::format("OnReleaseSkillButton( {} )", index));
  const auto button = control_ ? At(control_->skillButtonInfos, index) : nullptr;
  const auto skill = button ? button->GetSkill() : nullptr;
  // Other skills run on to their own end after the button is let go.
  if (skill && playerCharacter_ && skill->Info->stopOnReleaseButton) playerCharacter_->Battle->StopSkill(skill, true);
  UpdateSkillButtonState();
}

// The server hears of it; the item acts at once.
void AtpPlayerController::OnPressItemSkillButton(int index) {
  const auto item = At(useItems_, index);
  if (!item || !playerCharacter_) return;
  CharacterBattle& battle = *playerCharacter_->Battle;
  // The battle takes the same index, so useItems_ must keep the order of the battle's list;
  // InitializeItemSkillInfos copies or empties it, but never filters it.
  if (battle.IsEnableItemSkill(index)) {
    Requests<ItemRequests>().RequestItemUseAsync(item->itemId, CurrentIngameSetting().MultiPlayType());
    battle.LocalUseItemSkill(index, -1);
  } else if (item->RemainUseCount > 0) {
    // Explains why an item that is still left can't be used now. A used-up item stays silent.
    battle.ShowSkillNoticeMessageText(item->Skill);
  }
}

void AtpPlayerController::OnPressCompanionSkillButton(int index) {
  LogAction(fmt::format("OnPressCompanionSkillButton( {} )", index));
  const auto button = control_ ? At(control_->companionSkillButtonInfos, index) : nullptr;
  const auto skill = button ? button->GetSkill() : nullptr;
  const Ref<Character> owner = skill ? skill->Owner : nullptr;
  // The companion must be this client's to command. A found owner implies a button, so LastUseTime
  // can be read without another test.
  if (!owner || !owner->HasAuthority() || Time().now - button->LastUseTime <= kReInputIgnoreTime) return;
  // Must be read before the use, which can itself change the answer.
  const bool wasReady = skill->IsEnable();
  UseSkill(skill, *owner, GetAttackDirection());
  button->LastUseTime = Time().now;
  if (!wasReady) return;
  // After a successful start the button rests for at least a second: 0 becomes 1, while 8 stays 8.
  skill->RemainCoolTime = std::max(1.0f, skill->RemainCoolTime);
  if (owner->characterDivision == GameSlice::eCharacterDivisionType::COMPANION) {
    control_->ShowCompanionSkillCutScene(owner->characterTableIDX);
  }
}

void AtpPlayerController::OnReleaseCompanionSkillButton(int index) {
  LogAction(fmt::format("OnReleaseCompanionSkillButton( {} )", index));
  const auto button = control_ ? At(control_->companionSkillButtonInfos, index) : nullptr;
  const auto skill = button ? button->GetSkill() : nullptr;
  if (skill && skill->Owner && skill->Info->stopOnReleaseButton) skill->Owner->Battle->StopSkill(skill, true);
}

// ---- Those who shoot

void AtpsPlayerController::OnEnabled() {
  AtpPlayerController::OnEnabled();
  // The binding stays when the controller is disabled. AddEvent compares pointers, so adding a
  // newly made one at each enabling would call the handlers twice for one press.
  if (std::exchange(hasKey_, true)) return;
  // The keys are only asked while the controller is switched on.
  keyCodeHandler_.AddEvent(std::make_shared<Tolvane::Input::EventHandlerData>(Tolvane::Input::EventHandlerData{
      'r', [this] { OnPressRangeAttackButton(); }, [this] { OnReleaseRangeAttackButton(); }}));
}

// Without this a button still held at the end would go on starting attacks in every Update.
void AtpsPlayerController::OnGameOver() { isPressingMeleeAttackButton_ = isPressingRangeAttackButton_ = false; }

void AtpsPlayerController::OnPressRangeAttackButton() {
  if (playerCharacter_ && playerControlInfo_) {
    // Starts the attack at the press itself. The flag set afterwards makes UpdateRangeAttack ask
    // for it again in each frame, there with false as the last argument.
    playerCharacter_->Battle->RunAttack(playerControlInfo_->rangeAttackTriggerName, true);
  }
  AtpPlayerController::OnPressRangeAttackButton();
}

void AtpsPlayerController::OnReleaseRangeAttackButton() {
  if (playerCharacter_ && playerControlInfo_) {
    playerCharacter_->Battle->StopAttack(playerControlInfo_->rangeAttackTriggerName);
    // Ends the turning towards the target together with the shooting, instead of letting the
    // remaining time run out.
    playerCharacter_->Movement->ForceRotatingToTargetRemainTime = 0;
  }
  AtpPlayerController::OnReleaseRangeAttackButton();
}

void AtpsPlayerController::Update() {
  AtpPlayerController::Update();
  if (Global::IsInGame() && playerCharacter_ && playerCharacter_->Battle && playerControlInfo_) {
    UpdateNoticeMessageText();
  }
}

// At once when the distance has become wrong, then every second.
void AtpsPlayerController::UpdateNoticeMessageText() {
  // Staying too far while attacking shows the message in the first frame and again after a second.
  // Stepping too near in between sets the time to 0, so the other message appears at once.
  const auto state = playerCharacter_->Battle->CheckDistance(playerControlInfo_->rangeAttackTriggerName);
  if (std::exchange(distanceState_, state) != state) noticeMessageRemainTime_ = 0;
  const IngameManager* battle = Level::IngameManager();
  // The time stands still while the distance is right or no attack runs, so the second counts
  // attacking frames only.
  if (!battle || state == RangeAttackDistanceState::Valid || !playerCharacter_->Is(MotionCount::Attack)) return;
  noticeMessageRemainTime_ -= Time().delta;
  if (noticeMessageRemainTime_ > 0) return;
  noticeMessageRemainTime_ = 1;
  if (state == RangeAttackDistanceState::TooNear) playerCharacter_->AddNoticeMessageText(battle->TooNearAttackMessage);
  if (state == RangeAttackDistanceState::TooFar) playerCharacter_->AddNoticeMessageText(battle->TooFarAttackMessage);
}
