/*
 * Runs the battle camera's frame and what surrounds the view itself: shakes, recoil, the delayed
 * following of a dash, marks for the renderer and the calls of animation events. `LateUpdate`
 * first advances the timers and takes back the last frame's shake, then has the view placed and
 * lays the current shakes over it. The poses `steady_` and `shaken_` carry this from one frame to
 * the next, so the order of the steps matters. `Update` only gives the controls back when their
 * time is up.
 */
#include "battle/camera/PlayerCamera.h"

#include "base/Numbers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/buffs/BuffManager.h"
#include "battle/camera/CameraFilter.h"
#include "battle/character/Character.h"
#include "battle/environment/HDROutput.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/ResourceManager.h"
#include "core/util/StringUtil.h"
#include "engine/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"

#include <cmath>
#include <numbers>

ComponentParts PlayerCamera::Parts() {
  static constexpr Member fields[] = MEMBERS(
      PlayerCamera, minViewAngle, maxViewAngle, minAimAngle, maxAimAngle, FreeView_PositionLerp, NoneTargetViewOffsetX,
      NoneTargetViewOffsetY, NoneTargetViewDistance, NoneTargetViewSensitivity, EventTargetViewMaxAimAngle,
      EventTargetViewFov, startOffsetX, startOffsetY, startDistance, gameStartSpeed, maxinterpSpeed, recoilFovPower,
      isUsingObstacleAvoiding, isUsingEnemyBodyPenetrationAvoiding, enemyBodyCheckDistance);
  return {.fields = fields};
}

void PlayerCamera::OnStarted() {
  eye_ = Host()->GetOrAdd<Engine::Camera>();
  nearClipPlane = eye_->nearest;
  hdrOutput_ = Host()->Get<::HDROutput>();
  if (Global::GameManager()->GraphicQuality() == 0) SetEnabled(hdrOutput_, false);
  const Ref<SceneObject> resource = Global::ResourceManager()->LoadAsset<SceneObject>("CameraShaker", true);
  if (!resource) {
    Global::LogManager()->AddLog(LOG_TYPE::ERROR, "Not found CameraShaker Object");
    return;
  }
  shaker = Instantiate(resource)->Get<CameraShaker>();
  if (!shaker) Global::LogManager()->AddLog(LOG_TYPE::ERROR, "Not found CameraShaker Component");
}

void PlayerCamera::SetPlayerControlInfo(const Ref<::PlayerControlInfo>& info) {
  playerControlInfo_ = info;
  InitPlayerControllerInfo();
}

void PlayerCamera::InitPlayerControllerInfo() {
  if (!playerControlInfo_) return;
  ownerCharacter_ = playerControlInfo_->OwnerCharacter;
  settings = playerControlInfo_->cameraControlInfo;
}

bool PlayerCamera::IsMetamorphosis() const {
  return ownerCharacter_ && ownerCharacter_->NewBuffManager && IsFocusingPlayer &&
         ownerCharacter_->NewBuffManager->IsMetamorphosis;
}

// Counts down only while time runs and enables the controls once, in the frame that reaches zero:
// 0.05 s left and a step of 0.1 s end at 0.
void PlayerCamera::Update() {
  if (Time().delta <= 0 || IngameControlDisableRemainTime <= 0) return;
  IngameControlDisableRemainTime -= Time().delta;
  if (IngameControlDisableRemainTime > 0) return;
  IngameControlDisableRemainTime = 0;
  EnableIngameControl();
}

// After the characters have moved.
void PlayerCamera::LateUpdate() {
  if (!Global::IsInGame() || Time().delta <= 0) return;
  UpdateRecoil();
  UpdateSlowChase();
  // Has to come before the view is placed, which would otherwise start from a shaken pose.
  EndShake();
  isTurningAtOnce_ = false;
  UpdateView();
  // Taken before the shakes, as this is the pose that `EndShake` goes back to.
  steady_ = {Host()->Position(), Host()->Rotation()};
  UpdateShake(Time().delta);
  UpdateGroundCorrection();
  ClearSight();
  if (eye_) eye_->fieldOfView = fieldOfView;
  // Taken last, after the lift over the ground, because `EndShake` compares the camera with it to
  // see whether anybody else has moved it.
  shaken_ = {Host()->Position(), Host()->Rotation()};
}

// The lower edge of the picture stays above the marks on the ground.
void PlayerCamera::UpdateGroundCorrection() {
  const Ref<LevelSetting> level = Global::GameManager()->GetData<LevelSetting>();
  if (!level) return;
  // Half the height of the near plane, from half the field of view in degrees: 40 degrees and 0.3
  // give tan(20°) * 0.3, about 0.11.
  const float half = std::tan(fieldOfView * 0.5f * std::numbers::pi_v<float> / 180) * nearClipPlane;
  const Vector3 position = Host()->Position();
  const float lowest = std::min(position.y, (position + Host()->Rotation() * Vector3{0, -half, nearClipPlane}).y);
  // Only ever lifts: with the effects at 0.2 and the lowest point at 0.25 the camera rises by
  // 0.05; from 0.3 on it stays.
  const float depth = level->groundEffectHeight + 0.1f - lowest;
  if (depth > 0) Host()->SetPosition(position + Vector3{0, depth, 0});
}

// Bodies are drawn with a gap where they would cover whoever is followed. In a cutscene nobody is.
void PlayerCamera::ClearSight() const {
  const IngameManager* battle = Level::IngameManager();
  const bool isFollowing = anchorTransform && battle && !battle->IsPlayingCutscene();
  const Vector3 place = isFollowing ? anchorTransform->Position() + Vector3{0, 0.9f, 0} : Vector3{};
  const bool isOwn = isFollowing && battle->PlayerCharacter && anchorTransform == battle->PlayerCharacter->Host();
  // The fourth number tells who is followed: 2 for the player's own character, 1 for somebody
  // else, 0 for nobody.
  RenderState().globals.Set("_Followed", glm::vec4(place.x, place.y, place.z, isOwn ? 2 : isFollowing ? 1 : 0));
  const Ref<Character> target = isOwn ? battle->PlayerCharacter->TargetCharacter() : nullptr;
  const bool isEnemy = target && target->characterTeam != battle->PlayerCharacter->characterTeam;
  const Vector3 feet = isEnemy ? target->Host()->Position() : Vector3{};
  RenderState().globals.Set("_Targeted", glm::vec4(feet.x, feet.y, feet.z, isEnemy ? target->Boundary() : 0));
}

void PlayerCamera::OnDisabled() {
  // These values are global to the renderer, so the marks of the last frame would outlive the
  // camera's work.
  for (const char* mark : {"_Followed", "_Targeted"}) RenderState().globals.Set(mark, glm::vec4(0));
}

// ---- Shakes and recoil

void PlayerCamera::AddShake(const std::string& shakeOscillatorName, float delayTime, float positionShakePower,
                            float /*rotationShakePower*/, float shakeTime, float maxDistance,
                            const Ref<SceneObject>& shakeSource) {
  // Waits on the root object, also while the camera is switched off.
  Global::StartCoroutine([](Ref<PlayerCamera> self, std::string name, float delay, float power, float time, float reach,
                            Ref<SceneObject> source) -> Task {
    // All that is needed after the wait is passed by value and lives in the coroutine's own frame;
    // captures would be lost with the temporary lambda.
    co_await Seconds(delay);
    if (self) self->AddShakeImpl(name, power, time, reach, source);
  }(this, shakeOscillatorName, delayTime, positionShakePower, shakeTime, maxDistance, shakeSource));
}

void PlayerCamera::AddShakeImpl(const std::string& name, float power, float shakeTime, float maxDistance,
                                const Ref<SceneObject>& source) {
  const CameraShakeOscillator* oscillator = shaker ? shaker->GetShakeOscillator(name) : nullptr;
  if (!oscillator) {
    Global::LogManager()->AddLog(LOG_TYPE::ERROR, "Not Found CameraShakeOscillator");
    return;
  }
  CameraShake shake(*oscillator, power, shakeTime, maxDistance, source);
  // A shake with no time to run is dropped here, so it never marks a frame as shaken.
  if (shake.RemainTime() > 0) shakes_.push_back(std::move(shake));
}

// Back to where the camera was without the last frame's shakes, unless somebody has moved it: they don't add up.
void PlayerCamera::EndShake() {
  const bool isWhereItWas =
      Host()->Position() == shaken_.position && Angle(Host()->Rotation(), shaken_.rotation) < 0.01f;
  // The flag is cleared whether or not the pose is restored, so an old pose can't come back in a
  // later frame.
  if (!std::exchange(isShaken_, false) || !isWhereItWas) return;
  Host()->SetPosition(steady_.position);
  Host()->SetRotation(steady_.rotation);
}

void PlayerCamera::UpdateShake(float delta) {
  // Set before finished shakes are erased: one that ends in this frame may still have moved the
  // camera, and that has to be undone as well.
  isShaken_ = !shakes_.empty();
  const IngameManager* battle = Level::IngameManager();
  const Vector3 listener = (battle && battle->PlayerCharacter ? battle->PlayerCharacter->Host() : Host())->Position();
  std::erase_if(shakes_, [&](CameraShake& shake) { return !shake.Advance(delta, listener, *Host()); });
}

void PlayerCamera::CameraShakePosRotTimeDist(const std::string& parameters) {
  std::vector<std::string> parts = StringUtil::Split(parameters, ",");
  if (!shaker || parts.empty()) return;
  std::string name = "default";
  // The first part is a name only if the shaker knows it. With "2,1" and no such name, `default`
  // runs with power 2 and rotation power 1, and keeps 0.5 s and 80 m.
  if (shaker->GetShakeOscillator(parts[0])) {
    name = parts[0];
    parts.erase(parts.begin());
  }
  std::array<float, 4> numbers{1, 1, 0.5f, 80};  // power, its rotation's, seconds, metres
  for (std::size_t i = 0; i < std::min(parts.size(), numbers.size()); ++i) {
    const auto number = Numbers::Read<float>(parts[i]);
    // One unreadable part drops the whole shake; parts after the fourth are ignored.
    if (!number) {
      Global::LogManager()->AddLog(LOG_TYPE::ERROR, fmt::format("No shake and no number: '{}'", parts[i]));
      return;
    }
    numbers[i] = *number;
  }
  AddShake(name, 0, numbers[0], numbers[1], numbers[2], numbers[3], Host());
}

// Recoils add up to 4 at most: 3.5 and a power of 2 would make 5.1 and give 4. `UpdateRecoil`
// takes off 8 a second, so a full recoil lasts half a second.
void PlayerCamera::AddRecoil(float recoilPower) { recoilValue_ = std::min(recoilValue_ + 0.8f * recoilPower, 4.0f); }

void PlayerCamera::UpdateRecoil() {
  const IngameManager* battle = Level::IngameManager();
  if (battle && battle->IsPlayingCutscene()) return;
  recoilValue_ = std::max(0.0f, recoilValue_ - 8 * Time().delta);
}

// ---- For animation events

void PlayerCamera::AttachTo(const Ref<Character>& character) {
  if (!character) return;
  const Ref<SceneObject>& anchor = character->Battle->transformForCameraAniAnchor;
  Host()->SetParent(anchor ? anchor : character->Host());
}
void PlayerCamera::AttachToPlayer() {
  if (const IngameManager* battle = Level::IngameManager()) AttachTo(battle->PlayerCharacter);
}
void PlayerCamera::AttachToCompanion() {
  const IngameManager* battle = Level::IngameManager();
  // The default of -1 means no companion; `std::ssize` is signed, so the comparison holds for it
  // too.
  if (!battle || CompanionIndex < 0 || CompanionIndex >= std::ssize(battle->AllyCompanions)) return;
  AttachTo(battle->AllyCompanions[static_cast<std::size_t>(CompanionIndex)]);
}
void PlayerCamera::AttachToEnemyBoss() {
  if (const IngameManager* battle = Level::IngameManager()) AttachTo(battle->EnemyBossCharacter());
}

void PlayerCamera::EnableIngameControl() {
  if (IngameManager* battle = Level::IngameManager()) battle->SetActiveIngameControl(true);
}
void PlayerCamera::DisableIngameControl(float sustainTime) {
  IngameControlDisableRemainTime = sustainTime;
  IngameManager* battle = Level::IngameManager();
  // The controls go off only for a positive time, because `Update` gives them back only at the end
  // of such a countdown.
  if (battle && sustainTime > 0) battle->SetActiveIngameControl(false);
}

void PlayerCamera::SlowTime(const std::string& parameter) {
  if (IngameManager* battle = Level::IngameManager()) battle->SlowTime(parameter);
}

void PlayerCamera::SetTimeStopPlayerAndAllCompanions(float sustainTime) {
  const IngameManager* battle = Level::IngameManager();
  if (!battle) return;
  // A copy, so that adding the player doesn't change the battle's own list.
  std::vector<Ref<Character>> stopped = battle->AllyCompanions;
  stopped.push_back(battle->PlayerCharacter);
  for (const Ref<Character>& character : stopped) {
    if (character) character->SetTimeStop(sustainTime);
  }
}

// ---- The picture as a whole

template <class Filter>
static void Switch(const SceneObject& camera, bool isOn) {
  // The global switch only keeps a filter from being turned on; turning it off works in either
  // case.
  SetEnabled(camera.Get<Filter>(), isOn && !Global::DisableImageEffect);
}
void PlayerCamera::SetMotionBlur(bool state) { Switch<MotionBlur>(*Host(), state); }
void PlayerCamera::SetGrayScale(bool state) { Switch<GrayScale>(*Host(), state); }

// ---- A character that dashes leaves the camera behind for a moment

void PlayerCamera::SlowAnchorChasing(float chasingRatio, float sustainTime) {
  if (sustainTime <= 0) return;
  chaseRatio_ = slowChaseRatio_ = chasingRatio;
  slowChaseTime_ = sustainTime;
}

void PlayerCamera::UpdateSlowChase() {
  static constexpr float kRestoreTime = 0.5f;
  const float delta = Time().delta;
  if (slowChaseTime_ > 0 && (slowChaseTime_ -= delta) <= 0) chaseRestoreTime_ = kRestoreTime;
  if (chaseRestoreTime_ <= 0) return;
  chaseRestoreTime_ = std::max(0.0f, chaseRestoreTime_ - delta);
  // Returns to 1 evenly over half a second: from 0.2, with 0.25 s left, the ratio is 0.6.
  chaseRatio_ = Lerp(1, slowChaseRatio_, chaseRestoreTime_ / kRestoreTime);
}

void PlayerCamera::FollowAnchor() {
  static constexpr float kChaseSpeed = 6;  // a second, of the way that is left, at half the usual chase
  const Vector3 place = anchorTransform->Position();
  // A ratio of 0.5 gives 6 * 0.5 / 0.5 = 6 a second, a tenth of the way left in a step of 1/60 s.
  // A ratio of 1 would divide by zero and instead goes straight to the anchor; at 0 the place
  // stands still.
  const float part = chaseRatio_ < 1 ? kChaseSpeed * chaseRatio_ / (1 - chaseRatio_) * Time().delta : 1;
  anchorPlace_ = Lerp(anchorPlace_, place, std::min(part, 1.0f));
}
