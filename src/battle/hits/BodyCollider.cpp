#include "battle/hits/BodyCollider.h"

#include "base/Random.h"
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/StatusManager.h"
#include "core/Global.h"

ComponentParts BodyCollider::Parts() {
  static constexpr Member fields[] = {MEMBER(BodyCollider, bodyTypeName)};
  return {fields};
}

void BodyCollider::ProcessDamage(const AttackCollider& attackCollider, const std::optional<HitInfo>& hitInfo) {
  const auto info = attackCollider.CurrentAttackInfo();
  const Ref<Character> attacker = attackCollider.Owner, victim = OwnerCharacter;
  if (!Global::IsInGame() || !info || !victim || victim->Battle->IsDeathState || !attacker) return;
  attacker->StatusManager->Damage().SetDamageType(static_cast<Tolvane::Status::DamageType>(info->row->Attack_Type));
  const auto damage = attacker->StatusManager->GetFinalDamage(*victim->StatusManager, info->row->attackPowerRatio,
                                                              static_cast<float>(std::max(0, info->row->attackPower)));
  const bool usesHitMotion = info->reaction && info->reaction->useHitMotion;
  const Vector3 place = hitInfo ? hitInfo->hitPoint : attackCollider.Host()->Position();
  victim->Battle->Damage(attacker, damage.Total(), damage.elementalDamage, place, damage.isCritical, usesHitMotion,
                         info->range == nullptr);
  if (victim) ProcessKnockBack(attackCollider);
}

void BodyCollider::ProcessKnockBack(const AttackCollider& attackCollider) {
  const AttackInfo& info = *attackCollider.CurrentAttackInfo();
  if (!info.reaction || info.row->hitAttachTime > 0) return;
  const auto& reaction = *info.reaction;
  const auto motion = static_cast<KnockBackMotionType>(reaction.knockBackMotionType);
  if (motion == KnockBackMotionType::None && reaction.knockBackPower == 0 && reaction.knockBackUpPower == 0) return;
  const Ref<Character> attacker = attackCollider.Owner;
  Vector3 way = OwnerCharacter->Host()->Position() - attacker->Host()->Position();
  way.y = 0;
  const Vector3 force = Normalize(way) * reaction.knockBackPower + Vector3{0, reaction.knockBackUpPower, 0};
  const float downTime = SharedRandom().Between(reaction.downIdleMinTime, reaction.downIdleMaxTime);
  OwnerCharacter->Battle->KnockBack(force, reaction.knockBackPowerTime, reaction.knockBackDamping, motion, downTime,
                                    attacker, true);
  attacker->Movement->Velocity = {};
}
