#pragma once
#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <array>

// Binds an object to one or two others, after the animators have moved them. It writes only when something that it goes
// by has changed: a target, its place, a setting. A weight below 1 leaves the object partly as it was when the
// constraint was switched on.
class Constraint : public Component {
 public:
  float Weight = 1;
  bool KeepOffset = false;
  Vector3 Offset;  // from the target; of rotations in degrees

  static ComponentParts Parts();
  void OnEnabled() override;
  void LateUpdate() override;

 protected:
  // What it goes by, as it was at the last look.
  struct Inputs {
    std::array<Ref<SceneObject>, 2> targets;
    std::array<Vector3, 2> places;
    Quaternion rotation;
    Vector3 offset, axis, ownPlace;
    bool DiffersFrom(const Inputs& other) const;
  };
  virtual bool HasTarget() const = 0;
  virtual void Read(Inputs& now) const = 0;
  virtual void Apply() = 0;
  // From where the object is now.
  virtual void DeriveOffset() {}
  // After the settings have been compared: whether to write.
  virtual bool CheckKeepOffset();

  void SetOffset(const Vector3& offset) { Offset = seen_.offset = offset; }

  Inputs seen_;
  bool isKeeping_ = false, isDirty_ = false;
  Vector3 originalPlace_;
  Quaternion originalRotation_;

 private:
  bool CheckDirty();
};

// One that follows a single target.
class TargetConstraint : public Constraint {
 public:
  Ref<SceneObject> Target;
  static ComponentParts Parts();

 protected:
  bool HasTarget() const override { return static_cast<bool>(Target); }
  void Read(Inputs& now) const override;
};

// Stands as far from its target as it does now, or as `Offset` says.
class PositionConstraint : public TargetConstraint {
 public:
  bool useScaleOffset = false;  // the offset grows with the object
  static ComponentParts Parts();
  void OnEnabled() override;

 protected:
  void Apply() override;
  void DeriveOffset() override;
  bool CheckKeepOffset() override;
};

// Goes as its target goes, by a part of its way.
class PositionDeltaConstraint : public TargetConstraint {
 public:
  PositionDeltaConstraint() { Weight = 0; }
  void OnEnabled() override;

 protected:
  void Apply() override;
  bool CheckKeepOffset() override { return isDirty_; }

 private:
  Vector3 before_;
};

// Turns one of its axes to its target.
class DirectionConstraint : public TargetConstraint {
 public:
  Vector3 DirAxis{0, 0, 1};
  static ComponentParts Parts();

 protected:
  void Read(Inputs& now) const override;
  void Apply() override;
  void DeriveOffset() override;

 private:
  Quaternion Aim() const;
};

// Turns as its target does.
class OrientationConstraint : public TargetConstraint {
 public:
  void OnEnabled() override;

 protected:
  void Read(Inputs& now) const override;
  void Apply() override;
  void DeriveOffset() override;

 private:
  Quaternion before_;
};

// Between two others: at A with a weight of 1, at B with 0.
class TwoPointConstraint : public Constraint {
 public:
  Ref<SceneObject> TargetA, TargetB;
  Vector3 GetConstraintPosition() const;
  static ComponentParts Parts();
  void OnEnabled() override;

 protected:
  bool HasTarget() const override { return TargetA || TargetB; }
  void Read(Inputs& now) const override;
  void Apply() override;
  void DeriveOffset() override;

 private:
  Vector3 before_;
};

// Lies exactly where its target does.
class TransformConstraint : public Component {
 public:
  Ref<SceneObject> Target;
  bool syncPosition = true, syncRotation = true, syncLocalScale = true;

  void UpdateConstraint();

  static ComponentParts Parts();
  void OnEnabled() override { UpdateConstraint(); }
  void OnStarted() override { UpdateConstraint(); }
  void LateUpdate() override;

 private:
  Vector3 position_, scale_{1, 1, 1};
  Quaternion rotation_;
};
