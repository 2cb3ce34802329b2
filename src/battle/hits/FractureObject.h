#pragma once
#include "battle/Forward.h"
#include "battle/hits/HitInfo.h"
#include "engine/physics/Collider.h"

class AttackCollider;

// A thing of the level that characters who may break things can break, with their blows or by being thrown into it.
class FractureObject : public Component, public ContactHandler {
 public:
  bool useDebugLog = false;
  float fractureAnimationTimeLimit = 5;  // seconds
  bool useFractureRotation = false;      // it turns towards the blow
  bool keepCollider = false;             // and can be broken again
  Ref<SceneObject> fractureEffect, hitEffectResourceObject;

  void Initialize();
  void Reset();
  void Fracture(const HitInfo* hitInfo);
  bool HasFractured() const { return hasFractured_; }

  static ComponentParts Parts();
  void OnStarted() override;
  void Update() override;
  void OnCollisionEnter(const Contact& contact) override;

 private:
  bool hasFractured_ = false;
  float remainFractureAnimationTime_ = 0;
};
