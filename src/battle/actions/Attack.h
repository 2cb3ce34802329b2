#pragma once
#include "battle/actions/AttackInfo.h"

// Whom an attack aims at, and where.
struct ActionTarget {
  Ref<Character> target;
  Vector3 targetPosition;
  float targetScore = 0;
  std::vector<Ref<BodyCollider>> targetBodyList;
};

// An attack that a character has.
class Attack : public std::enable_shared_from_this<Attack> {
 public:
  Ref<Character> Owner;
  std::shared_ptr<AttackInfo> Info = std::make_shared<AttackInfo>();
  std::weak_ptr<::Skill> Skill;  // whose attack it is, if any
  float RemainCoolTime = 0;
  bool IsCoolTimeOver() const { return RemainCoolTime <= 0; }

  // Arms what strikes, for its time. The animation says when.
  Ref<AttackCollider> GetAttackCollider() const;
  void Activate();
  void Deactivate();
  void Update(float delta);

  std::vector<ActionTarget> AttackTargets;  // of a volley, the best one first
  ActionTarget AttackTarget;
  bool HasFindAttackTargets = false;

  // Only the character that its owner has for a target yet.
  void FindAttackTargets();

 private:
  void SimpleHitCheck();

  bool isHitCheckPending_ = false;
  float remainColliderActiveTime_ = 0;
};
