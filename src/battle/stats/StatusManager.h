#pragma once
#include "battle/Forward.h"
#include "engine/Task.h"

#include <vector>

namespace Tolvane::Item {

// What an item or gem adds to the stats of whoever wears it.
struct ItemStat;

struct PromotionItemStat {
  std::vector<ItemStat> itemStats;
  float rate = 0;

  PromotionItemStat();
  ~PromotionItemStat();
};

}  // namespace Tolvane::Item

namespace Tolvane::Status {

class HPControl {
 public:
  int HP() const { return hp_; }
  void SetHP(int hp) { hp_ = hp; }
  int MaxHP() const { return maxHp_; }
  void SetMaxHP(int maxHp) { maxHp_ = maxHp; }
  void CloneMaxHP(HPControl& control) const { control.maxHp_ = maxHp_; }

 private:
  int hp_ = 0, maxHp_ = 0;
};

// The stats and hit points of a character.
class StatusManager {
 public:
  virtual ~StatusManager() = default;

  ::Tolvane::Status::HPControl HPControl;
  int Mana = 0, MaxMana = 0;
  float AttackSpeed = 1, MoveSpeed = 1;

  bool IsResistStun() const { return false; }
  // Goes on as long as the character is active in a battle. `owner` is where it runs.
  virtual Task UpdateMana(Ref<Component> owner);

  virtual void ClearAllItemStat() {}
  virtual void AddItemStat(const Item::ItemStat& /*stat*/) {}
  virtual void AddPromotionItemStat(const std::vector<Item::ItemStat>& /*stats*/, float /*rate*/) {}
  virtual void ApplyItemStat() {}
  virtual void SetTotalSkillLevel(int /*level*/) {}
  virtual void SetUSkillLevel(int /*level*/) {}
};

class PlayerStatusManager : public StatusManager {};
class CompanionStatusManager : public StatusManager {};

}  // namespace Tolvane::Status
