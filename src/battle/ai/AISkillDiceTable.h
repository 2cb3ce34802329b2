#pragma once
#include "base/Random.h"
#include "battle/ai/BattlePhase.h"

#include <array>

namespace AI {

// What was chosen: a skill or an attack of the phase.
struct SkillDiceItem {
  AI::PhaseSkill* PhaseSkill = nullptr;
  AI::PhaseAttack* PhaseAttack = nullptr;
  std::shared_ptr<BattlePhase> phase;  // keeps them
};

// Chooses by weighted chance what an AI does next, and to whom.
class AISkillDiceTable {
 public:
  using Characters = std::vector<Ref<Character>>;

  explicit AISkillDiceTable(Ref<Character> owner);

  const Ref<Character>& OwnerCharacter() const { return owner_; }
  std::optional<AI::SkillDiceItem> SkillDiceItem;  // of the last roll, until it has been done
  AISkillTargetType SkillTargetType = AISkillTargetType::Ally;
  Ref<Character> SkillTarget;  // of the last roll for an ally
  std::string PrevTrigger;     // it isn't chosen twice in a row while there is something else

  // The trigger of what was chosen; "None" without.
  std::string ChosenTrigger() const;
  std::shared_ptr<SkillInfo> ChosenSkill() const;
  std::shared_ptr<AttackInfo> ChosenAttack() const;

  void SelectSkill(AISkillTypeBitFlag validSkillTypeBitFlags, const std::vector<float>& skillTypeWeights);
  Ref<Character> SelectTarget(const Characters& targets, const std::vector<float>& targetWeights, bool useSkillWeights);
  static Ref<Character> GetTargetByCrossHair();

 private:
  Ref<Character> SelectTargetByPlayer(const Ref<Character>& currentTarget, const Characters& targets) const;

  Ref<Character> owner_;
  Random skillRandom_, targetRandom_;
};

}  // namespace AI
