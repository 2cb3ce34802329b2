#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "engine/Time.h"

// Clock, pause, slow time and what the camera shows; start and end.

void IngameManager::UpdateBattleTime() {
  if (isInBattle_ && !IsTutorial) BattleElapsedTime += Time().delta;
}

void IngameManager::SetIsPaused(bool isPaused) {
  isPaused_ = isPaused;
  if (isPaused) {
    Time().scale = 0;
  } else {
    SetTimeToNormalSpeed();
  }
}

void IngameManager::SetTimeToNormalSpeed() {
  if (!isPaused_) Time().scale = 1;
}

void IngameManager::SlowTime(float timeScale, float sustainTime) {
  remainSlowTime_ = sustainTime;
  if (sustainTime > 0) {
    Time().scale = timeScale;
  } else {
    SetTimeToNormalSpeed();
  }
}

void IngameManager::UpdateSlowTime() {
  if (remainSlowTime_ <= 0 || Time().scale <= 0) return;
  remainSlowTime_ -= Time().unscaledDelta;
  if (remainSlowTime_ > 0) return;
  remainSlowTime_ = 0;
  SetTimeToNormalSpeed();
}

void IngameManager::SetTimeStop(float sustainTime) {
  for (const Ref<Character>& character : Characters(allCharacters_)) {
    if (character) character->SetTimeStop(sustainTime);
  }
}

void IngameManager::SetPlayerCameraAnchor(const Ref<SceneObject>& anchor, float sustainTime) {
  if (!PlayerCamera) return;
  const Ref<SceneObject> player = PlayerCharacter ? PlayerCharacter->Host() : nullptr;
  if (anchor) {
    PlayerCamera->SetAnchorTransform(anchor);
    remainAnchorTime_ = sustainTime;
  } else {
    PlayerCamera->SetAnchorTransform(mainCameraAnchor_ ? mainCameraAnchor_ : player);
  }
  const Ref<SceneObject> followed = PlayerCamera->anchorTransform;
  if (sustainTime == 0) mainCameraAnchor_ = followed;
  const bool isPlayers = player && followed == player;
  if (followed) {
    PlayerCamera->SetPlayerControlInfo(followed->Get<PlayerControlInfo>());
    PlayerCamera->IsFocusingPlayer = isPlayers;
  }
  SetActiveIngameControl(isPlayers);
}

void IngameManager::SetPlayerCameraViewTarget(const Ref<SceneObject>& viewTarget, float sustainTime) {
  if (!PlayerCamera) return;
  const Ref<Character> target = PlayerCharacter ? PlayerCharacter->CameraTargetCharacter() : nullptr;
  if (viewTarget) {
    PlayerCamera->viewTargetTransform = viewTarget;
    remainViewTargetTime_ = std::max(0.0f, sustainTime);
  } else if (target) {
    PlayerCamera->viewTargetTransform = target->Battle->GetViewTargetTransform(PlayerCharacter->characterClass);
    PlayerCamera->viewTargetRootTransform = target->Host();
  } else {
    PlayerCamera->viewTargetTransform = PlayerCamera->viewTargetRootTransform = nullptr;
  }
}

void IngameManager::UpdatePlayerCameraSettings() {
  const auto isOver = [](float& time) {
    if (time <= 0) return false;
    time = std::max(0.0f, time - Time().delta);
    return time == 0;
  };
  if (isOver(remainAnchorTime_)) SetPlayerCameraAnchor(nullptr, 0);
  if (isOver(remainViewTargetTime_)) SetPlayerCameraViewTarget(nullptr, 0);
}

// Two metres lie between hiding and showing, so that nobody flickers at the edge.
void IngameManager::UpdateCullingCharacter() {
  if (!PlayerCharacter || !PlayerCamera) return;
  const bool followsPlayer = PlayerCamera->anchorTransform == PlayerCharacter->Host();
  for (const Ref<Character>& character : allCharacters_) {
    if (!character) continue;
    const float limit = character->DeadCullDistance > 0 ? character->DeadCullDistance : character->CullDistance;
    if (!followsPlayer) {
      character->Show(true);
    } else if (limit > 0) {
      const float distance = Distance(PlayerCharacter->Host()->Position(), character->Host()->Position());
      character->Show(distance <= (character->isShow ? limit : limit - 2));
    }
  }
}

void IngameManager::SetActiveCharacterAIs(bool isActive) {
  for (const Ref<Character>& character : Characters(allCharacters_)) {
    if (character) SetEnabled(character->AiController, isActive);
  }
}

void IngameManager::SetActiveIngameControl(bool isActive) {
  if (const auto page = CurrentIngameSetting().IngameBattlePage) {
    page->UpdateIngameControlWidget(isActive && isInBattle_);
  }
}

// Nobody starts or ends a battle yet.
Task IngameManager::StartBattle() { co_return; }
void IngameManager::GameOver(GameSlice::eGameResult) {}
void IngameManager::GameEnd() {}
void IngameManager::OnPlayerDie() {}
void IngameManager::CheckIsGameOver() {}
void IngameManager::CheckIsGameOverByDeathOrMoribund() {}
