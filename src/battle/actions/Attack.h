#pragma once
#include "battle/Forward.h"
#include "battle/buffs/BuffInfo.h"
#include "engine/Math.h"
#include "tables/AttackInfoTable.h"

#include <memory>
#include <string_view>

// What an attack is: its row, and those that the row names. Each of these may be none.
struct AttackInfo {
  std::shared_ptr<const TBL::AttackInfoTable::AttackInfo> row;
  std::shared_ptr<const TBL::AttackInfoTable::Trigger> trigger;
  std::shared_ptr<const TBL::AttackInfoTable::SimpleHitCheck> simpleHitCheck;  // it hits at once, without a volume
  std::shared_ptr<const TBL::AttackInfoTable::HitSFX> feel;
  std::shared_ptr<const TBL::AttackInfoTable::RangeAttack> range;
  std::shared_ptr<const TBL::AttackInfoTable::Dash> dash;
  std::shared_ptr<const TBL::AttackInfoTable::Groggy> groggy;
  std::shared_ptr<const TBL::AttackInfoTable::Reaction> reaction;  // of its victim

  // None where there is no such attack.
  static std::shared_ptr<const AttackInfo> Find(int attackId);
  std::string_view TriggerName() const { return trigger ? std::string_view(trigger->triggerName) : ""; }
};

// An attack that a character has. It hits nothing itself: it arms what strikes, for its time.
class Attack {
 public:
  Attack(const Ref<Character>& owner, std::shared_ptr<const AttackInfo> info)
      : Owner(owner), Info(std::move(info)), RemainCoolTime(Info->row->startWithCooltime ? Info->row->coolTime : 0) {}

  Ref<Character> Owner;
  std::shared_ptr<const AttackInfo> Info;
  float RemainCoolTime = 0;

  Ref<AttackCollider> GetAttackCollider() const;
  void Activate();
  void Deactivate();
  void Update(float delta);
  bool IsEnable() const { return RemainCoolTime <= 0; }

 private:
  void SimpleHitCheck();

  bool isHitCheckPending_ = false;
  float remainColliderActiveTime_ = 0;
};
