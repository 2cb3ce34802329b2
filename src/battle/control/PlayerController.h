#pragma once
#include "battle/Forward.h"
#include "battle/control/GameInput.h"
#include "battle/control/KeyCodeHandler.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <array>
#include <memory>
#include <string_view>
#include <vector>

class BattleControl;
enum class RangeAttackDistanceState : std::int32_t;

// Through which the local player drives its character. It stands beside the character in a battle, also without a
// control widget: then keys and auto battle do the work. Its update comes before the character's, so an order acts in
// the same frame. In auto battle the character's AI fights, except while the player acts himself.
class PlayerController : public Component {
 public:
  bool useDebugLog = false;
  bool IsAutoBattleMode = false;
  bool IsUpdatingTargetInfo = true;
  bool IsReviveEnable = false;

  virtual bool IsPressingMeleeAttackButton() const { return isPressingMeleeAttackButton_; }
  virtual bool IsPressingRangeAttackButton() const { return isPressingRangeAttackButton_; }
  virtual bool IsPressingSkillButtons() const { return isPressingSkillButton_; }
  virtual bool IsPressingActionButtons() const;
  bool IsPressingMovingInput() const { return isPressingMovingPad_ || isPressingMovingKey_; }
  // The player is acting at this moment, whatever auto battle would do.
  virtual bool IsControllingByUser() const;
  bool IsRangeFreeTargetMode() const;
  bool UserActionState() const { return userActionState_; }
  void SetUserActionState(bool isActing);

  virtual void OnGameStart() {}
  virtual void OnGameOver() {}
  virtual void InitializeSkillInfos();
  virtual void InitializeItemSkillInfos();
  virtual void InitializeCompanionSkillInfos();
  virtual void InitializePlayerCamera();

  // Level, and of any length.
  Vector3 GetAttackDirection() const;
  // Moves the character where stick and keys point; true when the player has let go.
  bool UpdateInputMoveState();

  void OnPressMovingTouchStick();
  void OnReleaseMovingTouchStick();
  void OnPressFreeViewTouchStick() { LogAction("OnPressFreeViewTouchStick()"); }
  void OnReleaseFreeViewTouchStick() { LogAction("OnReleaseFreeViewTouchStick()"); }
  void ToggleTest();

  void OnCreated() override;
  void OnDisabled() override;
  void Update() override;

 protected:
  virtual std::string_view SchemeName() const { return "PlayerController"; }
  void LogAction(std::string_view text) const;
  static void UseSkill(const std::shared_ptr<Skill>& skill, Character& user, const Vector3& direction);

  Ref<Character> playerCharacter_;
  Ref<PlayerControlInfo> playerControlInfo_;
  Tolvane::Input::KeyCodeHandler keyCodeHandler_;
  std::vector<std::shared_ptr<Skill>> skills_;           // without those of items
  std::vector<std::shared_ptr<UseItem>> useItems_;       // by their buttons
  std::vector<std::shared_ptr<Skill>> companionSkills_;  // two for each companion, the second one none
  bool isPressingMeleeAttackButton_ = false, isPressingRangeAttackButton_ = false, isPressingSkillButton_ = false;

 private:
  static constexpr float kComboAttackCancelTime = 0.3f;

  void UpdateAutoBattle();
  void UpdateTargetByManualControlMode();
  void UpdateMovingControl();
  void UpdateBattleControl();
  void UpdateSkillKey(InputButton button, Character& user, std::size_t index);
  void UpdateMeleeAttack();
  void UpdateRangeAttack();
  void UpdateReviveEnableState();

  bool isPressingMovingPad_ = false, isPressingMovingKey_ = false, isPressingMeleeAttackKey_ = false;
  std::array<bool, 10> isPressingSkillKey_{};  // by InputButton
  bool userActionState_ = false;
  float userActionHoldTime_ = 0;
  float remainComboAttackCancelTime_ = 0;
  bool isJumpAttacking_ = false;
  float reviveEnableUpdateRemainTime_ = 0;
  bool enablesColliders_ = false;
};

// Binds the sticks and buttons of the battle's page. The attack buttons are held: the controller's update attacks.
class AtpPlayerController : public PlayerController {
 public:
  void OnGameOver() override { isPressingMeleeAttackButton_ = false; }
  void OnEnabled() override;
  void OnDisabled() override;

  void OnPressMeleeAttackButton();
  void OnReleaseMeleeAttackButton();
  virtual void OnPressRangeAttackButton();
  virtual void OnReleaseRangeAttackButton();
  void OnPressSkillButton(int index);
  void OnReleaseSkillButton(int index);
  void OnPressItemSkillButton(int index);
  void OnPressCompanionSkillButton(int index);
  void OnReleaseCompanionSkillButton(int index);

 protected:
  std::string_view SchemeName() const override { return "AtpPlayerController"; }

 private:
  void Bind(BattleControl& control, bool isOn);
  void AssignButtons(BattleControl& control);
  void UpdateSkillButtonState();

  Ref<BattleControl> control_;  // that it has bound
};

// For those who shoot: a tap of the range button is a shot, R is a second one, and the player hears when the target is
// too near or too far.
class AtpsPlayerController : public AtpPlayerController {
 public:
  void OnGameOver() override;
  void OnPressRangeAttackButton() override;
  void OnReleaseRangeAttackButton() override;
  void OnEnabled() override;
  void Update() override;

 protected:
  std::string_view SchemeName() const override { return "AtpsPlayerController"; }

 private:
  void UpdateNoticeMessageText();

  RangeAttackDistanceState distanceState_{1};
  float noticeMessageRemainTime_ = 0;
  bool hasKey_ = false;
};

// The scheme that suits the character, in place of the one it has; auto battle stays as it was.
Ref<PlayerController> GivePlayerController(Character& character);
