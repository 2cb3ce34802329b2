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
class Attack {
 public:
  Ref<Character> Owner;
  std::shared_ptr<AttackInfo> Info = std::make_shared<AttackInfo>();
  std::weak_ptr<::Skill> Skill;  // whose attack it is, if any
  float RemainCoolTime = 0;
  bool IsCoolTimeOver() const { return RemainCoolTime <= 0; }

  std::vector<ActionTarget> AttackTargets;  // of a volley, the best one first
  ActionTarget AttackTarget;
  bool HasFindAttackTargets = false;

  // Only the character that its owner has for a target yet.
  void FindAttackTargets();
};
