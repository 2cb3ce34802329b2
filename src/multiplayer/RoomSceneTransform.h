#pragma once
#include "engine/Math.h"
#include "multiplayer/RoomSceneObject.h"

// Where an object stands and faces. Whoever decides about it tells so three times a second while it moves; the others
// let it walk there meanwhile.
class RoomSceneTransform final : public RoomSceneShare {
 public:
  static constexpr float kCycle = 0.3333f;  // seconds

  bool isNeedToSend = false;  // also what stands still

  // As others have told it.
  void UnserializeTransform(const Vector3& position, const Quaternion& rotation);
  void UnserializeTransform(const Vector3& position, std::int16_t yaw);  // keeps its other two angles
  // At once, without a walk.
  void Place(const Vector3& position);

  // A tenth of a degree a step.
  static std::int16_t Encode_rot(float yaw) { return static_cast<std::int16_t>(static_cast<int>(yaw * 10)); }
  static float Decode_rot(std::int16_t yaw) { return static_cast<float>(yaw) / 10; }

  void InitializeState() override;
  void OnAuthorityChanged() override { InitializeState(); }
  void Update() override;

 private:
  void SendTransform();
  bool HasMoved() const;
  void InterpolateTransform(float delta);

  float sinceSend_ = 0;
  Vector3 sentPosition_;
  Quaternion sentRotation_;

  Vector3 from_, to_;  // of the present walk
  Quaternion turnedTo_;
  float walked_ = 0;  // seconds
  bool isMoving_ = false;
  Vector3 velocity_;
};

// The same for a part that moves against what carries it.
class RoomSceneLocalTransform final : public RoomSceneShare, public NetworkSceneLocalTransform {
 public:
  bool isNeedToSend = false;

  void UnserializeLocalTransform(const Vector3& position, const Vector3& eulerAngles);
  bool IsToldByOthers() const override { return !HasAuthority(); }

  void InitializeState() override;
  void OnAuthorityChanged() override { InitializeState(); }
  void Update() override;

 private:
  bool HasMoved() const;

  float sinceSend_ = 0;
  Vector3 sentPosition_, to_;
  Quaternion sentRotation_, turnedTo_;
};
