#pragma once
#include "battle/Forward.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"

// Through which the local player drives its character. It stands beside the character in a battle, also without a
// control widget: then there is nothing to bind, and auto battle does the work.
class PlayerController : public Component {
 public:
  bool IsAutoBattleMode = false;
  bool IsUpdatingTargetInfo = true;
  bool IsReviveEnable = false;

  virtual bool IsPressingMeleeAttackButton() const { return false; }
  virtual bool IsPressingRangeAttackButton() const { return false; }
  virtual bool IsPressingSkillButtons() const { return false; }
  virtual bool IsPressingActionButtons() const { return false; }
  bool IsPressingMovingInput() const { return false; }
  // The player is acting at this moment, whatever auto battle would do.
  virtual bool IsControllingByUser() const { return false; }

  virtual void OnGameStart() {}
  virtual void OnGameOver() {}
  virtual void InitializeSkillInfos() {}
  virtual void InitializeItemSkillInfos() {}
  virtual void InitializeCompanionSkillInfos() {}
  virtual void InitializePlayerCamera() {}

  Vector3 GetAttackDirection() const { return {}; }
  // Moves the character where the stick points; true when the player has let go.
  bool UpdateInputMoveState() { return true; }
};

// The button schemes: with one attack, and with an aimed shot beside it.
class AtpPlayerController : public PlayerController {};
class AtpsPlayerController : public PlayerController {};

// The scheme that suits the character, in place of the one it has; auto battle stays as it was.
Ref<PlayerController> GivePlayerController(Character& character);
