#pragma once
#include "battle/Forward.h"
#include "battle/hits/HitInfo.h"
#include "engine/physics/Collider.h"

#include <memory>
#include <string>

class AttackCollider;

// A thing of the level that characters who may break things can break, with their blows or by being thrown into it.
class FractureObject : public Component, public ContactHandler {
 public:
  bool useDebugLog = false;
  float fractureAnimationTimeLimit = 5;  // seconds
  bool useFractureRotation = false;      // it turns towards the blow
  bool keepCollider = false;             // and can be broken again
  std::string modelResourcePath;         // what one sees of it until it breaks, where the level itself doesn't show it
  Ref<SceneObject> fractureEffect, hitEffectResourceObject;
  // What breaking it lets off, by the tables' ids: whoever breaks it strikes his enemies with it.
  bool useFractureSkill = false, useFractureAttack = false;
  int fractureSkill = 0, fractureAttack = 0;
  Ref<AttackCollider> fractureAttackCollider;  // from which the attack comes

  void Initialize();
  void Reset();
  void Fracture(const HitInfo* hitInfo, const Ref<Character>& breaker = {});
  bool HasFractured() const { return hasFractured_; }

  static ComponentParts Parts();
  void OnStarted() override;
  void Update() override;
  void OnCollisionEnter(const Contact& contact) override;

 private:
  void LetOff(const Ref<Character>& breaker);

  bool hasFractured_ = false;
  float remainFractureAnimationTime_ = 0;
  std::shared_ptr<Skill> skill_;
  Ref<SceneObject> model_;
};
