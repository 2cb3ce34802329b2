#pragma once
#include "battle/actions/AttackInfo.h"

// Whom an attack aims at, and where.
struct ActionTarget {
  Ref<Character> target;
  Vector3 targetPosition;
  float targetScore = 0;
  std::vector<Ref<BodyCollider>> targetBodyList;
};

// An attack that a character has. The animator says when it begins; from then on it strikes for the time that its row
// gives.
class Attack : public std::enable_shared_from_this<Attack> {
 public:
  Ref<Character> Owner;
  std::shared_ptr<AttackInfo> Info = std::make_shared<AttackInfo>();
  std::weak_ptr<::Skill> Skill;  // whose attack it is, if any
  float RemainCoolTime = 0;
  bool IsCoolTimeOver() const { return RemainCoolTime <= 0; }
  float RemainEndTriggerTime = 0;  // until the animator hears that it has ended; 0 is never

  std::vector<ActionTarget> AttackTargets;  // of a volley, the best one first
  ActionTarget AttackTarget;
  bool HasFindAttackTargets = false;

  void FindAttackTargets();

  // What strikes: a weapon in use, or a part of the body. None while its owner doesn't hold that weapon.
  Ref<AttackCollider> GetAttackCollider() const;

  void ApplyActionTask(const Ref<Character>& owner);  // binds it to its owner, ready anew
  void Activate(const std::shared_ptr<::Skill>& skill = {});
  void Deactivate();
  void Update(float delta);
  void SetEndTrigger(bool sendForWeapon);  // tells the animators that it is over

 private:
  void Log(std::string_view event) const;
  void FindVolleyTargets();
  void SetAttackTargetPosition(ActionTarget& aim) const;
  void SimpleHitCheck(const std::shared_ptr<::Skill>& skill);

  float remainColliderActiveTime_ = 0;
  bool isHitCheckPending_ = false;
};
