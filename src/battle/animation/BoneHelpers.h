#pragma once
#include "engine/Math.h"
#include "engine/SceneObject.h"

// Small corrections of single bones and objects, which models and effects carry.

// Keeps its right axis along that of another bone: half of an arm that twists.
class UpdateTwistBone : public Component {
 public:
  Ref<SceneObject> targetBone;
  static ComponentParts Parts();
  void OnStarted() override;
  void LateUpdate() override;
};

// Remembers how its object lay in its parent, for whoever wants it there again.
class LocalTransformRestorer : public Component {
 public:
  void RecordOriginalLocalTransform();
  void RestoreLocalTransform() const;
  void OnCreated() override { RecordOriginalLocalTransform(); }

 private:
  bool isRecorded_ = false;
  Vector3 position_, scale_{1, 1, 1};
  Quaternion rotation_;
};

// Holds its object in place before the clips move it.
class UpdateLocalTransformNA : public Component {
 public:
  Vector3 originalLocalPos, origianlLoalRot;  // the second one in degrees
  static ComponentParts Parts();
  void Update() override;
};

// Upright, whatever it hangs on; it keeps its heading.
class StandStraight : public Component {
 public:
  static void Straighten(SceneObject& object);
  void OnEnabled() override { Straighten(*Host()); }
  void Update() override { Straighten(*Host()); }
};

// Never turned in the world.
class FixedIdentityRotation : public Component {
 public:
  void OnStarted() override { Host()->SetRotation({}); }
  void Update() override { Host()->SetRotation({}); }
  void LateUpdate() override { Host()->SetRotation({}); }
};

// Looks where it goes.
class MovingDirectionalRotation : public Component {
 public:
  void OnStarted() override { before_ = Host()->Position(); }
  void Update() override;

 private:
  Vector3 before_;
};

// Where cloth hangs on something that moves: ahead of it by a part of its way since the last step.
class InteractiveClothAttachPoint : public Component {
 public:
  float offsetCorrectionRatio = 0.5f;
  static ComponentParts Parts();
  void OnStarted() override { FixedUpdate(); }
  void FixedUpdate() override;
  void LateUpdate() override;

 private:
  Vector3 parentBefore_{1, 1, 1};
};

// Cloth stands still during a pause.
class InteractiveClothController : public Component {
 public:
  void Update() override;
};
