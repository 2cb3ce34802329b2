/*
 * Moves or turns an object after its target, late in the frame. Constraint::LateUpdate drives the
 * family: CheckDirty reads the inputs anew through Read, compares them with `seen_`, and lets
 * CheckKeepOffset decide between writing and taking a new offset; only then does Apply set the
 * pose. DeriveOffset and Apply work from `seen_`, so it has to be refreshed before either runs.
 * TransformConstraint stands apart and copies its target without weight or offset.
 */
#include "battle/animation/Constraints.h"

// The dot of two unit quaternions is the cosine of half the angle between them, so turns below
// about 0.16 degrees count as none.
static bool Differ(const Quaternion& a, const Quaternion& b) { return Dot(a, b) <= 0.999999f; }

ComponentParts Constraint::Parts() {
  static constexpr Member fields[] = MEMBERS(Constraint, Weight, KeepOffset, Offset);
  return {fields};
}

bool Constraint::Inputs::DiffersFrom(const Inputs& other) const {
  return targets != other.targets || !(places[0] == other.places[0]) || !(places[1] == other.places[1]) ||
         Differ(rotation, other.rotation) || !(offset == other.offset) || !(axis == other.axis) ||
         !(ownPlace == other.ownPlace);
}

void Constraint::OnEnabled() {
  originalPlace_ = Host()->Position();
  originalRotation_ = Host()->Rotation();
  isKeeping_ = KeepOffset;
  // Reading the inputs now keeps the first comparison from finding a false change; the first write
  // comes from `isDirty_` instead.
  seen_ = {};
  seen_.offset = Offset;
  Read(seen_);
  isDirty_ = true;
}

void Constraint::LateUpdate() {
  if (!CheckDirty()) return;
  Apply();
  isDirty_ = false;
}

bool Constraint::CheckDirty() {
  if (!HasTarget()) return false;
  // Starting from a copy makes the inputs that a subclass doesn't read compare as equal.
  Inputs now = seen_;
  now.offset = Offset;
  Read(now);
  isDirty_ |= now.DiffersFrom(seen_);
  seen_ = now;
  return CheckKeepOffset();
}

// With the switch on, a pose that something else gave the object while nothing changed becomes its new offset; with the
// switch off, it is held in every frame.
bool Constraint::CheckKeepOffset() {
  isDirty_ |= std::exchange(isKeeping_, KeepOffset) != KeepOffset;
  if (!isKeeping_) isDirty_ = true;
  // Reached only with the switch on and nothing changed, so an offset is never taken from a pose
  // that is about to be overwritten.
  if (!isDirty_) DeriveOffset();
  return isDirty_;
}

ComponentParts TargetConstraint::Parts() {
  static constexpr Member fields[] = MEMBERS(TargetConstraint, Target);
  return {fields};
}

void TargetConstraint::Read(Inputs& now) const {
  now.targets[0] = Target;
  if (Target) now.places[0] = Target->Position();
}

// ---- Places

ComponentParts PositionConstraint::Parts() {
  static constexpr Member fields[] = MEMBERS(PositionConstraint, useScaleOffset);
  return {fields};
}

void PositionConstraint::OnEnabled() {
  TargetConstraint::OnEnabled();
  DeriveOffset();
}

void PositionConstraint::DeriveOffset() {
  // With KeepOffset on, the offset that was set stays. With it off, an object at x = 3 and a
  // target at x = 1 give an offset of 2.
  if (Target && !isKeeping_) SetOffset(Host()->Position() - seen_.places[0]);
}

bool PositionConstraint::CheckKeepOffset() {
  // Unlike the base, this doesn't write in every frame with the switch off. Only a flip of the
  // switch forces a write, and flipping it off takes the present distance first, unless the target
  // has just changed.
  if (std::exchange(isKeeping_, KeepOffset) == KeepOffset) return isDirty_;
  if (!isDirty_) DeriveOffset();
  return isDirty_ = true;
}

void PositionConstraint::Apply() {
  const Vector3 offset = useScaleOffset ? Multiply(seen_.offset, Host()->Scale()) : seen_.offset;
  // Blending from the place at switch-on, not from the current one, keeps repeated writes from
  // adding up: from x = 0 towards x = 4, a weight of 0.25 gives 1 each time.
  Host()->SetPosition(Lerp(originalPlace_, seen_.places[0] + offset, Weight));
}

void PositionDeltaConstraint::OnEnabled() {
  TargetConstraint::OnEnabled();
  // The first update always applies, so without this it would add a step from an old place.
  before_ = seen_.places[0];
}

void PositionDeltaConstraint::Apply() {
  // The step is added to wherever the object is now, so movement from elsewhere survives. A target
  // that goes 2 units at a weight of 0.5 takes it along by 1.
  const Vector3 way = seen_.places[0] - std::exchange(before_, seen_.places[0]);
  Host()->SetPosition(Host()->Position() + way * Weight);
}

ComponentParts TwoPointConstraint::Parts() {
  static constexpr Member fields[] = MEMBERS(TwoPointConstraint, TargetA, TargetB);
  return {fields};
}

void TwoPointConstraint::OnEnabled() {
  Constraint::OnEnabled();
  before_ = Host()->Position();
}

void TwoPointConstraint::Read(Inputs& now) const {
  now.targets = {TargetA, TargetB};
  for (std::size_t i = 0; i < 2; ++i) {
    if (now.targets[i]) now.places[i] = now.targets[i]->Position();
  }
}

Vector3 TwoPointConstraint::GetConstraintPosition() const {
  if (!TargetA && !TargetB) return {};
  // With A at x = 10, B at x = 0 and a weight of 0.3 this gives 3. With one target only, the blend
  // runs from the original place to that target, so a weight of 1 reaches it even if it is B.
  return Lerp(TargetB && TargetA ? seen_.places[1] : originalPlace_, seen_.places[TargetA ? 0 : 1], Weight);
}

void TwoPointConstraint::DeriveOffset() {
  const Vector3 place = Host()->Position();
  // Apply doesn't touch `before_`, so the first quiet frame after a write derives too, and finds
  // the offset that was just applied.
  if (!(std::exchange(before_, place) == place)) SetOffset(place - GetConstraintPosition());
}

void TwoPointConstraint::Apply() { Host()->SetPosition(GetConstraintPosition() + seen_.offset); }

// ---- Rotations

ComponentParts DirectionConstraint::Parts() {
  static constexpr Member fields[] = MEMBERS(DirectionConstraint, DirAxis);
  return {fields};
}

void DirectionConstraint::Read(Inputs& now) const {
  TargetConstraint::Read(now);
  now.axis = DirAxis;
  // The aim depends on where the object itself stands, so its own movement has to cause a new
  // write as well.
  now.ownPlace = Host()->Position();
}

Quaternion DirectionConstraint::Aim() const {
  const Vector3 way = seen_.places[0] - Host()->Position();
  // The right factor acts first: it brings DirAxis onto the forward axis, which LookRotation then
  // points at the target. With DirAxis at its default the first step turns nothing.
  return LookRotation(way, Host()->Rotation()) * FromTo(Normalize(DirAxis), {0, 0, 1});
}

void DirectionConstraint::DeriveOffset() { SetOffset(ToEuler(Inverse(Aim()) * Host()->Rotation())); }

void DirectionConstraint::Apply() {
  Host()->SetRotation(Lerp(originalRotation_, Aim() * FromEuler(seen_.offset), Weight));
}

void OrientationConstraint::OnEnabled() {
  TargetConstraint::OnEnabled();
  before_ = Host()->Rotation();
}

void OrientationConstraint::Read(Inputs& now) const {
  // The base's Read is left out on purpose of the inputs: a target that moves without turning
  // causes no change here.
  now.targets[0] = Target;
  if (Target) now.rotation = Target->Rotation();
}

void OrientationConstraint::DeriveOffset() {
  const Quaternion rotation = Host()->Rotation();
  if (Differ(std::exchange(before_, rotation), rotation)) SetOffset(ToEuler(Inverse(seen_.rotation) * rotation));
}

void OrientationConstraint::Apply() {
  Host()->SetRotation(Lerp(originalRotation_, seen_.rotation * FromEuler(seen_.offset), Weight));
}

// ---- All of it

ComponentParts TransformConstraint::Parts() {
  static constexpr Member fields[] = MEMBERS(TransformConstraint, Target, syncPosition, syncRotation, syncLocalScale);
  return {fields};
}

void TransformConstraint::LateUpdate() {
  if (!Target) return;
  // Compared with what was last copied, not with the object, so a pose given to the object from
  // elsewhere stays until a synced part of the target changes.
  if ((syncPosition && !(Target->Position() == position_)) || (syncRotation && Differ(Target->Rotation(), rotation_)) ||
      (syncLocalScale && !(Target->LocalScale() == scale_))) {
    UpdateConstraint();
  }
}

void TransformConstraint::UpdateConstraint() {
  if (!Target) return;
  // All three are stored even if they aren't synced; switching one on later therefore writes only
  // once the target has changed from here.
  position_ = Target->Position();
  rotation_ = Target->Rotation();
  scale_ = Target->LocalScale();
  if (syncPosition) Host()->SetPosition(position_);
  if (syncRotation) Host()->SetRotation(rotation_);
  if (syncLocalScale) Host()->SetLocalScale(scale_);
}
