#pragma once
#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <string>

// Bends two bones, such as an arm or a leg, so that what hangs on them reaches a place.
class Limb : public Component {
 public:
  Ref<SceneObject> RootBone, ChildBone, EndEffector;
  Vector3 hinge{0, 0, 1};  // the root bone's own axis around which the limb bends
  float FKIKRatio = 0;     // 0 is the clip's pose, 1 the solved one

  // All bones are there, each once and each at a place of its own.
  bool IsValid() const;
  void Init();  // measures it, and sees to which side it bends

  static ComponentParts Parts();
  void OnEnabled() override { Init(); }

 protected:
  // `side` tells the plane in which it bends: any direction out of the line from its root to the place; none for that
  // of its hinge.
  void Reach(const Vector3& place, const Vector3& side = {});

 private:
  Vector3 Up(const Vector3& place, const Vector3& side) const;

  float upper_ = 0, lower_ = 0;
  float bendsTo_ = 1;
};

// Brings a hand to a handle, such as the second one of a long weapon.
class SimpleIK : public Limb {
 public:
  Ref<SceneObject> IKHandle, RightHandle;
  std::string IKHandleName;          // under which a weapon offers its handle
  bool UseIKHandleRotation = false;  // the hand turns as the handle does
  bool UseRightVector = false;       // `RightHandle` tells the plane in which the arm bends

  static ComponentParts Parts();
  void LateUpdate() override;
};

// Keeps a foot out of the ground, at a height in the world.
class LockFoot : public Limb {
 public:
  float offsetY = 0.1f, ScaleFactor = 1;
  Vector3 toeAxis{0, 1, 0};              // the foot's own axis towards its toes
  Vector3 offsetToeRotation{0, 90, 90};  // from a foot that looks ahead to how the model has it

  static ComponentParts Parts();
  void LateUpdate() override;
};

// Lifts a model so far that its lower foot stands as high above its place as it should.
class AdjustFootHeight : public Component {
 public:
  float footOffsetHeight = 0;
  Ref<SceneObject> leftFoot, rightFoot;
  bool enableAdjustFoot = false;

  static ComponentParts Parts();
  void OnStarted() override { UpdateGoalWeight(); }
  void Update() override;
  void LateUpdate() override;

 private:
  void UpdateGoalWeight();
  void SetHeight(float height) const;

  bool wasEnabled_ = false;
  float weight_ = 0, goalWeight_ = 0;
};
