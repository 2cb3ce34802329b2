#pragma once
#include "base/Members.h"

#include <cstdint>
#include <string>

class Random;

// The numbers of combat as plain records, and the formulas over them. Each step is a 32-bit float.
namespace Tolvane::Status {

struct ConstValues;

enum class DamageType : std::int32_t { Physical, Magical, Fire, Water, Tree, Metal, Soil, Max };  // Max is none

struct BaseStatus {
  int strangth = 0, endurance = 0, intelligence = 0, life = 0, will = 0, spirit = 0;

  void SetZero() { *this = {}; }
  std::string ToString() const;
  bool operator==(const BaseStatus&) const = default;
};
BaseStatus operator+(const BaseStatus& a, const BaseStatus& b);
BaseStatus operator+(const BaseStatus& a, int b);  // to each of them

// What one source adds to a character.
struct DamageData {
  float attack = 0, physicalDefence = 0, magicalDefence = 0, criticality = 0, criticalResist = 0;
  bool operator==(const DamageData&) const = default;
};
DamageData operator+(const DamageData& a, const DamageData& b);
DamageData operator*(const DamageData& a, float by);

// A weapon. Its damage spreads between two percentages.
struct AttackData {
  float attack = 0, min = 0, max = 0;
};
AttackData operator+(const AttackData& a, const AttackData& b);

// Chances in percent.
struct ResistData {
  float knockback = 0, stun = 0;
};
ResistData operator+(const ResistData& a, const ResistData& b);

struct FinalDamage {
  float normalDamage = 0, elementalDamage = 0;
  bool isCritical = false;
  float Total() const { return normalDamage + elementalDamage; }
};

// A character's attack, defence and critical values, by where they come from.
class Damage {
 public:
  DamageData base;    // its level, or its row
  AttackData weapon;  // the sum of its weapons
  DamageData items;
  DamageData BuffDamageData;  // what its running buffs add

  Damage() = default;
  // A player's attack type never changes; its attack and defence follow from its attributes.
  static Damage PhysicalDamage() { return Damage(DamageType::Physical); }
  static Damage MagicalDamage() { return Damage(DamageType::Magical); }
  void Init(const BaseStatus& baseData, const ConstValues& constants);

  Status::DamageType DamageType() const { return damageType_; }
  void SetDamageType(Status::DamageType type);  // of the attack that is being made; nothing for a player

  // All but `Total` grow with the character's grade; its bonus is a fraction.
  float GradeRate() const { return gradeBonus_ + 1; }
  void SetGradeRate(float bonus) { gradeBonus_ = bonus; }
  DamageData Total() const { return base + items + BuffDamageData; }
  float Attack() const;
  float PhysicalDefence() const { return Total().physicalDefence * GradeRate(); }
  float MagicalDefence() const { return Total().magicalDefence * GradeRate(); }
  float Criticality() const { return Total().criticality * GradeRate(); }

  float AttackOfItem() const { return items.attack + weapon.attack; }
  float PhysicalDefenceOfItem() const { return items.physicalDefence; }
  float MagicalDefenceOfItem() const { return items.magicalDefence; }
  float CriticalityOfItem() const { return items.criticality; }

  // Of one hit, before the weapon's spread and the critical roll.
  float GetDamage(const Damage& target, float powerRatio, float attackPower, const ConstValues& constants) const;
  // Which of the target's defences this attack meets.
  float GetDefence(const Damage& target) const;
  float GetWeaponRandomRate(Random& random) const;
  // In percent; 100 or more always hits critically.
  float GetCriticalRate(const Damage& target, const ConstValues& constants) const;

 private:
  explicit Damage(Status::DamageType playerType) : damageType_(playerType), isPlayer_(true) {}

  Status::DamageType damageType_ = Status::DamageType::Max;
  bool isPlayer_ = false;
  float gradeBonus_ = 0;
};

// What the power of a blow does against a defence. Never below 0.
float ReducedDamage(float power, float defence, float factor, float exponent);
// Whether a chance comes true: 100 always does.
bool Roll(float percent, Random& random);

struct SkillDamage {
  static float GetDamage(float damage, float powerRatio, int level, float powerRatioIncrease, float attackPower,
                         float powerIncrease);
  static float GetChargeDamage(float damage, float powerRatio, float chargePower);
};

}  // namespace Tolvane::Status

template <>
struct TypeFor<Tolvane::Status::DamageType> {
  static const Type type;
};
