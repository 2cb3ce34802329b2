#pragma once
#include "base/Random.h"
#include "battle/Forward.h"
#include "battle/ai/AITypes.h"
#include "battle/character/CharacterTypes.h"
#include "engine/Object.h"

#include <unordered_map>
#include <vector>

namespace AI {

// What one enemy has earned with an AI: in all, and by what it did.
class AIThreat {
 public:
  float Value = 1, ValueByDamage = 0, ValueByHeal = 0, ValueBySkill = 1;

  float GetValueByType(AIThreatType type) const;
  void AddThreat(float value, float threatRatio, float additionalThreat, AIThreatType type);
  void MultiplyThreat(float ratio, AIThreatType type);
  void ResetThreat(AIThreatType type);
  void CopyValues(const AIThreat& source, float ratio);
  // What buffs add is taken back as a whole.
  void AddBuffThreat(float value);
  void RestoreAddedBuffThreat();

 private:
  float* ValueOf(AIThreatType type);  // null for the total
  void ChangeAll(float by);

  float valueBuff_ = 0;
};

// Whom an AI hates how much. The worst enemy is its aggro target, until another one is worse by some margin.
class AIHateList {
 public:
  using Characters = std::vector<Ref<Character>>;
  static constexpr float NearSqrDist = 225, NearAggroTargetThreshold = 1.1f, FarAggroTargetThreshold = 1.2f;

  explicit AIHateList(Ref<Character> owner);

  const Ref<Character>& OwnerCharacter() const { return owner_; }
  const Ref<Character>& AggroTarget() const { return aggroTarget_; }
  void SetAggroTarget(const Ref<Character>& target);
  void ResetAggroTarget() { SetAggroTarget(nullptr); }
  void UpdateAggroTarget();
  void OnTaunted(const Ref<Character>& taunter, float threatCopyRatio);

  // An enemy gets its record when it is first asked for; null for anybody else.
  AIThreat* GetThreat(const Ref<Character>& target);
  const AIThreat* FindThreat(const Ref<Character>& target) const;
  void ClearThreat(AIThreatType threatType);

  // Whom to attack or to help, the first choice first. `inv` turns sorted lists round.
  Characters BuildEnemyList(bool needUpdateAggroTarget, bool inv, AIEnemyTargetSortingRule rule,
                            AIEnemyTargetArea area);
  Characters BuildAllyList(bool inv, AIAllyTargetSortingRule rule);

 private:
  bool IsEnemy(const Character& other) const;
  Characters Enemies(AIEnemyTargetArea area) const;
  Characters Allies() const;
  Characters OneOf(const Characters& characters);

  Ref<Character> owner_, aggroTarget_;
  struct Record {
    Ref<Character> target;
    AIThreat threat;
  };
  std::unordered_map<ObjectId, Record> threats_;
  Random random_;
};

}  // namespace AI
