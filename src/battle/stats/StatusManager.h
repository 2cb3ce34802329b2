#pragma once
#include "battle/Forward.h"
#include "battle/stats/HPControl.h"
#include "battle/stats/ItemStat.h"
#include "engine/Task.h"

#include <optional>
#include <vector>

namespace Tolvane::Status {

// What panels show of a character's strength.
struct StatInfo {
  Status::BaseStatus baseStat{}, statOfItem{};
  int maxHP = 0, maxHPOfItem = 0;
  int maxMana = 0, maxManaOfItem = 0;
  float manaRegenTick = 0, manaRegenTickOfItem = 0;  // seconds
  int manaRegenAmount = 0, manaRegenAmountOfItem = 0;
  ResistData resist{};
  Status::Damage damage{};
  ElementalAttack elementalAttack{};
  std::vector<ElementalData> elementalDefence{};
};

// The combat numbers of one character. `StatusFactory` fills it from the tables; then come its items: clear, add each,
// apply once. This one is a monster's.
class StatusManager {
 public:
  float AttackSpeed = 1, MoveSpeed = 1;  // factors; buffs change them
  Status::HPControl HPControl;

  virtual ~StatusManager() = default;

  int HP() const { return HPControl.HP(); }
  void SetHP(int hp) { HPControl.SetHP(hp, MaxHP()); }
  virtual int MaxHP() const { return HPControl.MaxHP(); }
  // As another client has it: what differs counts as that of buffs.
  void SetWholeMaxHP(int maxHP) { HPControl.BuffMaxHP += maxHP - MaxHP(); }
  virtual int MaxMana() const { return 0; }
  virtual int Mana() const { return 0; }
  virtual void SetMana(int /*mana*/) {}
  virtual Status::BaseStatus BaseStatus() const { return {}; }

  Status::Damage& Damage() { return damage_; }
  const Status::Damage& Damage() const { return damage_; }
  DamageData& BuffDamagData() { return damage_.BuffDamageData; }
  const ResistData& Resist() const { return resist_; }
  Status::ElementalDamage& ElementalDamage() { return elementalDamage_; }
  const Status::ElementalDamage& ElementalDamage() const { return elementalDamage_; }
  void SetElemantalDamage(Status::ElementalDamage elementalDamage) { elementalDamage_ = std::move(elementalDamage); }

  // Without a damage record the character deals no damage.
  virtual void Init(const std::optional<Status::Damage>& damage, int maxHP, const ResistData& resist);

  // What one hit of this character does to the target, by an attack's power. For monsters the kind of the attack
  // counts, which is to be set before: Damage().SetDamageType(...).
  virtual FinalDamage GetFinalDamage(const StatusManager& target, float powerRatio, float attackPower);
  // Rolls.
  bool IsResistStun() const;
  bool IsResistKnockback() const;

  virtual StatInfo GetStatInfo() const { return {}; }
  int GetCombatPoint() const;

  virtual void AddPromotionItemStat(std::vector<Item::ItemStat> /*itemStats*/, float /*rate*/) {}
  virtual void AddItemStat(Item::ItemStat /*itemStat*/) {}
  virtual void ClearAllItemStat() {}
  virtual void ApplyItemStat() {}
  // For the combat point: the levels of all ordinary skills together, and of the ultra skill.
  virtual void SetTotalSkillLevel(int /*totalLevel*/) {}
  virtual void SetUSkillLevel(int /*uSkillLevel*/) {}

  // Seconds between two gains of mana, and how much; none for whoever has no mana.
  virtual std::optional<float> ManaRegenTick() const { return std::nullopt; }
  virtual int ManaRegenAmount() const { return 0; }

 protected:
  // What goes into the combat point.
  struct Strength {
    float attack = 0, defence = 0, hp = 0, mana = 0, criticality = 0, resist = 0, skillLevel = 0, uSkillLevel = 0;
  };
  virtual Strength GetStrength() const;
  FinalDamage GetNormalDamage(const StatusManager& target, float powerRatio, float attackPower) const;
  float GetElementalDamage(const StatusManager& target, float powerRatio, float attackPower) const;

  Status::Damage damage_;
  bool dealsDamage_ = true;
  ResistData resist_;
  Status::ElementalDamage elementalDamage_;
};

class PlayerStatusManager : public StatusManager {
 public:
  PlayerStatusManager() { elementalDamage_ = Status::ElementalDamage::PlayerElementalDamage(); }

  int MaxMana() const override { return maxMana_ + extraMaxMana_; }
  int Mana() const override { return mana_; }
  void SetMana(int mana) override;
  Status::BaseStatus BaseStatus() const override { return baseStatus_ + extraStatus_; }

  // The attributes are to be set first: mana follows from them.
  void Init(const std::optional<Status::Damage>& damage, int maxHP, const ResistData& resist) override;
  void SetBaseStatus(const Status::BaseStatus& baseStatus) { baseStatus_ = baseStatus; }
  void SetManaInfo(int regenAmount, float regenTick);
  void SetTotalSkillLevel(int totalLevel) override { totalSkillLevel_ = totalLevel; }
  void SetUSkillLevel(int uSkillLevel) override { uSkillLevel_ = uSkillLevel; }

  FinalDamage GetFinalDamage(const StatusManager& target, float powerRatio, float attackPower) override;
  StatInfo GetStatInfo() const override;

  void AddItemStat(Item::ItemStat itemStat) override { itemStats_.push_back(std::move(itemStat)); }
  void ClearAllItemStat() override { itemStats_.clear(); }
  void ApplyItemStat() override;

  std::optional<float> ManaRegenTick() const override { return manaRegenTick_; }
  int ManaRegenAmount() const override { return manaRegenAmount_ + extraManaRegenAmount_; }

 private:
  Strength GetStrength() const override;
  void SetMaxMana();
  void ResetExtraData();
  void CalcItemStat(const Item::ItemStat& item);

  Status::BaseStatus baseStatus_, extraStatus_;  // of its level, of its items
  std::vector<Item::ItemStat> itemStats_;
  int manaRegenAmount_ = 0, extraManaRegenAmount_ = 0;
  float manaRegenTick_ = 0;
  int mana_ = 0, maxMana_ = 0, extraMaxMana_ = 0;
  int totalSkillLevel_ = 3, uSkillLevel_ = 0;
};

// Its blows are all of its element.
class CompanionStatusManager : public StatusManager {
 public:
  int MaxHP() const override;
  void SetTotalSkillLevel(int totalLevel) override { totalSkillLevel_ = totalLevel; }

  FinalDamage GetFinalDamage(const StatusManager& target, float powerRatio, float attackPower) override;
  StatInfo GetStatInfo() const override;

  void AddPromotionItemStat(std::vector<Item::ItemStat> itemStats, float rate) override;
  void AddItemStat(Item::ItemStat itemStat) override { itemStats_.push_back(std::move(itemStat)); }
  void ClearAllItemStat() override;
  void ApplyItemStat() override;

 private:
  Strength GetStrength() const override;
  void CalcItemStat(const Item::ItemStat& item);
  void CalcItemStatRate(float rate);

  std::vector<Item::ItemStat> itemStats_;
  std::vector<Item::PromotionItemStat> promotionItemStats_;
  int totalSkillLevel_ = 1;
};

// A routine for a character to start on itself whenever it is enabled in a battle: its mana grows as long as it runs.
Task UpdateMana(Ref<Character> character);

}  // namespace Tolvane::Status
