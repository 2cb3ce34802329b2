/*
 * Keeps the battle's clock, the global time scale, the effects that cover the screen, the running
 * cut-scene and what the camera follows. Timed changes work in pairs: a setter stores how long
 * something lasts, and an Update method counts that down and then puts the normal state back. They
 * therefore depend on the Update methods being called regularly. A pause outranks slow time,
 * because SetTimeToNormalSpeed does nothing while isPaused_ is set.
 */
#include "base/Numbers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/appearance/TimeStopObject.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/LevelSetting.h"
#include "core/util/StringUtil.h"
#include "engine/Time.h"
#include "engine/device/Device.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "protocol/Matches.h"

// Clock, pause and slow time, cut-scenes, and what the camera shows.

// In a battle of several players the room tells when time is up.
void IngameManager::UpdateBattleTime() {
  if (!isInBattle_ || IsTutorial) return;
  BattleElapsedTime += Time().delta;
  const IngameSetting& setting = CurrentIngameSetting();
  // A limit of 0 means no limit. With a limit of 180 and 30 extended, the battle is lost once more
  // than 210 seconds have passed.
  if (setting.BattleTimeLimit > 0 && !setting.IsMultiPlayerGame() &&
      BattleElapsedTime > setting.BattleTimeLimit + BattleTimeExtended) {
    GameOver(GameSlice::eGameResult::GameResult_Lose);
  }
}

void IngameManager::SetIsPaused(bool isPaused) {
  // Stored first, since SetTimeToNormalSpeed reads it and would otherwise refuse to end the pause.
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

void IngameManager::SlowTime(const std::string& parameter) {
  const std::vector<std::string> parts = StringUtil::Split(parameter, ",");
  // Expects the scale and then the seconds: "0.3,2" runs at 0.3 for 2 seconds. Too few parts or an
  // unreadable number change nothing.
  if (parts.size() < 2) return;
  const auto scale = Numbers::Read<float>(parts[0]), seconds = Numbers::Read<float>(parts[1]);
  if (scale && seconds) SlowTime(*scale, *seconds);
}

void IngameManager::UpdateSlowTime() {
  // The countdown waits while the scale is 0, as in a pause.
  if (remainSlowTime_ <= 0 || Time().scale <= 0) return;
  // Unscaled time makes a scale of 0.2 for 1 second last one real second, not five.
  remainSlowTime_ -= Time().unscaledDelta;
  if (remainSlowTime_ > 0) return;
  remainSlowTime_ = 0;
  SetTimeToNormalSpeed();
}

void IngameManager::SetTimeStop(float sustainTime) {
  for (const Ref<Character>& character : Characters(allCharacters_)) {
    if (character) character->SetTimeStop(sustainTime);
  }
  for (const Ref<TimeStopObject>& object : FindAllInScenes<TimeStopObject>()) object->SetTimeStop(sustainTime);
}

// ---- What spreads over the screen

void IngameManager::InitializeRippleEffect() { RenderState().globals.Set("_RippleIntensity", 0.f); }

void IngameManager::SetRippleEffect(const Ref<SceneObject>& target, float sustainTime, float intensity, float frequency,
                                    float speed) {
  // The time is stored twice, once to count down and once as the whole that the rest is compared
  // with.
  ripple_ = {target, sustainTime, sustainTime, intensity, frequency, speed};
}

// It grows weaker until its last frame, which takes it away.
void IngameManager::UpdateRippleEffect() {
  if (ripple_.remainTime <= 0) return;
  // If the target is gone the ripple ends in this very frame, and the values below switch it off.
  ripple_.remainTime = ripple_.target ? std::max(0.f, ripple_.remainTime - Time().delta) : 0;
  // With 0.5 of 2 seconds left this is 0.25: intensity and speed are down to a quarter, while
  // frequency has risen to three quarters.
  const float left = ripple_.lifeTime > 0 ? ripple_.remainTime / ripple_.lifeTime : 0;
  glm::vec2 place{-1, -1};
  if (const Ref<Engine::Camera> eye = Engine::Camera::Main(); eye && ripple_.remainTime > 0) {
    const Vector3 point = eye->WorldToScreenPoint(ripple_.target->Position());
    place = {point.x / static_cast<float>(ThisDevice().screenWidth),
             point.y / static_cast<float>(ThisDevice().screenHeight)};
  }
  RenderState().globals.Set("_RippleInfo", glm::vec4(place, ripple_.frequency * (1 - left), left * ripple_.speed));
  RenderState().globals.Set("_RippleIntensity", left * ripple_.intensity);
}

void IngameManager::ToggleLight(bool state, float lighteffectTime) {
  // While the light is out, another call to put it out can only prolong that: with 2 seconds left,
  // asking for 3 gives 3 and asking for 1 leaves 2.
  if (lightEffectTime_ > 0 && !state) {
    lightEffectTime_ = std::max(lightEffectTime_, lighteffectTime);
    return;
  }
  if (!lightEffectObj_) lightEffectObj_ = FindObjectByTag("Wall");
  if (!lightEffectObj_) return;
  lightEffectTime_ = lighteffectTime;
  // Putting the light out without a time leaves it on, since no countdown would bring it back.
  const bool isOn = state || lighteffectTime <= 0;
  SetActive(lightEffectObj_, isOn);
  if (LevelSetting) LevelSetting->SetActiveBlankObj(!isOn);
}

void IngameManager::UpdateLightEffectTime() {
  if (lightEffectTime_ <= 0) return;
  // Clamped to exactly 0, so the comparison below holds and ToggleLight gets past its first test.
  lightEffectTime_ = std::max(0.f, lightEffectTime_ - Time().delta);
  if (lightEffectTime_ == 0) ToggleLight(true, 0);
}

// ---- Cut-scenes

void IngameManager::OnCutsceneStarted(const Ref<BattleCutscene>& cutscene) {
  StopPreviousCutScene();
  prevCutScene_ = cutscene;
}

// One that was stopped by the next one tells of its end too.
void IngameManager::OnCutsceneEnded(const Ref<BattleCutscene>& cutscene) {
  if (!prevCutScene_ || prevCutScene_ != cutscene) return;
  prevCutScene_->Rewind();
  prevCutScene_ = nullptr;
}

void IngameManager::StopPreviousCutScene() {
  // The field is emptied before Stop, so an OnCutsceneEnded called from there finds nothing to
  // rewind or clear.
  if (const Ref<BattleCutscene> previous = std::exchange(prevCutScene_, nullptr)) previous->Stop();
}

// ---- The camera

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
  // A time of 0 makes this the lasting anchor. Set A with 0 and then B with 3, and after 3 seconds
  // the camera returns to A.
  if (sustainTime == 0) mainCameraAnchor_ = followed;
  const bool isPlayers = player && followed == player;
  if (followed) {
    PlayerCamera->SetPlayerControlInfo(followed->Get<PlayerControlInfo>());
    PlayerCamera->IsFocusingPlayer = isPlayers;
  }
  // The controls are on only while the camera follows the player.
  SetActiveIngameControl(isPlayers);
}

void IngameManager::SetPlayerCameraAnchorWithPlayerTranform() {
  if (PlayerCharacter) SetPlayerCameraAnchor(PlayerCharacter->Host(), 0);
}

void IngameManager::SetMotionBlur(bool state) {
  if (PlayerCamera) PlayerCamera->SetMotionBlur(state);
}

void IngameManager::SetPlayerCameraViewTarget(const Ref<SceneObject>& viewTarget, float sustainTime) {
  if (!PlayerCamera) return;
  const Ref<Character> target = PlayerCharacter ? PlayerCharacter->CameraTargetCharacter() : nullptr;
  if (viewTarget) {
    PlayerCamera->viewTargetTransform = viewTarget;
    // With a time of 0 no countdown runs, so this view target stays until another call replaces
    // it.
    remainViewTargetTime_ = std::max(0.0f, sustainTime);
  } else if (target) {
    PlayerCamera->viewTargetTransform = target->Battle->GetViewTargetTransform(PlayerCharacter->characterClass);
    PlayerCamera->viewTargetRootTransform = target->Host();
  } else {
    PlayerCamera->viewTargetTransform = PlayerCamera->viewTargetRootTransform = nullptr;
  }
}

void IngameManager::UpdatePlayerCameraSettings() {
  // True just once, in the frame where the time reaches zero. A timer that is not running gives
  // false, so nothing is reset again and again.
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
    // With the camera elsewhere, the distance to the player says nothing about what is in view, so
    // all are shown.
    if (!followsPlayer) {
      character->Show(true);
    } else if (limit > 0) {
      const float distance = Distance(PlayerCharacter->Host()->Position(), character->Host()->Position());
      // With a limit of 30, a visible character hides beyond 30 and comes back only within 28.
      character->Show(distance <= (character->isShow ? limit : limit - 2));
    }
  }
}

// A dead player has nothing to control, whoever else lives again.
void IngameManager::SetActiveIngameControl(bool isActive) {
  const bool isDead = PlayerCharacter && PlayerCharacter->IsDead();
  if (const auto page = CurrentIngameSetting().IngameBattlePage) {
    // Outside a battle the controls stay off, whatever the caller asks.
    page->UpdateIngameControlWidget(isActive && isInBattle_ && !isDead);
  }
}
