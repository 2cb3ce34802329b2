/*
 * Keeps an object's place and rotation alike on all clients, in the world or against its parent.
 * With authority, Update adds up frame times and sends at most once a cycle, and only what has
 * changed or is marked. Without it, Update moves the object towards the goal last received: in the
 * world along a straight line of fixed duration, against a parent by a fraction of what remains.
 * InitializeState makes the present place the goal, also whenever authority changes.
 */
#include "multiplayer/RoomSceneTransform.h"

#include "battle/character/Character.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/StatusManager.h"
#include "core/Global.h"
#include "engine/SceneObject.h"
#include "engine/Time.h"
#include "protocol/BattleRoom.h"

namespace Room = ChannelSlice::GameChannelRoom;

static bool HasChanged(const Vector3& position, const Vector3& sent, const Quaternion& rotation,
                       const Quaternion& sentRotation) {
  // The comparison is with what was last sent, not with the last frame, so slow drift adds up:
  // three steps of 0.000004 make 0.000012 and count.
  constexpr float kLeast = 0.00001f;
  return Distance(position, sent) > kLeast || Angle(rotation, sentRotation) > kLeast;
}

// ---- In the world

// From here on it stands where it stands, whoever has told what before.
void RoomSceneTransform::InitializeState() {
  from_ = to_ = Host()->Position();
  turnedTo_ = Host()->Rotation();
  // Ends a walk under way; otherwise the next InterpolateTransform would pull the object back onto
  // the old line.
  isMoving_ = false;
  velocity_ = {};
}

void RoomSceneTransform::Update() {
  if (!Global::IsInGame()) return;
  if (!HasAuthority()) return InterpolateTransform(Time().delta);
  sinceSend_ += Time().delta;
  // With frames of 0.1 s the sum passes 0.3333 at the fourth, at 0.4. The excess is dropped, not
  // carried over.
  if (sinceSend_ <= kCycle) return;
  sinceSend_ = 0;
  SendTransform();
}

// A dead body that glides is nobody's concern.
bool RoomSceneTransform::HasMoved() const {
  const Ref<Character> owner = object_ ? object_->OwnerCharacter() : nullptr;
  // This only silences movement. With isNeedToSend set, SendTransform tells a dead body's place
  // all the same.
  if (owner && owner->IsDead()) return false;
  return HasChanged(Host()->Position(), sentPosition_, Host()->Rotation(), sentRotation_);
}

void RoomSceneTransform::SendTransform() {
  // A refused send leaves sentPosition_ and the mark as they are, so the move is still pending
  // next cycle.
  if ((!isNeedToSend && !HasMoved()) || !MaySend()) return;
  sentPosition_ = Host()->Position();
  sentRotation_ = Host()->Rotation();
  const auto& [x, y, z] = sentPosition_;
  // Of the rotation only the yaw travels, cut towards zero: 123.47 is sent as 1234 and read back
  // as 123.4.
  Send<Room::TF3>({Id(), x, y, z, Encode_rot(ToEuler(sentRotation_).y)}, "Transform");
  isNeedToSend = false;
}

void RoomSceneTransform::UnserializeTransform(const Vector3& position, const Quaternion& rotation) {
  // The walk starts where the object is shown now, so news that comes in the middle of one causes
  // no jump.
  from_ = Host()->Position();
  to_ = position;
  turnedTo_ = rotation;
  walked_ = 0;
  isMoving_ = true;
}

void RoomSceneTransform::UnserializeTransform(const Vector3& position, std::int16_t yaw) {
  const Vector3 angles = ToEuler(Host()->Rotation());
  UnserializeTransform(position, FromEuler({angles.x, Decode_rot(yaw), angles.z}));
}

void RoomSceneTransform::Place(const Vector3& position) {
  // The position must be set first, as InitializeState takes both ends of the walk from the host.
  Host()->SetPosition(position);
  InitializeState();
}

// A straight way, as long as until the next news; then it rests. It turns faster at first.
void RoomSceneTransform::InterpolateTransform(float delta) {
  // A walk lasts 0.3633 s, slightly more than a cycle, so news that is on time arrives before the
  // object stops.
  constexpr float kTime = kCycle + 0.03f, kTurning = 4.5f;
  if (isMoving_ && delta > 0) {
    const Vector3 before = Host()->Position();
    walked_ += delta;
    Host()->SetPosition(Lerp(from_, to_, std::min(1.0f, walked_ / kTime)));
    // The speed really shown in this frame; the check for a positive delta above keeps the
    // division valid. Once the walk is over it becomes zero, but isMoving_ stays set, which lets
    // the turning finish.
    velocity_ = walked_ <= kTime + 0.01f ? (Host()->Position() - before) / delta : Vector3();
    Host()->SetRotation(Slerp(Host()->Rotation(), turnedTo_, Clamp01(delta * kTurning)));
  }
  // Also reached at rest, so that the movement animation hears of a velocity of zero.
  const Ref<Character> owner = object_ ? object_->OwnerCharacter() : nullptr;
  if (!owner || !owner->Movement) return;
  owner->Movement->movingParamControlSpeed = 6;
  owner->Movement->UpdateAnimatorForNetworkMoving(velocity_);
}

// ---- Against its parent

void RoomSceneLocalTransform::InitializeState() {
  to_ = Host()->LocalPosition();
  turnedTo_ = Host()->LocalRotation();
}

void RoomSceneLocalTransform::UnserializeLocalTransform(const Vector3& position, const Vector3& eulerAngles) {
  constexpr float kJump = 5;
  to_ = position;
  turnedTo_ = FromEuler(eulerAngles);
  // Beyond a distance of 5 the position is set at once; the rotation is still left to Update.
  if (Distance(Host()->LocalPosition(), to_) > kJump) Host()->SetLocalPosition(to_);
}

bool RoomSceneLocalTransform::HasMoved() const {
  return HasChanged(Host()->LocalPosition(), sentPosition_, Host()->LocalRotation(), sentRotation_);
}

void RoomSceneLocalTransform::Update() {
  constexpr float kCycle = 0.3f;
  if (!Global::IsInGame()) return;
  const float delta = Time().delta;
  if (!HasAuthority()) {
    // At a delta of 0.02 a fifth of the remaining way is covered; from 0.1 on the goal is reached
    // in one frame.
    Host()->SetLocalPosition(Lerp(Host()->LocalPosition(), to_, Clamp01(delta * 10)));
    Host()->SetLocalRotation(Slerp(Host()->LocalRotation(), turnedTo_, Clamp01(delta * 10)));
    return;
  }
  sinceSend_ += delta;
  if (sinceSend_ <= kCycle) return;
  sinceSend_ = 0;
  // The time was reset above, so whatever isn't sent now waits for a whole further cycle.
  if ((!isNeedToSend && !HasMoved()) || !MaySend()) return;
  sentPosition_ = Host()->LocalPosition();
  sentRotation_ = Host()->LocalRotation();
  const Vector3 angles = ToEuler(sentRotation_);
  Send<Room::TL>({Id(), sentPosition_.x, sentPosition_.y, sentPosition_.z, angles.x, angles.y, angles.z},
                 "TransformLocal");
  isNeedToSend = false;
}
