/*
 * Turns an elemental attack and a target's elemental defences into damage, with a fixed cycle of
 * five elements deciding advantage and penalty. Amounts from tables and items accumulate in one
 * attack value and a list of defences. Each nonzero addition to the attack also refreshes its
 * strong and weak elements, which a hit then compares with the target's own element.
 */
#include "battle/stats/ElementalDamage.h"

#include "battle/stats/ConstValues.h"

#include <algorithm>
#include <fmt/core.h>

namespace Tolvane::Status {
namespace {

struct Element {
  DamageType type, strongness, weakness;
};
constexpr Element cycle[] = {
    {DamageType::Fire, DamageType::Metal, DamageType::Water}, {DamageType::Water, DamageType::Fire, DamageType::Soil},
    {DamageType::Tree, DamageType::Soil, DamageType::Metal},  {DamageType::Metal, DamageType::Tree, DamageType::Fire},
    {DamageType::Soil, DamageType::Water, DamageType::Tree},
};

Element InCycle(DamageType type) {
  const auto* found = std::ranges::find(cycle, type, &Element::type);
  return found == std::end(cycle) ? Element{type, DamageType::Max, DamageType::Max} : *found;
}

}  // namespace

std::string ElementalData::ToString() const {
  return fmt::format("value {} type {}", value,
                     TypeFor<DamageType>::type.enumerators[static_cast<std::size_t>(type)].name);
}
ElementalData operator*(const ElementalData& a, float by) { return {a.value * by, a.type}; }
ElementalAttack operator*(const ElementalAttack& a, float by) {
  ElementalAttack result = a;
  result.value *= by;
  return result;
}

DamageType GetStrongnessType(DamageType type) { return InCycle(type).strongness; }
DamageType GetWeaknessType(DamageType type) { return InCycle(type).weakness; }

ElementalDamage ElementalDamage::PlayerElementalDamage() {
  ElementalDamage player;
  player.isPlayer_ = true;
  return player;
}

// The attack's type, the own element and the grade bonus stay.
void ElementalDamage::Clear() {
  attack_.value = 0;
  defence_.clear();
}

void ElementalDamage::AddAttackData(DamageType type, float damage) {
  // Item records hold an entry for each element, and a zero one must not change the type. The sum
  // takes the type of the latest nonzero entry: Fire 10, then Water 5, makes 15 of Water.
  if (damage == 0) return;
  attack_.value += damage;
  SetAttackType(type);
  if (!isPlayer_) property_ = type;
}

void ElementalDamage::AddDefence(DamageType type, float defence) {
  if (defence == 0) return;
  // Merging keeps one entry per type, which Find relies on, as it stops at the first match.
  const auto found = std::ranges::find(defence_, type, &ElementalData::type);
  if (found == defence_.end()) {
    defence_.push_back({defence, type});
  } else {
    found->value += defence;
  }
}

void ElementalDamage::Add(std::span<const ElementalData> attacks, std::span<const ElementalData> defences) {
  for (const auto& [value, type] : attacks) AddAttackData(type, value);
  for (const auto& [value, type] : defences) AddDefence(type, value);
}

void ElementalDamage::SetAttackType(DamageType type) {
  attack_.type = type;
  attack_.strongness = GetStrongnessType(type);
  attack_.weakness = GetWeaknessType(type);
}

float ElementalDamage::Find(DamageType type) const {
  const auto found = std::ranges::find(defence_, type, &ElementalData::type);
  return found == defence_.end() ? 0 : found->value;
}

float ElementalDamage::GetDamage(const ElementalDamage& target, float powerRatio, float attackPower,
                                 const ConstValues& constants) const {
  const ElementalAttack attack = Attack();
  // The grade rate is already in attack.value: 100 with a bonus of 0.5, a ratio of 2 and a power
  // of 30 enters as 330.
  float damage = ReducedDamage(attack.value * powerRatio + attackPower, target.Find(attack.type),
                               constants.ELEMENTAL_FACTOR, constants.ELEMENTAL_REDUCTION_EXP);
  // Fire against a Metal target gains the advantage, against a Water target the penalty.
  if (attack.strongness == target.Property()) damage *= constants.EL_ADVANTAGE;
  if (attack.weakness == target.Property()) damage *= constants.EL_PENALTY;
  return damage;
}

}  // namespace Tolvane::Status
