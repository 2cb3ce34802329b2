/*
 * Works out what a hit does, how strong a character counts and what its items add, with different
 * rules for monsters, players and companions. A monster's hit is normal or elemental by its
 * current damage type, a player's carries both parts and a companion's is elemental. Item records
 * wait in lists until ApplyItemStat adds them to the totals; Init has to come first, as it resets
 * totals that applying does not. The mana routine works through the same virtual methods.
 */
#include "battle/stats/StatusManager.h"

#include "base/Random.h"
#include "battle/character/Character.h"
#include "battle/stats/ConstValues.h"
#include "engine/Math.h"

#include <cmath>

namespace Tolvane::Status {

static float FloatOf(int value) { return static_cast<float>(value); }
static int Floor(float value) { return ToWhole<int>(std::floor(value)); }

void StatusManager::Init(const std::optional<Status::Damage>& damage, int maxHP, const ResistData& resist) {
  AttackSpeed = MoveSpeed = 1;
  dealsDamage_ = damage.has_value();
  // Without a record a default one takes its place, so methods that read damage_ still have
  // values; dealsDamage_ keeps the difference.
  damage_ = damage.value_or(Status::Damage());
  resist_ = resist;
  HPControl.ExtraMaxHP = 0;  // its items come again
  HPControl.Init(maxHP);
}

FinalDamage StatusManager::GetNormalDamage(const StatusManager& target, float powerRatio, float attackPower) const {
  const ConstValues& constants = CurrentConstValues();
  FinalDamage result;
  result.normalDamage = damage_.GetDamage(target.damage_, powerRatio, attackPower, constants) *
                        damage_.GetWeaponRandomRate(SharedRandom());
  result.isCritical = Roll(damage_.GetCriticalRate(target.damage_, constants), SharedRandom());
  if (result.isCritical) result.normalDamage *= constants.CRI_ATTACK_DAMAGE_INCREASE_RATIO;
  return result;
}

float StatusManager::GetElementalDamage(const StatusManager& target, float powerRatio, float attackPower) const {
  return elementalDamage_.GetDamage(target.elementalDamage_, powerRatio, attackPower, CurrentConstValues());
}

FinalDamage StatusManager::GetFinalDamage(const StatusManager& target, float powerRatio, float attackPower) {
  const DamageType type = damage_.DamageType();
  if (!dealsDamage_ || type == DamageType::Max) return {};
  // Physical and Magical must come before the elements in the enum for this comparison to hold.
  if (type <= DamageType::Magical) return GetNormalDamage(target, powerRatio, attackPower);
  // Refreshes the strong and weak elements for this attack, which GetElementalDamage compares with
  // the target's; the attack's value stays.
  elementalDamage_.SetAttackType(type);
  return {.elementalDamage = GetElementalDamage(target, powerRatio, attackPower)};
}

// The draw covers 0 to 100: a resistance of 30 succeeds from 70 up, and 100 or more always does.
bool StatusManager::IsResistStun() const { return SharedRandom().Between(0.0f, 100.0f) >= 100 - resist_.stun; }
bool StatusManager::IsResistKnockback() const {
  return SharedRandom().Between(0.0f, 100.0f) >= 100 - resist_.knockback;
}

int StatusManager::GetCombatPoint() const {
  const ConstValues& cost = CurrentConstValues();
  const Strength strength = GetStrength();
  // Each part is divided by its factor, so a larger factor makes it count less, and none may be 0.
  // The sum is rounded down once: parts of 1.6 and 1.6 give 3, not 2.
  return Floor(strength.attack / cost.BP_ATTACK_POWER_FACTOR + strength.defence / cost.BP_DEFENCE_FACTOR +
               strength.hp / cost.BP_HP_FACTOR + strength.mana / cost.BP_MANA_FACTOR +
               strength.criticality / cost.BP_CRITICAL_FACTOR + strength.resist / cost.BP_RESIST_FACTOR +
               strength.skillLevel / cost.BP_SKILL_FACTOR + strength.uSkillLevel / cost.BP_USKILL_FACTOR);
}

StatusManager::Strength StatusManager::GetStrength() const {
  Strength strength;
  strength.attack = damage_.Attack() + elementalDamage_.Attack().value;
  strength.defence = damage_.PhysicalDefence() + damage_.MagicalDefence();
  for (const ElementalData& defence : elementalDamage_.Defence()) strength.defence += defence.value;
  strength.hp = FloatOf(MaxHP());
  strength.mana = FloatOf(MaxMana());
  strength.criticality = damage_.Criticality();
  strength.resist = damage_.Total().criticalResist + resist_.knockback + resist_.stun;
  return strength;
}

// Players.

void PlayerStatusManager::SetMana(int mana) { mana_ = Clamp(mana, 0, std::max(MaxMana(), 0)); }

void PlayerStatusManager::Init(const std::optional<Status::Damage>& damage, int maxHP, const ResistData& resist) {
  StatusManager::Init(damage, maxHP, resist);
  SetMaxMana();
}

void PlayerStatusManager::SetManaInfo(int regenAmount, float regenTick) {
  manaRegenAmount_ = regenAmount;
  manaRegenTick_ = regenTick;
}

void PlayerStatusManager::SetMaxMana() {
  // Spirit includes the items' share. With spirit 20 and a factor of 5 this is 100; items adding
  // 30 directly make MaxMana() 130, and the mana is filled to that.
  maxMana_ = ToWhole<int>(FloatOf(BaseStatus().spirit) * CurrentConstValues().MANA_MAX_VALUE);
  SetMana(MaxMana());
}

FinalDamage PlayerStatusManager::GetFinalDamage(const StatusManager& target, float powerRatio, float attackPower) {
  if (!dealsDamage_) return {};
  FinalDamage result = GetNormalDamage(target, powerRatio, attackPower);
  // Added after the critical, which therefore multiplies the normal part alone.
  result.elementalDamage = GetElementalDamage(target, powerRatio, attackPower);
  return result;
}

StatusManager::Strength PlayerStatusManager::GetStrength() const {
  Strength strength = StatusManager::GetStrength();
  strength.skillLevel = FloatOf(totalSkillLevel_);
  strength.uSkillLevel = FloatOf(uSkillLevel_);
  return strength;
}

StatInfo PlayerStatusManager::GetStatInfo() const {
  return {.baseStat = baseStatus_,
          .statOfItem = extraStatus_,
          .maxHP = HPControl.DefaultMaxHP(),
          .maxHPOfItem = HPControl.ExtraMaxHP,
          .maxMana = maxMana_,
          .maxManaOfItem = extraMaxMana_,
          .manaRegenTick = manaRegenTick_,
          .manaRegenAmount = manaRegenAmount_,
          .manaRegenAmountOfItem = extraManaRegenAmount_,
          .resist = resist_,
          .damage = damage_,
          .elementalAttack = elementalDamage_.Attack(),
          .elementalDefence = elementalDamage_.Defence()};
}

void PlayerStatusManager::ResetExtraData() {
  extraStatus_.SetZero();
  extraManaRegenAmount_ = extraMaxMana_ = 0;
  HPControl.ResetMaxHP();
}

void PlayerStatusManager::ApplyItemStat() {
  ResetExtraData();
  elementalDamage_.Clear();
  // The loop has to finish first, because damage, hit points and mana below are derived from
  // attributes that include the items'. HPControl.Init also fills the hit points to a maximum
  // containing the ExtraMaxHP just summed.
  for (const Item::ItemStat& item : itemStats_) CalcItemStat(item);
  const ConstValues& constants = CurrentConstValues();
  damage_.Init(BaseStatus(), constants);
  HPControl.Init(ToWhole<int>(FloatOf(BaseStatus().life) * constants.PC_HP));
  SetMaxMana();
}

void PlayerStatusManager::CalcItemStat(const Item::ItemStat& item) {
  extraStatus_ = extraStatus_ + item.baseStatus;
  damage_.weapon = damage_.weapon + item.attack;
  damage_.items = damage_.items + item.damageData;
  resist_ = resist_ + item.resist;
  HPControl.ExtraMaxHP += item.maxHP;
  extraMaxMana_ += item.maxMana;
  extraManaRegenAmount_ += item.manaRegenAmount;
  elementalDamage_.Add(item.elementalAttack, item.elementalDefences);
}

// Companions.

int CompanionStatusManager::MaxHP() const {
  // The grade multiplies the level's and items' parts, and buffs are added unscaled: 1000 and 200
  // at a rate of 1.5 with a buff of 50 make 1850.
  return Floor(FloatOf(HPControl.DefaultMaxHP() + HPControl.ExtraMaxHP) * damage_.GradeRate()) + HPControl.BuffMaxHP;
}

FinalDamage CompanionStatusManager::GetFinalDamage(const StatusManager& target, float powerRatio, float attackPower) {
  return {.elementalDamage = GetElementalDamage(target, powerRatio, attackPower)};
}

StatusManager::Strength CompanionStatusManager::GetStrength() const {
  Strength strength = StatusManager::GetStrength();
  // Replaces the sum of normal and elemental attack, since a companion's hits use the elemental
  // one alone.
  strength.attack = elementalDamage_.Attack().value;
  strength.skillLevel = FloatOf(totalSkillLevel_);
  return strength;
}

StatInfo CompanionStatusManager::GetStatInfo() const {
  StatInfo info{.maxHP = Floor(FloatOf(HPControl.DefaultMaxHP()) * damage_.GradeRate()),
                .maxHPOfItem = HPControl.ExtraMaxHP,
                .resist = resist_,
                .damage = damage_,
                .elementalAttack = elementalDamage_.Attack()};
  for (const ElementalData& defence : elementalDamage_.Defence()) {
    info.elementalDefence.push_back(defence * elementalDamage_.GradeRate());
  }
  return info;
}

void CompanionStatusManager::AddPromotionItemStat(std::vector<Item::ItemStat> itemStats, float rate) {
  promotionItemStats_.push_back({std::move(itemStats), rate});
}

void CompanionStatusManager::ClearAllItemStat() {
  promotionItemStats_.clear();
  itemStats_.clear();
}

void CompanionStatusManager::ApplyItemStat() {
  // Order matters, as each rate also multiplies what earlier promotions gave. Item hit points of
  // 100 at rate 0.5 make 150; a second promotion adding 50 at rate 0.25 makes 250. The ordinary
  // items come after and stay unscaled.
  for (const Item::PromotionItemStat& promotion : promotionItemStats_) {
    for (const Item::ItemStat& item : promotion.itemStats) CalcItemStat(item);
    CalcItemStatRate(promotion.rate + 1);
  }
  for (const Item::ItemStat& item : itemStats_) CalcItemStat(item);
  // MaxHP() includes the grade; SetHP passes it on as a bound, as HPControl's own sum lacks it.
  SetHP(MaxHP());
}

void CompanionStatusManager::CalcItemStat(const Item::ItemStat& item) {
  damage_.items = damage_.items + item.damageData;
  HPControl.ExtraMaxHP += item.maxHP;
  elementalDamage_.Add(item.elementalAttack, item.elementalDefences);
}

void CompanionStatusManager::CalcItemStatRate(float rate) {
  damage_.items = damage_.items * rate;
  // Rounds up, so 101 at a rate of 1.5 becomes 152. Elemental values are not scaled.
  HPControl.ExtraMaxHP = ToWhole<int>(std::ceil(FloatOf(HPControl.ExtraMaxHP) * rate));
}

// The character may get another manager meanwhile, with another body.
Task UpdateMana(Ref<Character> character) {
  while (character) {
    // Monsters and companions return no tick, which ends the routine.
    const std::optional<float> tick = character->StatusManager->ManaRegenTick();
    if (!tick) co_return;
    co_await Seconds(*tick);
    // The character may be gone after the wait, so it is checked again before its manager is read.
    if (!character) co_return;
    StatusManager& status = *character->StatusManager;
    status.SetMana(status.Mana() + status.ManaRegenAmount());
  }
}

}  // namespace Tolvane::Status
