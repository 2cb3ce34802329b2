#pragma once
#include "battle/stats/Damage.h"

#include <span>
#include <string>
#include <vector>

namespace Tolvane::Status {

struct ElementalData {
  float value = 0;
  DamageType type = DamageType::Physical;
  std::string ToString() const;
};
ElementalData operator*(const ElementalData& a, float by);

// The elements that this one is strong and weak against.
struct ElementalAttack : ElementalData {
  DamageType strongness = DamageType::Physical, weakness = DamageType::Physical;
};
ElementalAttack operator*(const ElementalAttack& a, float by);

// Each element is strong against one other and weak against another; anything else against none.
DamageType GetStrongnessType(DamageType type);
DamageType GetWeaknessType(DamageType type);

// A character's elemental attack, its defences, and the element that it is itself.
class ElementalDamage {
 public:
  ElementalDamage() = default;
  // A player has no element, whatever it wears.
  static ElementalDamage PlayerElementalDamage();

  void Clear();  // the attack's value and the defences
  void AddAttackData(DamageType type, float damage);
  void AddDefence(DamageType type, float defence);
  void Add(std::span<const ElementalData> attacks, std::span<const ElementalData> defences);  // of an item
  void SetAttackType(DamageType type);

  float GradeRate() const { return gradeBonus_ + 1; }
  void SetGradeRate(float bonus) { gradeBonus_ = bonus; }
  ElementalAttack Attack() const { return attack_ * GradeRate(); }
  const std::vector<ElementalData>& Defence() const { return defence_; }
  float Find(DamageType type) const;  // the defence against it, 0 for none
  DamageType Property() const { return property_; }

  // Of one hit. Nothing of it is left to chance.
  float GetDamage(const ElementalDamage& target, float powerRatio, float attackPower,
                  const ConstValues& constants) const;

 private:
  ElementalAttack attack_;
  std::vector<ElementalData> defence_;  // one of each type
  DamageType property_ = DamageType::Max;
  bool isPlayer_ = false;
  float gradeBonus_ = 0;
};

}  // namespace Tolvane::Status
