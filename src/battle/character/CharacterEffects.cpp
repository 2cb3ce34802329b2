/*
 * Counts down time stops, stiffness and bone shakes, turns them into an animator speed, and places
 * pooled effects on a body. The setters raise timers; the update methods, called from Character's
 * Update and LateUpdate, lower them and undo what the setters paused. UpdateAnimatorSpeed picks
 * one speed from the state that ranks highest. For effects, GetEffectAnchor finds the object to
 * attach to, and CreateEffectObject takes an instance from the recycler, places it and points its
 * billboards and lightning at the target.
 */
#include "base/Random.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/CharacterRoot.h"
#include "battle/appearance/Billboard.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/appearance/EffectHelpers.h"
#include "battle/appearance/FxRoot.h"
#include "battle/appearance/TimeStopObject.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/StatusManager.h"
#include "core/Global.h"
#include "core/RecycleManager.h"
#include "engine/Time.h"
#include "engine/device/Device.h"

#include <numbers>
#include <optional>

// Hits that are felt: stopped time, stiff limbs, a trembling bone; and effects on a body.

void Character::SetTimeStop(float sustainTime) {
  if (sustainTime <= 0) return;
  // Stops don't add up: with 0.3 s left, a new stop of 0.1 s leaves 0.3, and one of 0.5 s makes it
  // 0.5.
  remainTimeStopTime_ = std::max(remainTimeStopTime_, sustainTime);
  Animation->SetLookAtPauseState(true);
}

void Character::UpdateTimeStop() {
  if (remainTimeStopTime_ <= 0) return;
  // Held at exactly 0 so that the comparison below is reliable; the early return then makes the
  // release happen once per stop.
  remainTimeStopTime_ = std::max(0.0f, remainTimeStopTime_ - Time().delta);
  if (remainTimeStopTime_ == 0) Animation->SetLookAtPauseState(false);
}

void Character::SetTimeStopOthers(float sustainTime) {
  if (const IngameManager* battle = Level::IngameManager()) {
    for (const Ref<Character>& other : IngameManager::Characters(battle->AllCharacters())) {
      if (other && other.Get() != this) other->SetTimeStop(sustainTime);
    }
  }
  // Objects that stop with time are reached even where no battle runs.
  for (const Ref<TimeStopObject>& thing : FindAllInScenes<TimeStopObject>()) thing->SetTimeStop(sustainTime);
}

void Character::StiffenEffect(float sustainTime, float stiffenAnimationSpeed) {
  if (sustainTime <= 0) return;
  // Duration and speed belong together: with 0.5 s left, a new call for 0.2 s changes neither.
  if (RemainStiffenEffectTime < sustainTime) {
    RemainStiffenEffectTime = sustainTime;
    stiffenAnimationSpeed_ = stiffenAnimationSpeed;
  }
  Animation->SetLookAtPauseState(true);
}

void Character::UpdateStiffenEffect() {
  if (RemainStiffenEffectTime <= 0) return;
  RemainStiffenEffectTime = std::max(0.0f, RemainStiffenEffectTime - Time().delta);
  if (RemainStiffenEffectTime == 0) Animation->SetLookAtPauseState(false);
}

float Character::AnimatorSpeed() const { return Animation->BaseAnimator ? Animation->BaseAnimator->speed : 0; }

void Character::SetAnimatorSpeed(float speed) {
  // The parts follow only when the base animator's speed changes, so a part added in between keeps
  // its own speed until then.
  if (!Animation->BaseAnimator || Animation->BaseAnimator->speed == speed) return;
  Animation->BaseAnimator->speed = speed;
  for (const Ref<Animator>& part : Animation->characterPartAnimators) {
    if (part) part->speed = speed;
  }
}

float Character::AttackMotionSpeed() const { return baseAttackMotionSpeed * StatusManager->AttackSpeed; }
float Character::MovingMotionSpeed() const { return baseMovingMotionSpeed * StatusManager->MoveSpeed; }

void Character::UpdateAnimatorSpeed() {
  float speed = 1;
  if (IsTimeStopState() || isAnimatorPauseState_) {
    speed = 0;
  } else if (IsStiffenState()) {
    speed = stiffenAnimationSpeed_;
  } else if (!Is(MotionCount::SpeedEffectDisable)) {
    if (Is(MotionCount::Attack) || Is(MotionCount::Skill)) {
      speed = AttackMotionSpeed();
    } else if (Movement->IsMoving) {
      speed = MovingMotionSpeed();
    }
  }
  SetAnimatorSpeed(speed);
}

void Character::SetIsAnimatorPauseState(bool isPaused) {
  if (isPaused == isAnimatorPauseState_) return;
  isAnimatorPauseState_ = isPaused;
  // A pause takes effect at once. The end of a pause waits for the next UpdateAnimatorSpeed, which
  // knows whether a time stop or stiffness still holds the animator.
  if (isPaused) SetAnimatorSpeed(0);
}

void Character::UpdateScaleFactor() {
  const Vector3 scale = Host()->Scale();
  if (scale == prevLossyScale_) return;
  prevLossyScale_ = scale;
  // The mean of the three axes: a scale of (1, 2, 3) gives 2.
  scaleFactor_ = (scale.x + scale.y + scale.z) / 3;
  if (Animation->CharacterRoot) Animation->CharacterRoot->ScaleFactor = scaleFactor_;
}

// A bone that isn't there changes nothing, and a second shake starts from where the first one began.
void Character::SettingBoneShake(const std::string& boneName) {
  if (!Animation->BaseAnimator) return;
  const Ref<SceneObject> bone = Animation->BaseAnimator->Host()->FindUnder(boneName, Visit::All);
  if (!bone) return;
  // A bone still displaced has to go back before its position is read below; otherwise the random
  // offset would become the new origin and the bone would drift. This also lifts the pause, which
  // is set again at the end.
  EndBoneShake();
  shakeBone_ = bone;
  shakeOriginPos_ = bone->LocalPosition();
  remainShakeTime_ = 0.1f;
  SetIsAnimatorPauseState(true);
}

void Character::UpdateBoneShake() {
  if (remainShakeTime_ <= 0) return;
  remainShakeTime_ -= Time().delta;
  // A bone that vanished ends the shake early, so that the animator doesn't stay paused.
  if (remainShakeTime_ <= 0 || !shakeBone_) {
    EndBoneShake();
  } else {
    // Each offset is taken from the origin and not from the last place, so the offsets never add
    // up.
    shakeBone_->SetLocalPosition(shakeOriginPos_ + PointInSphere(SharedRandom(), 1) * 0.05f);
  }
}

void Character::EndBoneShake() {
  if (shakeBone_) shakeBone_->SetLocalPosition(shakeOriginPos_);
  shakeBone_ = nullptr;
  remainShakeTime_ = 0;
  SetIsAnimatorPauseState(false);
}

// A radius of 0.5 gives 0.071; without a character controller the scale is 1.
float Character::EffectLocalScale() const { return Movement->CharacterController() ? Movement->Radius() * 0.142f : 1; }

// For a weapon hand the search goes from the collider's own effect anchor to the collider's
// parent, then to the weapon's BattleAnchor. With no weapon or no collider in that hand, the
// battle module looks the type up as for any other anchor.
Ref<SceneObject> Character::GetEffectAnchor(const EffectInfo& effectInfo, bool isTarget) const {
  const EffectAnchorType type = isTarget ? effectInfo.effectTargetAnchorType : effectInfo.effectAnchorType;
  const bool isRight = type == EffectAnchorType::RIGHT_HAND_WEAPON;
  if (isRight || type == EffectAnchorType::LEFT_HAND_WEAPON) {
    const auto& weapon = Battle->UsingWeaponInfos[isRight ? 2 : 1];
    if (weapon && weapon->WeaponAttackCollider) {
      const Ref<AttackCollider>& collider = weapon->WeaponAttackCollider;
      if (collider->effectAnchor) return collider->effectAnchor;
      const Ref<SceneObject> parent = collider->Host()->Parent();
      return parent ? parent : weapon->BattleAnchor;
    }
  }
  return Battle->FindEffectAnchor(type);
}

namespace {

// The height at which the vertical line through a place leaves the picture at its top, held between two bounds;
// `middle` where nobody looks, or where the camera looks straight up or down.
float HeightAboveView(const Vector3& place, float low, float high, float middle) {
  const IngameManager* battle = Level::IngameManager();
  if (!battle || !battle->PlayerCamera) return middle;
  const SceneObject& camera = *battle->PlayerCamera->Host();
  const Device& device = ThisDevice();
  // The field of view is scaled by height over width and turned into radians: 60 degrees at 1920
  // by 1080 gives 33.75 degrees.
  const float angle = battle->PlayerCamera->fieldOfView * static_cast<float>(device.screenHeight) /
                      static_cast<float>(device.screenWidth) * std::numbers::pi_v<float> / 180;
  // The normal of the plane that passes through the camera, tilted up from its view direction by
  // that angle. Solving the plane's equation for y at the place's x and z gives the height. For a
  // level camera at height 2 and a place 10 ahead, that is 2 + 10 * tan(33.75°), about 8.7; with a
  // lower bound of 10 the result is 10.
  const Vector3 normal = Normalize(camera.Up() * std::cos(angle) - camera.Forward() * std::sin(angle));
  // Here the plane is almost vertical, and dividing by normal.y would give a huge or meaningless
  // height.
  if (std::abs(normal.y) <= 0.1f) return middle;
  const float height = (Dot(normal, camera.Position()) - place.x * normal.x - place.z * normal.z) / normal.y;
  return Clamp(height, low, high);
}

std::optional<float> GroundEffectHeight() {
  const IngameManager* battle = Level::IngameManager();
  if (!Global::IsInGame() || !battle || !battle->LevelSetting) return std::nullopt;
  return battle->LevelSetting->groundEffectHeight;
}

// The far end of a pooled effect: an object that stays with the instance.
Ref<SceneObject> PlaceTargetAnchor(const Ref<RecycleObject>& pooled, const EffectInfo& info, const SceneObject& target,
                                   const Vector3& start) {
  // Made once and kept below the instance, so reusing the effect doesn't pile up anchors.
  if (!pooled->EffectTargetAnchor) {
    pooled->EffectTargetAnchor = SceneObject::Create("EffectTargetAnchor", pooled->Host());
  }
  const Ref<SceneObject> anchor = pooled->EffectTargetAnchor;
  anchor->SetRotation(target.Rotation());
  Vector3 place = target.Position();
  if (info.effectTargetAnchorType == EffectAnchorType::VERTICAL_GROUND) {
    place.y = GroundEffectHeight().value_or(place.y);
  } else if (info.effectTargetAnchorType == EffectAnchorType::VERTICAL_UPWARD_FROM_COUNTER_ANCHOR) {
    // The end lies straight above the effect's start, between 10 and 50 higher; the target's own
    // position is not used.
    place = {start.x, HeightAboveView(start, start.y + 10, start.y + 50, start.y + 30), start.z};
  }
  anchor->SetPosition(place);
  return anchor;
}

}  // namespace

Ref<SceneObject> Character::CreateEffectObject(const Ref<SceneObject>& effectResource, const EffectInfo& effectInfo,
                                               const Ref<SceneObject>& effectAnchor,
                                               Ref<SceneObject> effectTargetAnchor) {
  if (!effectResource) return nullptr;
  // The character itself only lends its position and rotation when no anchor is given; `anchor`
  // stays null then, so the effect is not attached to it.
  const Ref<SceneObject> from = effectAnchor ? effectAnchor : Host();
  Ref<SceneObject> anchor = effectAnchor;
  Vector3 place = from->Position();
  if (effectInfo.effectAnchorType == EffectAnchorType::VERTICAL_GROUND) {
    if (const auto height = GroundEffectHeight()) {
      place.y = *height;
      // On the ground the effect must not move with the body. Where no ground height is known, it
      // stays at the anchor and may be attached to it.
      anchor = nullptr;
    }
  } else if (effectInfo.effectAnchorType == EffectAnchorType::VERTICAL_UPWARD_FROM_COUNTER_ANCHOR &&
             effectTargetAnchor) {
    // This effect starts above the target and not at the anchor. Without a target it is treated
    // like an ordinary anchored one.
    place = effectTargetAnchor->Position();
    place.y = HeightAboveView(place, place.y + 10, place.y + 50, place.y + 30);
    anchor = nullptr;
  }
  if (!effectInfo.isPersistentParentAnchor) anchor = nullptr;

  const Ref<SceneObject> effect =
      Global::RecycleManager()->GetInstance(effectResource, place, from->Rotation(), anchor);
  if (!effect) return nullptr;
  if (anchor) {
    effect->SetParent(anchor);
    // An attached effect sits exactly on its anchor; the place and rotation passed above count
    // only for a free one.
    effect->SetLocalPosition({});
    effect->SetLocalRotation({});
  }
  const Ref<FxRoot> root = effect->Get<FxRoot>();
  if (root && root->useEffectLocalScale) effect->SetLocalScale(Vector3{1, 1, 1} * EffectLocalScale());
  const Ref<RecycleObject> pooled = effect->Get<RecycleObject>();
  // The live target is swapped for an anchor set where the target is now, so the far end doesn't
  // follow it. An effect without a RecycleObject has nowhere to keep such an anchor and holds on
  // to the live target.
  if (!effectInfo.isPersistentParentTargetAnchor && effectTargetAnchor && pooled) {
    effectTargetAnchor = PlaceTargetAnchor(pooled, effectInfo, *effectTargetAnchor, place);
  }
  for (const Ref<Billboard>& billboard : effect->GetAllBelow<Billboard>()) {
    // Written even when the target is null, because a recycled instance may still hold the one
    // from its last use.
    if (!billboard->isStaticChainBillboardTarget) billboard->chainBillboardTarget = effectTargetAnchor;
  }
  for (const Ref<LightningInterface>& lightning : effect->GetAllBelow<LightningInterface>()) {
    lightning->SetCamera(Camera::Main());
    if (!lightning->IsStaticPath()) lightning->SetEndPathPoint(effectTargetAnchor);
  }
  return effect;
}
