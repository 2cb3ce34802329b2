/*
 * Works out what a hit does. GetDamage scales the attacker's Attack, lets GetDefence choose the
 * target's value by damage type, and passes both to ReducedDamage. The weapon's spread and the
 * critical rate are separate calls that GetDamage doesn't make, so its caller has to apply them.
 * For a character that isn't a player, SetDamageType must come first, since the type decides the
 * defence.
 */
#include "battle/stats/Damage.h"

#include "base/Random.h"
#include "battle/stats/ConstValues.h"

#include <algorithm>
#include <cmath>
#include <fmt/core.h>

// Names and numbers repeat the enum by hand, so a new damage type has to be added in both places.
static constexpr Enumerator damageTypes[] = {{"Physical", 0}, {"Magical", 1}, {"Fire", 2}, {"Water", 3},
                                             {"Tree", 4},     {"Metal", 5},   {"Soil", 6}, {"Max", 7}};
constinit const Type TypeFor<Tolvane::Status::DamageType>::type = EnumType<Tolvane::Status::DamageType>(damageTypes);

namespace Tolvane::Status {

std::string BaseStatus::ToString() const {
  return fmt::format("strangth {} endurance {} intelligence {} life {} will {} spirit {}", strangth, endurance,
                     intelligence, life, will, spirit);
}

BaseStatus operator+(const BaseStatus& a, const BaseStatus& b) {
  return {a.strangth + b.strangth, a.endurance + b.endurance, a.intelligence + b.intelligence,
          a.life + b.life,         a.will + b.will,           a.spirit + b.spirit};
}
BaseStatus operator+(const BaseStatus& a, int b) { return a + BaseStatus{b, b, b, b, b, b}; }

DamageData operator+(const DamageData& a, const DamageData& b) {
  return {a.attack + b.attack, a.physicalDefence + b.physicalDefence, a.magicalDefence + b.magicalDefence,
          a.criticality + b.criticality, a.criticalResist + b.criticalResist};
}
DamageData operator*(const DamageData& a, float by) {
  return {a.attack * by, a.physicalDefence * by, a.magicalDefence * by, a.criticality * by, a.criticalResist * by};
}

AttackData operator+(const AttackData& a, const AttackData& b) {
  return {a.attack + b.attack, a.min + b.min, a.max + b.max};
}
ResistData operator+(const ResistData& a, const ResistData& b) { return {a.knockback + b.knockback, a.stun + b.stun}; }

void Damage::Init(const BaseStatus& baseData, const ConstValues& constants) {
  // Others keep the base that was put in directly. For a player, 20 strangth at 1.5 each gives an
  // attack of 30; the critical values stay as they are.
  if (!isPlayer_) return;
  base.attack = damageType_ == Status::DamageType::Physical
                    ? static_cast<float>(baseData.strangth) * constants.PHYSICAL_ATTACK
                    : static_cast<float>(baseData.intelligence) * constants.MAGICAL_ATTACK;
  base.physicalDefence = static_cast<float>(baseData.endurance) * constants.PHYSICAL_DEFENCE;
  base.magicalDefence = static_cast<float>(baseData.will) * constants.MAGICAL_DEFENCE;
}

void Damage::SetDamageType(Status::DamageType type) {
  if (!isPlayer_) damageType_ = type;
}

float Damage::Attack() const {
  // Total has no weapon in it, so the parts are added here. With 100 + 20 + 0 + 30 and a grade
  // bonus of 0.2 it comes to 150 * 1.2 = 180.
  return (base.attack + items.attack + BuffDamageData.attack + weapon.attack) * GradeRate();
}

float Damage::GetDefence(const Damage& target) const {
  switch (damageType_) {
    case Status::DamageType::Physical:
      return target.Total().physicalDefence;
    case Status::DamageType::Magical:
      return target.Total().magicalDefence;
    default:
      // The elements and Max meet no defence; ReducedDamage then divides by 1.
      return 0;
  }
}

float Damage::GetDamage(const Damage& target, float powerRatio, float attackPower, const ConstValues& constants) const {
  // An attack of 180 at a ratio of 1.5 with 30 on top strikes with a power of 300.
  return ReducedDamage(Attack() * powerRatio + attackPower, GetDefence(target), constants.ATTACK_FACTOR,
                       constants.ATTACK_REDUCTION_EXP);
}

// Turns percent into a factor: 90 to 110 becomes 0.9 to 1.1.
float Damage::GetWeaponRandomRate(Random& random) const { return random.Between(weapon.min, weapon.max) * 0.01f; }

float Damage::GetCriticalRate(const Damage& target, const ConstValues& constants) const {
  // The lower bound of 1 on both sides prevents a division by zero and keeps the base of the power
  // positive. 200 against 100 gives 2.
  const float ratio = std::max(1.0f, Total().criticality) / std::max(1.0f, target.Total().criticalResist);
  return constants.CRI_TRANSFACTOR * (constants.CRI_FACTOR * std::pow(ratio, constants.CRI_REDUCTION_EXP));
}

float ReducedDamage(float power, float defence, float factor, float exponent) {
  // Debuffs can make the power negative, and a broken power of that is no number.
  power = power > 0 ? power : 0;
  // A power of 100 against a defence of 400, with factor 1 and exponent 0.5, does 100 * 0.5 = 50.
  // A defence below 1 counts as 1.
  return power * (factor * std::pow(power / std::max(1.0f, defence), exponent));
}

// A percent above 100 acts like 100, and one below 0 never comes true.
bool Roll(float percent, Random& random) { return random.Between(0.0f, 100.0f) <= percent; }

float SkillDamage::GetDamage(float damage, float powerRatio, int level, float powerRatioIncrease, float attackPower,
                             float powerIncrease) {
  const auto levels = static_cast<float>(level);
  // Level 1 has the plain values, and each further level adds one increase. At level 3, a ratio of
  // 1.5 growing by 0.1 is 1.7 and a power of 10 growing by 5 is 20, so a damage of 100 becomes
  // 190.
  return (levels * powerRatioIncrease - powerRatioIncrease + powerRatio) * damage +
         (levels * powerIncrease + attackPower - powerIncrease);
}
float SkillDamage::GetChargeDamage(float damage, float powerRatio, float chargePower) {
  return damage * powerRatio + chargePower;
}

}  // namespace Tolvane::Status
