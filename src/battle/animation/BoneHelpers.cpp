/*
 * Adjusts the transforms of single objects, and switches cloth off while time stands still. The
 * components work on their own host and don't depend on each other; those that need an earlier
 * place or pose record it in one callback and use it in a later one.
 */
#include "battle/animation/BoneHelpers.h"

#include "engine/Time.h"
#include "engine/physics/Cloth.h"

ComponentParts UpdateTwistBone::Parts() {
  static constexpr Member fields[] = MEMBERS(UpdateTwistBone, targetBone);
  return {fields};
}
void UpdateTwistBone::OnStarted() {
  if (targetBone && Host()->Parent()) Host()->SetRotation(targetBone->Rotation());
}
void UpdateTwistBone::LateUpdate() {
  if (!targetBone || !Host()->Parent()) return;
  // Adds the turn between the two right axes to the present rotation, so the bone is not simply
  // given the target's whole rotation.
  Host()->SetRotation(FromTo(Host()->Right(), targetBone->Right()) * Host()->Rotation());
}

void LocalTransformRestorer::RecordOriginalLocalTransform() {
  position_ = Host()->LocalPosition();
  rotation_ = Host()->LocalRotation();
  scale_ = Host()->LocalScale();
  isRecorded_ = true;
}
void LocalTransformRestorer::RestoreLocalTransform() const {
  // Without a record the defaults would move the object to its parent's origin.
  if (!isRecorded_) return;
  Host()->SetLocalPosition(position_);
  Host()->SetLocalRotation(rotation_);
  Host()->SetLocalScale(scale_);
}

ComponentParts UpdateLocalTransformNA::Parts() {
  static constexpr Member fields[] = MEMBERS(UpdateLocalTransformNA, originalLocalPos, origianlLoalRot);
  return {fields};
}
void UpdateLocalTransformNA::Update() {
  Host()->SetLocalPosition(originalLocalPos);
  Host()->SetLocalRotation(FromEuler(origianlLoalRot));
}

// One that points straight up or down stays as it is.
void StandStraight::Straighten(SceneObject& object) {
  if (object.Up() == Vector3{0, 1, 0}) return;
  const Vector3 ahead{object.Forward().x, 0, object.Forward().z};
  if (SquaredLength(ahead) > 0.001f) object.SetRotation(LookRotation(ahead, object.Rotation()));
}

void MovingDirectionalRotation::Update() {
  // The old place is replaced even when the step is too short to turn by, so motion under about
  // 0.03 an update doesn't turn the object.
  const Vector3 place = Host()->Position(), way = place - std::exchange(before_, place);
  if (SquaredLength(way) > 0.001f) Host()->SetRotation(LookRotation(way, Host()->Rotation()));
}

ComponentParts InteractiveClothAttachPoint::Parts() {
  static constexpr Member fields[] = MEMBERS(InteractiveClothAttachPoint, offsetCorrectionRatio);
  return {fields};
}
void InteractiveClothAttachPoint::FixedUpdate() {
  if (const Ref<SceneObject> parent = Host()->Parent()) parentBefore_ = parent->Position();
}
void InteractiveClothAttachPoint::LateUpdate() {
  const Ref<SceneObject> parent = Host()->Parent();
  if (!parent) return;
  const Vector3 way = parent->Position() - parentBefore_;
  // The way is in world axes, so the host's rotation is taken out of it; with a ratio of 0.5 a
  // step of 2 gives an offset of 1.
  Host()->SetLocalPosition(Inverse(Host()->Rotation()) * way * offsetCorrectionRatio);
}

void InteractiveClothController::Update() { SetEnabled(Host()->Get<Engine::Cloth>(), Time().scale > 0); }
