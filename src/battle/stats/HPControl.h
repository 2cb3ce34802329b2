#pragma once

namespace Tolvane::Status {

// A character's hit points. The maximum has three parts: its level's, its items' and its buffs'. Changing one leaves
// the hit points as they are; the next change of these holds them within the maximum.
class HPControl {
 public:
  int ExtraMaxHP = 0;  // of items
  int BuffMaxHP = 0;   // of buffs

  int HP() const { return hp_; }
  void SetHP(int hp, int most = 0);  // `most`: what a grade makes of the maximum
  int MaxHP() const;                 // of all three parts
  void SetMaxHP(int levelPart) { maxHP_ = levelPart; }
  int DefaultMaxHP() const { return defaultMaxHP_; }

  // A new maximum, and full health.
  void Init(int maxHP);
  void ResetMaxHP();
  void SetDefaultMaxHP() { maxHP_ = defaultMaxHP_; }
  void SetMaxHPWithRate(float rate);  // lowers the maximum by a fraction
  void SetHPWithRate(float rate);     // a fraction of the maximum, at least 1
  void SetInfiniteHP();
  // The parts of level and items, for another body.
  void CloneMaxHP(HPControl& other) const;

 private:
  int hp_ = 1;
  int maxHP_ = 0;         // the level's part
  int defaultMaxHP_ = 0;  // the same as it was first
};

}  // namespace Tolvane::Status
