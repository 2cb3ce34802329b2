/*
 * Turns one contact between an attack and a body into its consequences. ProcessDamage first rules
 * out hits that cannot count, then gives the feedback on screen and the buffs, and works out the
 * damage from the statuses of both sides. The buff managers change that number in turn before it
 * reaches the part, the character and the victim's AI. Knock-back comes last. The helpers
 * dereference attack, owner and battle without asking, so they may run only after the checks at
 * the top of ProcessDamage.
 */
#include "base/Random.h"
#include "battle/actions/Attack.h"
#include "battle/actions/Skill.h"
#include "battle/ai/AIController.h"
#include "battle/buffs/BuffManager.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/StatusManager.h"
#include "core/Global.h"

// One hit on a body, from the attack's buffs to the knock-back.

// Whoever owns the attacker gives the buffs, and tells the others which ones came through.
static void GiveBuffs(const Ref<Character>& attacker, const Ref<Character>& target,
                      const Tolvane::NewBuff::BuffInfos& buffs, const std::shared_ptr<Skill>& skill) {
  // Clients that don't own the attacker stop here, so a buff is not given once by each of them.
  if (buffs.empty() || !attacker->HasAuthority()) return;
  std::vector<int> given;
  for (const auto& buff : buffs) {
    // Skill and caster have to be in the buff before AddBuff receives it.
    buff->Skill = skill;
    buff->caster = attacker;
    if (target->NewBuffManager->AddBuff(buff) != Tolvane::NewBuff::Result::Fail) given.push_back(buff->buffID);
  }
  // Only buffs that were accepted are sent, and only when both sides have a network object;
  // otherwise they stay local.
  if (given.empty() || !attacker->NetworkSceneObject || !target->NetworkSceneObject) return;
  if (const auto network = attacker->NetworkSceneObject->NetworkSceneCharacter())
    network->SendApplySkillEffect(-1, target->NetworkSceneObject->NetworkSceneId(), given);
}

bool BodyCollider::ProcessDamage(AttackCollider& attackCollider, const HitInfo* hitInfo,
                                 const std::shared_ptr<Skill>& skill, bool, float) {
  Log(fmt::format("ProcessDamage( {} )", attackCollider.Host()->Name()));
  const IngameManager* battle = Level::IngameManager();
  if (!Global::IsInGame() || !battle) return true;
  const std::shared_ptr<Attack> attack = attackCollider.CurrentAttack();
  if (!attack) return false;
  const Ref<Character> attacker = attackCollider.OwnerCharacter(), victim = OwnerCharacter;
  if (!victim || victim->Battle->IsDeathState || !attacker) {
    Log(fmt::format("ProcessDamage( {} ) - Already Hit, So It will be Skipped!", attackCollider.Host()->Name()));
    return true;
  }
  const AttackInfo& info = *attack->Info;
  const bool isPlayerAttack = attacker == battle->PlayerCharacter, isBullet = attackCollider.IsRangeAttackBullet;
  // A boss flinches from the player's hits like anybody else, but from other attackers only if the
  // attack has useBossHitMotion. Without useHitMotion nobody does.
  const bool hitMotion = info.useHitMotion && (!victim->IsBoss() || isPlayerAttack || info.useBossHitMotion);
  const Vector3 position = hitInfo ? hitInfo->hitPoint : attackCollider.Host()->Position();
  if (isPlayerAttack) {
    ShakeCamera(attackCollider);
    ApplyStiffen(attackCollider);
    if (!isBullet && attacker->characterClass != CharacterClass::Range) victim->SettingBoneShake("Bip001 Spine");
  }
  if (victim == battle->PlayerCharacter) ShakeCamera(attackCollider);

  // The buffs for allies go to the attacker alone. Both lists are handed out before the damage is
  // calculated, so a buff this hit brings is already in place for it.
  GiveBuffs(attacker, attacker, info.BuffForAllyInfos, skill);
  GiveBuffs(attacker, victim, info.BuffForEnemyInfos, skill);

  Damage damage = CalcDamage(attackCollider, skill);
  victim->Battle->OnDamageEquipmentItemSkills(attacker, damage.isCritical);
  attacker->Battle->OnAttackEquipmentItemSkills(victim, damage.isCritical);
  // The events are told the damage as the statuses gave it, before the buffs below change it.
  victim->NewBuffManager->DamageEvent(attacker, damage.total);
  attacker->NewBuffManager->AttackEvent(victim, damage.total);
  const Tolvane::NewBuff::Hit hit{attacker, victim, position, isWeakState_, isBullet};
  // The victim's buffs work on what the attacker's have made of it: if one side doubles 100 and
  // the other halves it, the steps are 200 and 100. The elemental share is passed on unchanged.
  damage.total = attacker->NewBuffManager->CalcDamage(damage.total, hit);
  damage.total = victim->NewBuffManager->CalcDamage(damage.total, hit);

  // A breakable part and its owner both take the full amount; nothing is split between them.
  SelfDamage(attacker, damage.total);
  victim->Battle->Damage(attacker, damage.total, damage.elemental, position, damage.isCritical, hitMotion, !isBullet);
  if (victim->AiController) {
    // A reduction larger than the base counts as 0: 1 from the attack and -1.5 from buffs give 0,
    // not a negative threat.
    const float ratio = std::max(0.f, info.damageAggroRatio + attacker->NewBuffManager->damageAggroRatio);
    victim->AiController->AddTargetThreatToMe(attacker, damage.total, ratio, info.baseAggro, AI::AIThreatType::Damage);
  }
  victim->Battle->HitAttach(attackCollider);
  attacker->Battle->RegenSkillPoint(info.epRegenRatePerHit);
  // Sparks go on hitting in a cycle, so they do damage without pushing the victim again each time.
  if (!attackCollider.isExplosionSpark) ProcessKnockBack(attackCollider, isPlayerAttack);
  // A victim already busy with somebody keeps that target.
  if (!victim->TargetCharacter()) victim->SetTargetCharacter(attacker);
  return false;
}

BodyCollider::Damage BodyCollider::CalcDamage(const AttackCollider& attackCollider,
                                              const std::shared_ptr<Skill>& skill) const {
  const AttackInfo& info = *attackCollider.CurrentAttack()->Info;
  Tolvane::Status::StatusManager& attacker = *attackCollider.OwnerCharacter()->StatusManager;
  // The type is stored in the attacker's status, so it has to be set before GetFinalDamage is
  // asked.
  attacker.Damage().SetDamageType(info.DamageType);
  float powerRatio = info.attackPowerRatio, power = static_cast<float>(info.AttackPower);
  if (skill) {
    // It hits as hard as the description of its level says.
    const auto& growths = skill->Info->attackPowerInfo;
    // Growth is looked up by the attack's table index, as one skill can have several attacks. At
    // level 4, increases of 0.1 and 5 add 0.3 to the ratio and 15 to the power; level 1 adds
    // nothing, nor does an attack without an entry.
    const auto growth = std::ranges::find(growths, info.TableIDX, &AttackPowerInfo::Ref_AttackID);
    if (growth != growths.end()) {
      const auto levels = static_cast<float>(std::max(0, skill->SkillLevel - 1));
      powerRatio += levels * growth->attackPowerRatio_increase;
      power += levels * growth->attackPower_increase;
    }
  }
  const Tolvane::Status::FinalDamage damage =
      attacker.GetFinalDamage(*OwnerCharacter->StatusManager, powerRatio, power);
  float total = damage.Total();
  if (skill && skill->Info->isChargeSkill && skill->Info->ChargeSkillInfo) {
    const ChargeSkillInfo& charge = *skill->Info->ChargeSkillInfo;
    // The charge bonus is worked out from the total and then added to it, so it comes on top of
    // the uncharged damage. The elemental share does not grow with it.
    total +=
        Tolvane::Status::SkillDamage::GetChargeDamage(total, charge.GetChargePowerRatio(), charge.GetChargePower());
  }
  return {total, damage.elementalDamage, damage.isCritical};
}

void BodyCollider::ShakeCamera(const AttackCollider& attackCollider) const {
  const IngameManager& battle = *Level::IngameManager();
  const Ref<PlayerCamera>& camera = battle.PlayerCamera;
  const Character& attacker = *attackCollider.OwnerCharacter();
  if (!camera || battle.IsPlayingCutscene()) return;
  // The camera shakes only while it is anchored to one of the two, so fights elsewhere don't
  // disturb the view.
  if (camera->anchorTransform != OwnerCharacter->Host() && camera->anchorTransform != attacker.Host()) return;
  const float power = attacker.characterClass == CharacterClass::Range       ? 0.05f
                      : attacker.characterClass == CharacterClass::Supporter ? 0.1f
                                                                             : 0.5f;
  camera->AddShake("hit", 0, power, power, 0, 100, attackCollider.Host());
}

// The player's blows are felt: time almost stands still for a moment, once in an attack.
void BodyCollider::ApplyStiffen(const AttackCollider& attackCollider) const {
  IngameManager& battle = *Level::IngameManager();
  CharacterBattle& attacker = *attackCollider.OwnerCharacter()->Battle;
  // A slow-down still running is not started again or prolonged by the next hit.
  if (!battle.PlayerCamera || !battle.PlayerCamera->IsFocusingPlayer || battle.RemainSlowTime() > 0) return;
  // The count lets the first hit through and blocks the others until it is back at 0.
  if (attacker.hitStiffenTime <= 0 || attacker.hitStiffenCount != 0) return;
  battle.SlowTime(attacker.stiffenAniSpeedRatio, attacker.hitStiffenTime);
  ++attacker.hitStiffenCount;
}

void BodyCollider::ProcessKnockBack(const AttackCollider& attackCollider, bool isPlayerAttack) const {
  const AttackInfo& info = *attackCollider.CurrentAttack()->Info;
  const bool pushes = info.knockBackPower != 0 || info.knockBackUpPower != 0;
  // An attack without a knock-back motion still goes on if it has any push, such as an upward
  // power of 2. One that attaches its victim never pushes.
  if (info.hitAttachTime > 0 || (info.knockBackMotionType == KnockBackMotionType::None && !pushes)) return;
  const Ref<Character>& attacker = attackCollider.OwnerCharacter();
  const float downTime = SharedRandom().Between(info.downIdleMinTime, info.downIdleMaxTime);
  const Vector3 force = OwnerCharacter->Battle->GetKnockBackForce(attackCollider);
  if (!OwnerCharacter->Battle->IsKnockBackImmune()) {
    OwnerCharacter->Battle->KnockBack(force, info.knockBackPowerTime, info.knockBackDamping, info.knockBackMotionType,
                                      downTime, attacker, true);
    // The attacker loses its own speed as well, so it does not slide after the victim it has just
    // thrown back.
    attacker->Movement->Velocity = {};
    return;
  }
  // An immune victim stays where it is. Its buffs are told, and a player with useKnockBackReaction
  // is thrown back by the reversed force instead, without a motion and with no time on the ground.
  OwnerCharacter->NewBuffManager->ReactionImmuneEvent();
  if (attacker->Battle->useKnockBackReaction && isPlayerAttack && Level::IngameManager()->PlayerCamera) {
    attacker->Battle->KnockBack(-force, info.knockBackPowerTime, info.knockBackDamping, KnockBackMotionType::None, 0,
                                attacker, true);
  }
}
