/*
 * Turns a bone and the bones above it towards a target. On start SimpleLookAt puts a part on each
 * bone of the chain; its setters then just store the target, the pause and whether it is enabled
 * in those parts. In LateUpdate a part settles the rotation from which it turns, and SimpleLookAt
 * has the parts turn through UpdateRotation, which eases the direction, limits the turn and fades
 * it in or out.
 */
#include "battle/animation/SimpleLookAt.h"

#include "engine/Time.h"

#include <cmath>
#include <numbers>

// ComponentOf and IsNegative rely on these numbers: 1 to 3 are the positive axes, 4 to 6 the
// negative ones in the same order.
static constexpr Enumerator directions[] = {{"POSITIVE_X", 1}, {"POSITIVE_Y", 2}, {"POSITIVE_Z", 3},
                                            {"NEGATIVE_X", 4}, {"NEGATIVE_Y", 5}, {"NEGATIVE_Z", 6}};
constinit const Type TypeFor<LookAtDirType>::type = EnumType<LookAtDirType>(directions);

static constexpr Member infoMembers[] =
    MEMBERS(SimpleLookAtPartInfo, lookAtWeight, lookAtInterpolationSpeed, lookAtAngleLimit, lookAtAngleLimitThreshold,
            yawLimit1, yawLimit2, pitchLimit1, pitchLimit2, rollLimit1, rollLimit2);
constinit const Type SimpleLookAtPartInfo::type = StructType<SimpleLookAtPartInfo>(infoMembers);

namespace {

constexpr float kRadians = std::numbers::pi_v<float> / 180;

// None for what names no axis.
float Vector3::* ComponentOf(LookAtDirType type) {
  switch (static_cast<int>(type)) {
    case 1:
    case 4:
      return &Vector3::x;
    case 2:
    case 5:
      return &Vector3::y;
    case 3:
    case 6:
      return &Vector3::z;
    default:
      return nullptr;
  }
}
bool IsNegative(LookAtDirType type) { return static_cast<int>(type) > 3; }

void SetAlong(Vector3& vector, LookAtDirType type, float value) {
  if (const auto component = ComponentOf(type)) vector.*component = IsNegative(type) ? -value : value;
}

void LimitAlong(Vector3& angles, LookAtDirType type, float limit1, float limit2) {
  const auto component = ComponentOf(type);
  if (!component) return;
  if (IsNegative(type)) std::swap(limit1, limit2);
  float& angle = angles.*component;
  // Angles from 180 up are turns the other way. With limits of 30 and 20, an angle of 50 becomes
  // 30, and 330, which is -30, becomes 340, which is -20.
  angle = angle < 180 ? Clamp(angle, 0, limit1) : Clamp(angle, 360 - limit2, 360);
}

}  // namespace

void SimpleLookAtPart::OnStarted() {
  initialRotation_ = baseRotation_ = lastRotation_ = Host()->LocalRotation();
  lastWay_ = Ahead();
}

// Where no clip drives the bone it still lies as it was turned last.
void SimpleLookAtPart::LateUpdate() {
  // A rotation equal to the one written last means that no clip has moved the bone. Taking it as
  // the base would add the turn to itself frame after frame. The sign of the dot product is
  // dropped because a quaternion and its negative are the same rotation.
  const Quaternion& now = Host()->LocalRotation();
  if (!UseAniRotationAsBaseRotation) {
    baseRotation_ = initialRotation_;
  } else if (std::abs(Dot(now, lastRotation_)) < 0.9999999f) {
    baseRotation_ = now;
  }
}

Vector3 SimpleLookAtPart::Ahead() const {
  Vector3 axis;
  SetAlong(axis, LookAtForwardType, 1);
  return baseRotation_ * axis;
}

Vector3 SimpleLookAtPart::WayToTarget() const {
  const Ref<SceneObject> parent = Host()->Parent();
  const Vector3 ahead = Ahead(), eye = Host()->Position(), there = target->Position();
  // In the parent's space, as is Ahead, so that the two can be compared.
  const Vector3 way = parent ? parent->ToLocal(there) - parent->ToLocal(eye) : there - eye;
  const Vector3 wanted = Normalize(Inverse(EyeLocalRotation) * way);
  const float match = Dot(Normalize(Inverse(EyeLocalRotation) * ahead), wanted);
  const auto coneOf = [](float angle) { return std::cos(Clamp(angle, 0, 180) * kRadians); };
  // A larger cosine is a smaller angle. With a limit of 60 and a threshold of 20, a target at 50
  // degrees is followed, one at 90 is given up for straight ahead, and one at 70 goes on to the
  // lines below.
  if (match <= coneOf(info.lookAtAngleLimit + info.lookAtAngleLimitThreshold)) return ahead;
  if (match >= coneOf(info.lookAtAngleLimit)) return wanted;
  const float slope = std::tan(info.lookAtAngleLimit * kRadians);
  if (std::abs(slope) < 0.0001f) return ahead;
  // Without an eye rotation this lies on the edge of the cone, on the target's side: at 70 degrees
  // and a limit of 60, adding about 0.2 of the way ahead brings the angle down to 60.
  return Normalize(wanted + ahead * (std::sqrt(std::max(0.f, 1 - match * match)) / slope - match));
}

void SimpleLookAtPart::UpdateRotation(float deltaTime) {
  // Writes the last rotation again, so that the clip doesn't show through during a pause.
  if (deltaTime <= 0 || IsPauseState) return Host()->SetLocalRotation(lastRotation_);
  lastWay_ = Lerp(lastWay_, target ? WayToTarget() : Ahead(), deltaTime * 3);
  const float step = info.lookAtInterpolationSpeed * deltaTime;
  // Without a target it fades out as if disabled. At a speed of 2 the whole fade takes half a
  // second.
  fade_ = Clamp01(fade_ + (IsEnableState && target ? step : -step));
  Quaternion delta = FromTo(Ahead(), lastWay_);
  ApplyLimitsToDeltaRotation(delta);
  // The weight comes after the limits, so a part of weight 0.5 makes half of the limited turn.
  const Quaternion turned = baseRotation_ * Slerp({}, delta, info.lookAtWeight);
  lastRotation_ = Slerp(Host()->LocalRotation(), turned, fade_);
  Host()->SetLocalRotation(lastRotation_);
}

void SimpleLookAtPart::ApplyLimitsToDeltaRotation(Quaternion& delta) const {
  Vector3 angles = ToEuler(delta);
  LimitAlong(angles, LookAtForwardType, info.rollLimit1, info.rollLimit2);
  LimitAlong(angles, LookAtUpType, info.yawLimit1, info.yawLimit2);
  LimitAlong(angles, LookAtRightType, info.pitchLimit1, info.pitchLimit2);
  delta = FromEuler(angles);
}

ComponentParts SimpleLookAt::Parts() {
  static constexpr Member fields[] =
      MEMBERS(SimpleLookAt, useForIngame, useForOutgame, lookAtPartCount, lookAtWeightAttenuation, limits,
              simpleLookAtPartInfos, lookAtForwardType, lookAtUpType, lookAtRightType, eyeHorizontalAngle,
              eyeVerticalAngle, initialTarget);
  return {fields};
}

Quaternion SimpleLookAt::EyeLocalRotation() const {
  Vector3 angles;
  SetAlong(angles, lookAtUpType, eyeHorizontalAngle);
  SetAlong(angles, lookAtRightType, eyeVerticalAngle);
  return FromEuler(angles);
}

void SimpleLookAt::OnStarted() {
  Ref<SceneObject> bone = Host();
  for (int i = 0; i < lookAtPartCount && bone; ++i, bone = bone->Parent()) {
    const Ref<SimpleLookAtPart> part = bone->Add<SimpleLookAtPart>();
    const float share = 1 - static_cast<float>(i) / static_cast<float>(lookAtPartCount);
    part->info = limits;
    // With 4 parts and an attenuation of 2 the weights are 1, 0.5625, 0.25 and 0.0625 from the
    // host upwards.
    part->info.lookAtWeight = lookAtWeightAttenuation > 0 ? std::pow(share, lookAtWeightAttenuation) : 0;
    const auto own = static_cast<std::size_t>(i);
    // Replaces the whole set, the weight just reckoned included.
    if (own < simpleLookAtPartInfos.size()) part->info = simpleLookAtPartInfos[own];
    if (i == 0) part->EyeLocalRotation = EyeLocalRotation();
    part->LookAtForwardType = lookAtForwardType;
    part->LookAtUpType = lookAtUpType;
    part->LookAtRightType = lookAtRightType;
    part->target = initialTarget;
    parts_.push_back(part);
  }
  // Hands on what was asked for before there were parts.
  SetEnableLookAtTarget(isEnableState_);
}

// From the top down: each bone finds those above it turned already.
void SimpleLookAt::LateUpdate() {
  for (auto part = parts_.rbegin(); part != parts_.rend(); ++part) {
    if (*part) (*part)->UpdateRotation(Time().delta);
  }
}

void SimpleLookAt::SetIsIngameState(bool isIngame) {
  if (std::exchange(isIngameState_, isIngame) != isIngame) SetEnableLookAtTarget(isEnableState_);
}

void SimpleLookAt::SetEnableLookAtTarget(bool enable) {
  // Keeps the wish apart from the outcome, so that SetIsIngameState can weigh it again.
  isEnableState_ = enable;
  const bool isOn = enable && (isIngameState_ ? useForIngame : useForOutgame);
  for (const Ref<SimpleLookAtPart>& part : parts_) {
    if (part) part->IsEnableState = isOn;
  }
}

void SimpleLookAt::SetLookAtTarget(const Ref<SceneObject>& target) {
  initialTarget = target;  // also for parts that aren't there yet
  for (const Ref<SimpleLookAtPart>& part : parts_) {
    if (part) part->target = target;
  }
}

// Nothing is stored here, so this reaches just the parts that already exist.
void SimpleLookAt::SetPauseState(bool isPauseState) {
  for (const Ref<SimpleLookAtPart>& part : parts_) {
    if (part) part->IsPauseState = isPauseState;
  }
}
