#pragma once
#include "battle/character/CharacterModule.h"
#include "engine/Event.h"
#include "engine/animation/Animator.h"

#include <string>
#include <vector>

class HeadLook;
class HeadLookMonster;
class LocalTransformRestorer;
class LockFoot;
class SimpleIK;
class SimpleLookAt;

// The animators of a character's body and parts, and what corrects its pose.
class CharacterAnimation : public CharacterModule {
 public:
  Ref<Animator> BaseAnimator;
  std::vector<Ref<Animator>> characterPartAnimators;
  Ref<::CharacterRoot> CharacterRoot;  // beside the character
  static const Type type;

  void InitializeBaseAnimator();
  // Standing ready for a battle or at rest, alive, with nothing left over from before.
  void InitializeAnimator(bool isIngame);

  // On all animators, and for the other players where it is sent. Only whoever decides about the character writes;
  // others hear of it from there. What the present controller doesn't have is ignored, and reads as false or 0.
  void SetAnimatorTrigger(std::int32_t hash, bool sendToNetworkImmediately);
  void SetAnimatorBool(std::int32_t hash, bool value, bool sendToNetworkImmediately);
  void SetAnimatorFloat(std::int32_t hash, float value, bool sendToNetworkImmediately);
  void SetAnimatorInteger(std::int32_t hash, std::int32_t value, bool sendToNetworkImmediately);
  // Here alone, whoever decides.
  void SetLocalAnimatorTrigger(std::int32_t hash);
  void SetLocalAnimatorBool(std::int32_t hash, bool value);
  void SetLocalAnimatorFloat(std::int32_t hash, float value);
  bool GetAnimatorBool(std::int32_t hash) const { return ::GetBool(BaseAnimator, hash); }
  float GetAnimatorFloat(std::int32_t hash) const { return ::GetFloat(BaseAnimator, hash); }
  std::int32_t GetAnimatorInteger(std::int32_t hash) const { return ::GetInteger(BaseAnimator, hash); }

  // What its head follows; none for ahead.
  void SetLookAtTarget(const Ref<SceneObject>& target);
  void SetLookAtPauseState(bool isPauseState);
  void UpdateLookAtEnableState(bool forceUpdate);  // as its motion allows it
  void EnableHeadLook(bool reset);
  void DiableHeadLook(bool reset);
  void EnableHeadLookMonster(bool reset);
  void DiableHeadLookMonster(bool reset);
  void ActivateLocalTransformRestorers();
  void UpdateLockFoots();            // as its motion allows it
  void UpdateWeaponIKHandleInfos();  // hands take the handles of the weapons in use

  Event<> OnDeathMotionCallback, OnKnockbackMotionCallback;
  // A breakable part of the body, by its key.
  Event<const std::string&> OnDestroyPartBodyCallback, OnRestorePartBodyCallback;

  // "NAME,PARAMETERS": events of animation clips.
  void OnAnimationEvent(const std::string& parameters);
  void OnAnimationEvent1Int(const std::string& parameters);
  void OnAnimationEvent1Float(const std::string& parameters);
  void OnAnimationEvent1String(const std::string& parameters);

  void OnCreated() override;
  void OnStarted() override;
  void InitializeForOutgame() override;
  void InitializeForIngame() override;
  void Update(float delta) override;

 private:
  template <class Write>
  bool WriteAll(std::int32_t hash, const Write& write);  // false where nobody has the parameter
  template <class Value>
  void Replicate(std::int32_t hash, Value value, bool isSent);
  void FindLookAts();

  Ref<HeadLook> headLook_;
  Ref<HeadLookMonster> headLookMonster_;
  std::vector<Ref<SimpleLookAt>> simpleLookAts_;
  std::vector<Ref<SimpleIK>> simpleIks_;
  std::vector<Ref<LockFoot>> lockFoots_;
  std::vector<Ref<LocalTransformRestorer>> restorers_;
  Ref<SceneObject> lookAtTarget_;
  bool isLookAtEnable_ = false, isInitializing_ = false;
};
