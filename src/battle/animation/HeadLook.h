#pragma once
#include "engine/SceneObject.h"
#include "engine/animation/Animator.h"

#include <vector>

// A bone below those that turn: 0 holds it where the clip has it, 1 lets it follow them.
struct NonAffectedJoint {
  Ref<SceneObject> joint;
  float effect = 0;
  static const Type type;
};

// Bones as they stood at the beginning. They go back there before each step of the animator, since a clip may leave
// them alone, and would then find them turned already.
class HeldPose {
 public:
  void Hold(const Ref<SceneObject>& bone, bool withPlace);
  void Hold(const std::vector<NonAffectedJoint>& joints);
  void Restore() const;

 private:
  struct Kept {
    Ref<SceneObject> bone;
    bool withPlace;
    Vector3 position;
    Quaternion rotation;
  };
  std::vector<Kept> kept_;
};

// Turns a body towards what it looks at, on top of what its clips show: as far as it can, smoothly, and with a weight
// that fades in and out when it is switched on and off.
class HeadLookBase : public Component {
 public:
  Ref<SceneObject> target;
  Ref<SceneObject> bipNode;         // the skeleton's root,
  Vector3 bipLookVector{-1, 0, 0};  // and where it faces
  float responsiveness = 5;
  float lookatWeight = 1;     // towards which the weight fades
  bool IsPauseState = false;  // it keeps its angles

  void DisableHeadLook();  // fades out, and then switches itself off
  bool WillbeDisabled() const { return willBeDisabled_; }

  static ComponentParts Parts();
  void OnDisabled() override { willBeDisabled_ = false; }

 protected:
  // Degrees from straight ahead, to the right and down.
  struct Angles {
    float horizontal = 0, vertical = 0;
    void Follow(const Angles& goal, float fraction);
    Quaternion Turn(const Quaternion& frame) const;
  };
  // From a place within a frame whose forward axis looks straight ahead.
  Angles AnglesTo(const Vector3& from, const Quaternion& frame) const;
  Quaternion LookingAhead(const Ref<SceneObject>& upTarget, bool alongHost);
  Vector3 UpOf(const Ref<SceneObject>& upTarget) const;
  void BeginLook();
  void Fade(float step);

  float weight_ = 0;

 private:
  Vector3 ahead_{0, 0, 1};  // the last usable direction
  bool willBeDisabled_ = false;
};

// What people have: a spine, a neck and a head that share the turn, and two eyes.
class PersonLook : public HeadLookBase {
 public:
  float spineweight = 0.2f, neckweight = 0.5f, headweight = 1;
  Vector3 headLookVector{0, 1, 0}, headUpVector{-1, 0, 0};
  Ref<SceneObject> headUpTarget;  // up is where it lies from its parent
  float vAngleHeadOffset = 0;
  Vector3 eyeLookVector{0, -1, 0};
  float offsetEyeVertical = 0, maxEyeHorizontalDegree = 30, maxEyeVerticalDegree = 15;
  float eyelookatWeight = 1;
  bool eyeRelativeMode = false;
  float bendingMultiplier = 0.6f, maxBendingAngle = 80;

  static ComponentParts Parts();

 protected:
  void Aim(const Vector3& head, float delta, bool atOnce);
  // World rotations of bones, turned by what `Aim` found.
  Quaternion Bent(const Quaternion& bone, float share) const;
  Quaternion Headed(const Quaternion& head) const;
  Quaternion Eyed(const Quaternion& eye, const Vector3& betweenEyes, float delta);

 private:
  Angles angles_, eyes_;
  Quaternion frame_, turn_;
};

// Turns the bones that it is told.
class HeadLook : public PersonLook {
 public:
  Ref<SceneObject> spineNode, neckNode, headNode, leftEyeNode, rightEyeNode;
  bool lockEyeLocalPosition = false;
  std::vector<NonAffectedJoint> nonAffectedJoints;
  bool ResetimmediatelyOnInitialize = false;  // looks there at once when it is switched on,
  bool ResetOnlyOnEnabledFirst = false;       // but only the first time

  HeadLook() { weight_ = 1; }
  void EnableHeadLook(bool isimmediateMode);

  static ComponentParts Parts();
  void OnEnabled() override;
  void OnStarted() override;
  void Update() override;
  void LateUpdate() override;
  void OnDisabled() override;

 private:
  float FadeStep(float delta) const;
  void UpdateLookat(float delta);

  HeldPose pose_, eyes_;
  std::vector<std::pair<Ref<SceneObject>, Vector3>> eyePlaces_;
  bool isImmediate_ = false;
};

// The same for a model whose animator knows the bones of people: it turns them in the animator's own pass.
class HeadLookHumanoid : public PersonLook, public InverseKinematicsHandler {
 public:
  void EnableHeadLook();

  static ComponentParts Parts();
  void OnStarted() override;
  void Update() override;
  void OnAnimatorIK(Animator& animator, int layer) override;

 private:
  Ref<Animator> animator_;
};

// A joint of a monster, with its own limits.
struct LookatJoint {
  Ref<SceneObject> joint;
  Vector3 LookVector{-1, 0, 0}, UpVector{0, -1, 0};
  float weight = 1, bendingMultiplier = 1;
  float maxBendingAngleH = 80;
  float minBendingAngleV = 60, maxBendingAngleV = 60;  // up and down
  float vAngleOffset = 0;
  static const Type type;

  float AngleH = 0, AngleV = 0;
  Quaternion LookRot, Rotation;
};

// Turns any number of joints, each by itself, since no monster is built like the other.
class HeadLookMonster : public HeadLookBase {
 public:
  Ref<SceneObject> aggroTarget, focusTarget;  // looked at while it is on, and while it is off
  std::vector<LookatJoint> jointlist;
  Ref<SceneObject> jointUpTarget;
  bool useRootForward = false;  // its object faces ahead, not the skeleton's root
  std::vector<NonAffectedJoint> nonAffectedJoints;

  void EnableHeadLook();
  void DisableHeadLook();

  static ComponentParts Parts();
  void OnStarted() override;
  void Update() override;
  void LateUpdate() override;
  void OnDisabled() override;

 private:
  void UpdateHeadLook(LookatJoint& joint, const Quaternion& frame, float delta);

  HeldPose pose_;
};
