#include "battle/actions/Attack.h"

#include "battle/actions/ActionHelpers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"

#include <algorithm>

namespace Rows = TBL::AttackInfoTable;

std::shared_ptr<const AttackInfo> AttackInfo::Find(int attackId) {
  const auto row = Rows::AttackInfo::Find(attackId);
  if (!row) return nullptr;
  return std::make_shared<const AttackInfo>(AttackInfo{
      row, Rows::Trigger::Find(row->Trigger_ID), Rows::SimpleHitCheck::Find(row->SimpleHitCheck_ID),
      Rows::HitSFX::Find(row->HitSFX_ID), Rows::RangeAttack::Find(row->RangeAttack_ID), Rows::Dash::Find(row->Dash_ID),
      Rows::Groggy::Find(row->Groggy_ID), Rows::Reaction::Find(row->Reaction_ID)});
}

void AttackInfoHelper::Create(Character& owner, std::span<const int> tableIDXs) {
  owner.Battle->Attacks.clear();
  for (const int id : tableIDXs) {
    if (auto info = AttackInfo::Find(id)) {
      owner.Battle->Attacks.push_back(std::make_shared<Attack>(Ref<Character>(&owner), std::move(info)));
    }
  }
}

Ref<AttackCollider> Attack::GetAttackCollider() const {
  if (!Owner) return nullptr;
  const CharacterBattle& battle = *Owner->Battle;
  const auto type = static_cast<std::size_t>(Info->row->weaponType);
  if (type == 0) return battle.FindBareHandAttackCollider(Info->row->bareHandAttackColliderKeyName);
  const auto& weapon = type < battle.UsingWeaponInfos.size() ? battle.UsingWeaponInfos[type] : nullptr;
  return weapon ? weapon->WeaponAttackCollider : nullptr;
}

void Attack::Activate() {
  const CharacterBattle& battle = *Owner->Battle;
  if (battle.IsDeathState || battle.IsMoribundState || Owner->Is(MotionCount::KnockBack)) return;
  if (isHitCheckPending_ && remainColliderActiveTime_ > 0) SimpleHitCheck();
  isHitCheckPending_ = Info->simpleHitCheck != nullptr;
  remainColliderActiveTime_ = Info->row->colliderActiveTime;
  if (Info->range) {  // the whole volley
    const float volley = static_cast<float>(Info->range->rangeAttackCycleCount) * Info->range->rangeAttackCycleTime;
    remainColliderActiveTime_ = std::max(remainColliderActiveTime_, volley);
  }
  if (const Ref<AttackCollider> collider = GetAttackCollider()) collider->Activate(*this);
}

void Attack::SimpleHitCheck() {
  isHitCheckPending_ = false;
  if (const Ref<AttackCollider> collider = GetAttackCollider()) collider->SimpleHitCheck();
}

void Attack::Deactivate() {
  remainColliderActiveTime_ = 0;
  if (const Ref<AttackCollider> collider = GetAttackCollider()) collider->Deactivate();
  if (Info->trigger && Info->trigger->isComboFinalAttack) Owner->Battle->CancelComboAttack(Info->TriggerName());
}

// The time of what strikes goes with the animation, which may be slowed; the rest after its last part.
void Attack::Update(float delta) {
  RemainCoolTime = std::max(0.f, RemainCoolTime - delta);
  if (remainColliderActiveTime_ <= 0) return;
  const Ref<Animator>& animator = Owner->Animation->BaseAnimator;
  remainColliderActiveTime_ -= delta * (animator ? animator->speed : 1);
  const float timing = Info->simpleHitCheck ? Info->simpleHitCheck->simpleHitCheckTimingRatio : 0;
  if (isHitCheckPending_ && remainColliderActiveTime_ < (1 - timing) * Info->row->colliderActiveTime) SimpleHitCheck();
  if (remainColliderActiveTime_ > 0) return;
  if (isHitCheckPending_) SimpleHitCheck();
  Deactivate();
}
