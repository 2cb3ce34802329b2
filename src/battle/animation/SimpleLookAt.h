#pragma once
#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <vector>

// An axis of a bone, or its other way. Any other number is no axis.
enum class LookAtDirType : std::int32_t {
  POSITIVE_X = 1,
  POSITIVE_Y = 2,
  POSITIVE_Z = 3,
  NEGATIVE_X = 4,
  NEGATIVE_Y = 5,
  NEGATIVE_Z = 6
};
template <>
struct TypeFor<LookAtDirType> {
  static const Type type;
};

// How far and how fast a bone turns. Beyond the first angle it goes only that far; beyond that and the threshold it
// looks straight ahead again.
struct SimpleLookAtPartInfo {
  float lookAtWeight = 1;  // its share of the turn
  float lookAtInterpolationSpeed = 3;
  float lookAtAngleLimit = 60, lookAtAngleLimitThreshold = 60;
  float yawLimit1 = 60, yawLimit2 = 60, pitchLimit1 = 30, pitchLimit2 = 30, rollLimit1 = 5, rollLimit2 = 5;
  static const Type type;
};

// One bone of a chain. `SimpleLookAt` adds these, and turns them after all have seen what the clips show.
class SimpleLookAtPart : public Component {
 public:
  SimpleLookAtPartInfo info;
  Ref<SceneObject> target;
  bool IsPauseState = false, IsEnableState = true;
  LookAtDirType LookAtForwardType = LookAtDirType::NEGATIVE_X, LookAtUpType = LookAtDirType::NEGATIVE_Y,
                LookAtRightType = LookAtDirType::NEGATIVE_Z;
  Quaternion EyeLocalRotation;
  bool UseAniRotationAsBaseRotation = true;  // else it turns from the pose that it began with

  void UpdateRotation(float deltaTime);

  void OnStarted() override;
  void LateUpdate() override;

 private:
  Vector3 Ahead() const;  // in the parent's room
  Vector3 WayToTarget() const;
  void ApplyLimitsToDeltaRotation(Quaternion& delta) const;

  Quaternion initialRotation_, baseRotation_, lastRotation_;
  Vector3 lastWay_{-1, 0, 0};
  float fade_ = 0;
};

// A light way to look at something, for any model: on an eye or a head, it turns that bone and some above it, each a
// little less than the one before.
class SimpleLookAt : public Component {
 public:
  bool useForIngame = true, useForOutgame = true;
  int lookAtPartCount = 1;
  float lookAtWeightAttenuation = 4;
  SimpleLookAtPartInfo limits;                              // of all,
  std::vector<SimpleLookAtPartInfo> simpleLookAtPartInfos;  // but of those that have their own
  LookAtDirType lookAtForwardType = LookAtDirType::NEGATIVE_X, lookAtUpType = LookAtDirType::NEGATIVE_Y,
                lookAtRightType = LookAtDirType::NEGATIVE_Z;
  float eyeHorizontalAngle = 0, eyeVerticalAngle = 0;  // by which the first bone looks past its own axis
  Ref<SceneObject> initialTarget;

  bool IsIngameState() const { return isIngameState_; }
  void SetIsIngameState(bool isIngame);
  void SetEnableLookAtTarget(bool enable);
  void SetLookAtTarget(const Ref<SceneObject>& target);
  void SetPauseState(bool isPauseState);

  static ComponentParts Parts();
  void OnStarted() override;
  void LateUpdate() override;

 private:
  Quaternion EyeLocalRotation() const;

  std::vector<Ref<SimpleLookAtPart>> parts_;  // its own bone first
  bool isIngameState_ = false, isEnableState_ = true;
};
