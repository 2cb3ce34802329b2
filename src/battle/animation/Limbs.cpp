/*
 * Corrects the clip's pose in LateUpdate. Limb measures its two bones once, then Reach finds where
 * the middle joint must lie and turns both bones; SimpleIK and LockFoot choose the place and set
 * the end's own rotation afterwards. AdjustFootHeight bends nothing: Update takes its lift away
 * and LateUpdate sets a new one.
 */
#include "battle/animation/Limbs.h"

#include "engine/Time.h"

#include <cmath>

ComponentParts Limb::Parts() {
  static constexpr Member fields[] = MEMBERS(Limb, RootBone, ChildBone, EndEffector, hinge, FKIKRatio);
  return {fields};
}

bool Limb::IsValid() const {
  return RootBone && ChildBone && EndEffector && RootBone != ChildBone && ChildBone != EndEffector &&
         RootBone != EndEffector && RootBone->Position() != ChildBone->Position() &&
         ChildBone->Position() != EndEffector->Position();
}

// Across the line to the place, in the plane in which the limb bends.
Vector3 Limb::Up(const Vector3& place, const Vector3& side) const {
  const Vector3 back = Normalize(RootBone->Position() - place);
  if (side != Vector3{}) return Normalize(side - Project(side, back));
  // Square to both the hinge and the line. With the hinge on z and the place straight below the
  // root, this is (-1, 0, 0).
  return Normalize(Cross(RootBone->Rotation() * hinge, back));
}

void Limb::Init() {
  if (!IsValid()) return;
  const Vector3 root = RootBone->Position(), child = ChildBone->Position(), end = EndEffector->Position();
  upper_ = Distance(root, child);
  lower_ = Distance(child, end);
  // A joint at (0.2, -1, 0) from the root has a dot product of -0.2 with that direction, so the
  // limb bends the other way, towards +x.
  bendsTo_ = Dot(child - root, Up(end, {})) >= 0 ? 1 : -1;
}

// Each bone turns the shortest way from where the clip has it.
void Limb::Reach(const Vector3& place, const Vector3& side) {
  // An upper length of 0 means not yet measured, as when the bones were missing on enabling.
  if (upper_ == 0) Init();
  const Vector3 root = RootBone->Position(), way = place - root;
  const float distance = Length(way);
  if (distance < 0.0001f) return;
  // By the law of cosines: bones of 3 and 4 and a distance of 5 give 1.8 along the line and 2.4
  // across.
  const float along = (distance * distance + upper_ * upper_ - lower_ * lower_) / (2 * distance);
  // Out of reach the root would be of a negative number; 0 stretches the limb straight towards the
  // place.
  const float across = std::sqrt(std::max(0.f, upper_ * upper_ - along * along));
  const float bend = side == Vector3{} ? bendsTo_ : 1;
  const Vector3 joint = root + way / distance * along + Up(place, side) * (across * bend);

  // Read before either bone is set, because turning the root bone carries the child along.
  const Quaternion rootBefore = RootBone->Rotation(), childBefore = ChildBone->Rotation();
  const Vector3 upperWay = ChildBone->Position() - root, lowerWay = EndEffector->Position() - ChildBone->Position();
  const Quaternion rootAfter = FromTo(upperWay, joint - root) * rootBefore;
  const Quaternion childAfter = FromTo(lowerWay, place - joint) * childBefore;
  RootBone->SetRotation(Lerp(rootBefore, rootAfter, FKIKRatio));
  ChildBone->SetRotation(Lerp(childBefore, childAfter, FKIKRatio));
}

ComponentParts SimpleIK::Parts() {
  static constexpr Member fields[] =
      MEMBERS(SimpleIK, IKHandle, RightHandle, IKHandleName, UseIKHandleRotation, UseRightVector);
  return {fields};
}

void SimpleIK::LateUpdate() {
  if (FKIKRatio <= 0 || !IKHandle || !IsValid()) return;
  const bool hasSide = UseRightVector && RightHandle;
  Reach(IKHandle->Position(), hasSide ? RightHandle->Position() - RootBone->Position() : Vector3{});
  if (UseIKHandleRotation) EndEffector->SetRotation(Lerp(EndEffector->Rotation(), IKHandle->Rotation(), FKIKRatio));
}

ComponentParts LockFoot::Parts() {
  static constexpr Member fields[] = MEMBERS(LockFoot, offsetY, ScaleFactor, toeAxis, offsetToeRotation);
  return {fields};
}

void LockFoot::LateUpdate() {
  if (!EndEffector) return;
  Vector3 foot = EndEffector->Position();
  const float ground = offsetY * ScaleFactor;
  if (foot.y >= ground || !IsValid()) return;
  foot.y = ground;
  // Taken before Reach, which turns the foot together with the leg.
  const Quaternion before = EndEffector->Rotation();
  const Quaternion level = LookRotation(before * toeAxis, before) * FromEuler(offsetToeRotation);
  Reach(foot);
  EndEffector->SetRotation(Lerp(before, level, FKIKRatio));
}

ComponentParts AdjustFootHeight::Parts() {
  static constexpr Member fields[] = MEMBERS(AdjustFootHeight, footOffsetHeight, leftFoot, rightFoot, enableAdjustFoot);
  return {fields};
}

void AdjustFootHeight::UpdateGoalWeight() {
  if (std::exchange(wasEnabled_, enableAdjustFoot) != enableAdjustFoot) goalWeight_ = enableAdjustFoot ? 1 : 0;
}

void AdjustFootHeight::SetHeight(float height) const {
  const Vector3& place = Host()->LocalPosition();
  Host()->SetLocalPosition({place.x, height, place.z});
}

void AdjustFootHeight::Update() {
  // LateUpdate sets a height just when a foot is too low, so an old lift would otherwise remain.
  SetHeight(0);
  UpdateGoalWeight();
  weight_ = Lerp(weight_, goalWeight_, Time().delta);
}

void AdjustFootHeight::LateUpdate() {
  if (!leftFoot || !rightFoot) return;
  const float lower = std::min(leftFoot->Position().y, rightFoot->Position().y) - Host()->Position().y;
  // With 0.1 wanted, the lower foot at 0.04 and a weight of 0.5, the lift is 0.03.
  if (lower < footOffsetHeight) SetHeight((footOffsetHeight - lower) * weight_);
}
