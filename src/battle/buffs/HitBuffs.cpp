/*
 * Carries out the buffs that change hits, act over time, revive, cure, or react to a number of
 * hits. The hit functions take the damage so far and return what is left, and they count a use
 * only when they applied. The classes divide their work over callbacks: OnStart acts once or sets
 * up a counter, OnAttack and OnDamage react or arm the buff, and CalcDamage spends what was armed.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/buffs/BuffKinds.h"
#include "battle/buffs/OwnBuffs.h"
#include "battle/character/Character.h"
#include "battle/stats/StatusManager.h"

#include <algorithm>

namespace Tolvane::NewBuff {
namespace {

// The buff's share of a value.
float ShareOf(const Buff& buff, float value) {
  // deltaValue is a ratio here: before any growth by skill level, 0.2 of 150 damage is 30.
  return WithSkillLevel(*buff.Info, value * buff.Info->deltaValue, buff.Info->skill_DeltaValue_Lv_Increase);
}

bool FitsVictim(const BuffInfo& info, const Ref<Character>& victim) {
  // DamageByHealth relies on this test when it reads the victim's health.
  if (!victim) return false;
  if (info.applyCharStatus == BuffApplyCharStatus::KnockDown && !victim->Is(MotionCount::KnockBack)) return false;
  switch (info.applyCharType) {
    case BuffApplyCharType::Player:
      return victim->IsPlayer();
    case BuffApplyCharType::Monster:
      return victim->IsMonster();
    case BuffApplyCharType::Companion:
      return victim->IsCompanion();
    case BuffApplyCharType::Boss:
      return victim->IsBoss();
    case BuffApplyCharType::RaidBoss:
      return victim->IsRaidBoss();
    case BuffApplyCharType::AllBoss:
      return victim->IsRaidBoss() || victim->IsBoss();
    // Any other type accepts every victim that got this far.
    default:
      return true;
  }
}
bool Fits(const BuffInfo& info, const Hit& hit) {
  return FitsAttackType(info, hit.attacker) && FitsVictim(info, hit.victim);
}

// Not by another hit: nobody's buffs change it once more.
void Hurt(const Ref<Character>& victim, const Hit& hit, float damage) {
  victim->Battle->Damage(hit.attacker, damage, 0, hit.hitPoint, false, false, !hit.isRangeAttackBullet);
}

// With a share of 0.3, 100 damage becomes 130, or 70 if isAddtion is false.
float Changed(Buff& buff, float damage) {
  const float change = ShareOf(buff, damage);
  buff.CountUse();
  return buff.Info->isAddtion ? damage + change : damage - change;
}

}  // namespace

bool FitsAttackType(const BuffInfo& info, const Ref<Character>& attacker) {
  switch (info.applyAttackType) {
    case BuffApplyAttackType::BaisicAttack:
      return attacker && attacker->Is(MotionCount::Attack);
    case BuffApplyAttackType::SkillAttack:
      return attacker && attacker->Is(MotionCount::Skill);
    // Any other type accepts everything, even a missing attacker; the two above need one that is
    // in that motion now.
    default:
      return true;
  }
}

float HitWeakPoint(Buff& buff, float damage, const Hit& hit) {
  if (!hit.isWeakState) return damage;
  buff.CountUse();
  // Adds its share whatever isAddtion says: 100 with a ratio of 0.5 gives 150.
  return damage + ShareOf(buff, damage);
}

float AbsorbDamage(Buff& buff, float damage, const Hit& hit) {
  const Ref<Character>& caster = buff.Info->caster;
  // The damage stays with the carrier, and no use is counted, if the carrier struck itself, if the
  // caster is missing or dead, or if there is nothing to absorb.
  if (hit.attacker == buff.Owner() || !caster || caster->Battle->IsDeathState || damage <= 0) return damage;
  Hurt(caster, hit, damage);
  buff.CountUse();
  return 0;
}

float ReflectDamage(Buff& buff, float damage, const Hit& hit) {
  if (hit.attacker == buff.Owner() || !hit.attacker) return damage;
  // No more goes back than came in: of 200 damage a ratio of 0.3 returns 60 and leaves 140, while
  // 1.5 returns 200 and leaves 0.
  const float reflected = std::min(ShareOf(buff, damage), damage);
  Hurt(hit.attacker, hit, reflected);
  buff.CountUse();
  return std::max(0.0f, damage - reflected);
}

float ChangeTakenDamage(Buff& buff, float damage, const Hit& hit) {
  return hit.attacker == buff.Owner() ? damage : Changed(buff, damage);
}

float ChangeDealtDamage(Buff& buff, float damage, const Hit& hit) {
  return Fits(*buff.Info, hit) ? Changed(buff, damage) : damage;
}

float DamageByHealth(Buff& buff, float damage, const Hit& hit) {
  if (hit.attacker != buff.Owner() || !Fits(*buff.Info, hit)) return damage;
  buff.CountUse();
  // The damage so far is dropped, not added to: a ratio of 0.05 against 2000 remaining health
  // gives 100.
  return ShareOf(buff, static_cast<float>(hit.victim->StatusManager->HP()));
}

// Over time: the carrier's attack, or the skill's power, spread over the ticks that the buff lives for.
float TickOf(const Buff& buff) {
  const BuffInfo& info = *buff.Info;
  float amount = buff.Owner()->StatusManager->Damage().Attack();
  if (SkillLevelOf(info) > 0) {
    amount = amount * WithSkillLevel(info, 0, info.skill_PowerRatio_Lv_Increase) +
             WithSkillLevel(info, info.power, info.skill_Power_Lv_Increase);
  }
  // Without time left or a cycle there is nothing to divide by, so the whole amount counts.
  if (buff.remainTime <= 0 || info.tickCycleTime <= 0 || amount <= 0) return amount;
  // With 10 seconds left and a cycle of 3, 10 / 3 is cut to 3 ticks, and 300 becomes 100 for each.
  // Less than one cycle would give 0 ticks, hence the minimum of 1. As remainTime is read here, a
  // later call can give a larger tick.
  return amount / std::max(1.0f, std::trunc(buff.remainTime / info.tickCycleTime));
}

// OnStart calls this too, so the first tick falls at the start and not one cycle later.
void DamageBuff::DoCycleAction() {
  CountUse(false);
  const bool useHitMotion = Info->iParams[0] >= 1;
  Owner()->Battle->Damage(Info->caster, deltaValue, 0, Owner()->Host()->Position(), false, useHitMotion, false);
}
void HealBuff::DoCycleAction() {
  CountUse(false);
  Owner()->Battle->Heal(Info->caster, ToWhole<int>(deltaValue), false);
}

void ReviveBuff::OnStart() {
  Owner()->Battle->Revive(ToWhole<int>(WithSkillLevel(*Info, Info->power, Info->skill_Power_Lv_Increase)));
  // All is done at the start, so the buff doesn't wait for its time to run out.
  RemoveSelf();
}

void TemporaryReviveBuff::OnStart() { Owner()->Battle->Revive(1); }
void TemporaryReviveBuff::OnEnd() {
  // An abandoned buff ends without killing its carrier. Otherwise health goes to 0 before Die
  // runs.
  if (isAbandoned) return;
  Owner()->StatusManager->SetHP(0);
  Owner()->Battle->Die();
}

void CureBuff::OnStart() {
  const int type = Info->iParams[0];
  // A type of 0 removes every debuff, any other only those of that type. The message appears only
  // if the removal reports success; the buff goes either way.
  if (type != 0 ? manager->RemoveDebuffByType(type) : manager->RemoveAllDebuff()) ShowRunMessage();
  RemoveSelf();
}

void BloodsuckingBuff::OnAttack(const Ref<Character>&, float damage) {
  CountUse();
  // Heals by a share of the damage dealt: 400 with a ratio of 0.1 gives 40.
  Owner()->Battle->Heal(Owner(), ToWhole<int>(ShareOf(*this, damage)), false);
}

// With 3 needed, two hits on one victim and then one on another leave the count at 1, so the
// second victim must take two more. Where only attacks count, other hits neither add to the count
// nor reset it. If 1 or less is needed, each counted hit returns true.
bool HitCounter::Count(const Character& attacker, const Ref<Character>& victim) {
  if (onlyAttacks && !attacker.Is(MotionCount::Attack)) return false;
  if (target != victim) count = 0;
  target = victim;
  if (++count < needed) return false;
  count = 0;
  return true;
}

// Assigning a whole new counter also clears the count and the target. A 1 in iParams[3] lets hits
// of skills count too.
void AddingBuff::OnStart() { hits_ = {.needed = Info->iParams[1], .onlyAttacks = Info->iParams[3] != 1}; }
void AddingBuff::OnAttack(const Ref<Character>& victim, float) {
  if (!hits_.Count(*Owner(), victim)) return;
  CountUse();
  const bool isForCarrier = Info->iParams[2] == 1;
  const Ref<Character> receiver = isForCarrier ? Owner() : victim;
  const auto added = receiver ? BuffInfoHelper::Create(receiver, Info->iParams[0]) : nullptr;
  // A buff of this kind may not give its own carrier another of its kind, or they could go on
  // adding each other.
  if (!added || (isForCarrier && added->buffType == BuffType::AddBuff)) return;
  // Skill and caster go in before AddBuff, since amounts are worked out from them: SkillLevelOf
  // reads the one, ThreatOf the other.
  added->Skill = Info->Skill;
  added->caster = Owner();
  receiver->NewBuffManager->AddBuff(added);
}

void InjuryBuff::OnStart() { hits_ = {.needed = Info->iParams[0], .onlyAttacks = Info->iParams[1] != 1}; }
// The |= keeps a charge that is not yet spent when a later hit doesn't complete the count.
void InjuryBuff::OnAttack(const Ref<Character>& victim, float) { isArmed_ |= hits_.Count(*Owner(), victim); }
float InjuryBuff::CalcDamage(float damage, const Hit&) {
  // Reads and clears the charge in one step, so it doubles a single hit: 150 becomes 300.
  if (!std::exchange(isArmed_, false)) return damage;
  CountUse();
  return damage * 2;
}

void CounterBuff::OnDamage(const Ref<Character>& attacker, float damage) {
  Buff::OnDamage(attacker, damage);
  isArmed_ = true;
}
// Once a hit has armed the buff, the next calculation turns 80 into 81 and removes the buff, so it
// works a single time.
float CounterBuff::CalcDamage(float damage, const Hit&) {
  if (!std::exchange(isArmed_, false)) return damage;
  ShowRunMessage();
  RemoveSelf();
  return damage + 1;
}

}  // namespace Tolvane::NewBuff
