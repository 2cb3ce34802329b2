#include "battle/actions/Attack.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"

void Attack::FindAttackTargets() {
  AttackTargets.clear();
  AttackTarget = {};
  HasFindAttackTargets = true;
  const Ref<Character> target = Owner ? Owner->TargetCharacter() : nullptr;
  if (!target) return;
  const Ref<SceneObject>& aim = target->Battle->transformForAim;
  AttackTarget.target = target;
  AttackTarget.targetPosition = (aim ? aim : target->Host())->Position();
  AttackTargets = {AttackTarget};
}

Ref<AttackCollider> Attack::GetAttackCollider() const {
  if (!Owner) return nullptr;
  const CharacterBattle& battle = *Owner->Battle;
  const auto type = static_cast<std::size_t>(Info->weaponType);
  if (type == 0) return battle.FindBareHandAttackCollider(Info->bareHandAttackColliderKeyName);
  const auto& weapon = type < battle.UsingWeaponInfos.size() ? battle.UsingWeaponInfos[type] : nullptr;
  return weapon ? weapon->WeaponAttackCollider : nullptr;
}

void Attack::Activate() {
  const CharacterBattle& battle = *Owner->Battle;
  if (battle.IsDeathState || battle.IsMoribundState || Owner->Is(MotionCount::KnockBack)) return;
  const Ref<AttackCollider> collider = GetAttackCollider();
  if (!collider) return;
  isHitCheckPending_ = Info->useSimpleHitCheck;
  remainColliderActiveTime_ = Info->colliderActiveTime;
  if (Info->isRangeAttack) {  // the whole volley
    remainColliderActiveTime_ = std::max(remainColliderActiveTime_,
                                         static_cast<float>(Info->rangeAttackCycleCount) * Info->rangeAttackCycleTime);
  }
  collider->SetCurrentAttack(shared_from_this());
  collider->Activate(Skill.lock());
}

void Attack::SimpleHitCheck() {
  isHitCheckPending_ = false;
  if (const Ref<AttackCollider> collider = GetAttackCollider()) collider->SimpleHitCheck(Skill.lock());
}

void Attack::Deactivate() {
  remainColliderActiveTime_ = 0;
  if (const Ref<AttackCollider> collider = GetAttackCollider()) collider->Deactivate();
}

// Its time goes with the animation, which may be slowed. One test of the space ahead comes in the middle of it.
void Attack::Update(float delta) {
  RemainCoolTime = std::max(0.0f, RemainCoolTime - delta);
  if (remainColliderActiveTime_ <= 0) return;
  const Ref<Animator>& animator = Owner->Animation->BaseAnimator;
  remainColliderActiveTime_ -= delta * (animator ? animator->speed : 1);
  if (isHitCheckPending_ &&
      remainColliderActiveTime_ < (1 - Info->simpleHitCheckTimingRatio) * Info->colliderActiveTime) {
    SimpleHitCheck();
  }
  if (remainColliderActiveTime_ <= 0) Deactivate();
}
