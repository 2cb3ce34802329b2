/*
 * Sets out what attacks and skills may ask of the thing that strikes, so they need not know which
 * kind they hold. A caller hands it an attack, turns it on and off for a skill and sends animator
 * changes through it. The overloads that take a TriggerData only filter and then forward to the
 * virtual ones that take a hash. The dummy keeps the attack it is given and leaves the other
 * commands without effect.
 */
#pragma once
#include "battle/Forward.h"
#include "battle/animation/AnimatorHash.h"
#include "engine/SceneObject.h"

#include <memory>

// What strikes, as attacks and skills see it.
class IAttackCollider {
 public:
  virtual ~IAttackCollider() = default;

  virtual const std::shared_ptr<Attack>& CurrentAttack() const = 0;
  virtual void SetCurrentAttack(const std::shared_ptr<Attack>& attack) = 0;
  virtual Ref<SceneObject> Transform() const = 0;
  virtual void SetAnimatorBool(std::int32_t triggerHash, bool value, bool sendToNetworkImmediately) = 0;
  virtual void SetAnimatorTrigger(std::int32_t triggerHash) = 0;
  virtual void Activate(const std::shared_ptr<Skill>& skill) = 0;
  virtual void Deactivate() = 0;
  virtual void SimpleHitCheck(const std::shared_ptr<Skill>& skill) = 0;
  virtual void SetActive(bool show) = 0;
  virtual void Explosion(bool isForceExplosion) = 0;
  virtual void DisableFireEffects() = 0;

  // A trigger without a name does nothing.
  void SetAnimatorBool(const TriggerData& trigger, bool value, bool sendToNetworkImmediately) {
    // A hash of 0 means no trigger. Only this overload checks it; a raw 0 given to the virtual one
    // goes straight through.
    if (trigger.hash != 0) SetAnimatorBool(trigger.hash, value, sendToNetworkImmediately);
  }
  void SetAnimatorTrigger(const TriggerData& trigger) {
    if (trigger.hash != 0) SetAnimatorTrigger(trigger.hash);
  }
};

// Carries an attack, and strikes nobody.
class DummyAttackCollider final : public IAttackCollider {
 public:
  const std::shared_ptr<Attack>& CurrentAttack() const override { return currentAttack_; }
  void SetCurrentAttack(const std::shared_ptr<Attack>& attack) override { currentAttack_ = attack; }
  Ref<SceneObject> Transform() const override { return SceneObject::Create("DummyAttackCollider"); }
  // Overriding this name hides the TriggerData overload in the base, which is therefore reached
  // through an IAttackCollider.
  void SetAnimatorBool(std::int32_t, bool, bool) override {}
  void SetAnimatorTrigger(std::int32_t) override {}
  void Activate(const std::shared_ptr<Skill>&) override {}
  void Deactivate() override {}
  void SimpleHitCheck(const std::shared_ptr<Skill>&) override {}
  void SetActive(bool) override {}
  void Explosion(bool) override {}
  void DisableFireEffects() override {}

 private:
  std::shared_ptr<Attack> currentAttack_;
};
