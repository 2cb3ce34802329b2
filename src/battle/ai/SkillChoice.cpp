/*
 * Lists the attacks and skills that the current battle phase offers, lets the dice table pick one,
 * and carries it out. SelectSkill leaves its pick in the table's SkillDiceItem, and ExecuteSkill
 * turns it into an attack or a skill once the character stands rightly. OnSkillStart reads the
 * same item to set up the hit ceremony, and OnSkillEnd empties it, so a new pick is needed before
 * the next ExecuteSkill can succeed. UpdateComboAttack separately decides whether a running combo
 * may go on.
 */
#include "base/Random.h"
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "core/Global.h"

// What the character does next, and the doing of it.

namespace AI {

// The pointers lead into the phase's own attacks, so they must not be kept beyond the life of that
// list. No phase or no fighter gives an empty list.
std::vector<PhaseAttack*> AIController::GetAvailablePhaseAttacks() const {
  std::vector<PhaseAttack*> available;
  if (!CurrentBattlePhase || !HasFighter()) return available;
  for (PhaseAttack& attack : CurrentBattlePhase->phaseAttacks) {
    if (attack.choiceWeight > 0 && attack.Attack && Owner->Battle->IsEnableAttack(attack.Attack)) {
      available.push_back(&attack);
    }
  }
  return available;
}

std::vector<PhaseSkill*> AIController::GetAvailablePhaseSkills(AISkillTypeBitFlag validSkillTypeBitFlags) const {
  std::vector<PhaseSkill*> available;
  if (!CurrentBattlePhase || !HasFighter()) return available;
  // The mask is narrowed once, before the loop, because its conditions depend on the battle and
  // not on the single skill.
  const AISkillTypeBitFlag valid = ApplySkillTypeCondition(validSkillTypeBitFlags);
  for (PhaseSkill& skill : CurrentBattlePhase->phaseSkills) {
    // HasUsedSkill is set by ExecuteSkill for one-time skills, which keeps them out of later
    // choices.
    if (skill.choiceWeight > 0 && skill.Skill && !skill.HasUsedSkill && (valid & BitOf(skill.SkillAttributeType())) &&
        Owner->Battle->IsEnableUseSkill(skill.Skill)) {
      available.push_back(&skill);
    }
  }
  return available;
}

// Nobody heals a healthy team, or taunts whom it already has.
AISkillTypeBitFlag AIController::ApplySkillTypeCondition(AISkillTypeBitFlag valid) const {
  const IngameManager* battle = Level::IngameManager();
  if (!Global::IsInGame() || !battle || !Owner) return valid;
  // Starts at full health, so a team with nobody to count is taken as healthy and loses Heal.
  float lowest = 1;
  for (const Ref<Character>& other : battle->AllCharacters()) {
    // Skipping those without maximum health also keeps the division below from dividing by zero.
    if (!other || other->characterTeam != Owner->characterTeam || other->Battle->MaxHealthPoint() <= 0) continue;
    lowest = std::min(
        lowest, static_cast<float>(other->Battle->HealthPoint()) / static_cast<float>(other->Battle->MaxHealthPoint()));
  }
  // The weakest member decides: at 850 of 1000 points the ratio is 0.85 and Heal is dropped, at
  // 700 it is 0.7 and Heal stays.
  if (lowest > 0.8f) valid &= ~BitOf(AIUseSkillType::Heal);
  const Ref<Character> target = TargetCharacter();
  if (target && target->TargetCharacter() == Owner) valid &= ~BitOf(AIUseSkillType::Taunt);
  return valid;
}

bool AIController::IsAnyCurrentPhaseSkillReadyToUse() const {
  return currentPattern_ && !GetAvailablePhaseSkills(currentPattern_->SkillTypeBitFlags()).empty();
}

void AIController::SelectSkill() {
  if (!skillDiceTable_ || !currentPattern_) return;
  skillDiceTable_->SelectSkill(currentPattern_->SkillTypeBitFlags(), currentPattern_->SkillTypeWeights);
  // Only a skill meant for allies needs another target; otherwise the enemy already targeted
  // stays.
  if (!skillDiceTable_->SkillDiceItem || skillDiceTable_->SkillTargetType != AISkillTargetType::Ally || !hateList_) {
    return;
  }
  const auto allies =
      hateList_->BuildAllyList(currentPattern_->InvAllyTargetSortingRule, currentPattern_->AllyTargetSortingRule);
  // This replaces the character's ordinary target with a friend. FindTarget notices the shared
  // team later and lets go of it.
  SetTargetCharacter(skillDiceTable_->SelectTarget(allies, currentPattern_->TargetWeights, true));
}

// Monsters and bots strike only where the attack can reach; who is played by the AI for its player always does.
bool AIController::IsInPlaceToStrike() const {
  // Owner, its Battle and the dice table are used here without a test, so they must exist before
  // the call, as ExecuteSkill makes sure.
  const auto attack = skillDiceTable_->ChosenAttack();
  const auto skill = skillDiceTable_->ChosenSkill();
  const bool isFree = (currentPattern_ && currentPattern_->NoTracing) || Owner->Battle->IsBlindState ||
                      (attack && attack->noTracing) || (skill && skill->noTracing) ||
                      (Owner->characterClass != CharacterClass::Monster && !Owner->isBot);
  if (isFree || TargetCharacter() == Owner) return true;
  const Band band = ValidBand();
  // When the tracing minimum is not below the maximum there is no band to keep to, and any
  // distance will do.
  const bool isInRange = (currentPattern_ && currentPattern_->RotationOnly) ||
                         tracingValidMinDistance_ >= tracingValidMaxDistance_ ||
                         (TargetDistance() <= band.max && TargetDistance() >= band.min);
  // A tracing angle beyond 180 either way lifts the demand to face the target. Otherwise the
  // target must be within 60 degrees to either side: at -45 the strike goes ahead, at -75 it does
  // not.
  return isInRange && (std::abs(tracingAttackDirAngle_) > 180 || std::abs(TargetAngle()) <= 60);
}

bool AIController::ExecuteSkill() {
  if (!skillDiceTable_ || !skillDiceTable_->SkillDiceItem || !HasFighter() || !TargetCharacter()) return false;
  // Measures distance, angle and direction anew, since the test below and UseSkill both depend on
  // them. A blind character keeps its old values.
  UpdateTargetInfo(nullptr, false);
  if (!IsInPlaceToStrike()) return false;
  const int mana = Owner->Battle->Mana();
  // Works on a copy, so the lines after the attack or skill can still read the choice even if the
  // table's item is reset meanwhile.
  const SkillDiceItem item = *skillDiceTable_->SkillDiceItem;
  if (item.PhaseAttack && item.PhaseAttack->Attack) {
    Owner->Battle->RunAttack(item.PhaseAttack->attackTriggerName, false);
  } else if (item.PhaseSkill && item.PhaseSkill->Skill) {
    if (!Owner->Battle->IsEnableUseSkill(item.PhaseSkill->Skill)) return false;  // it was hit since it chose
    Owner->Battle->UseSkill(item.PhaseSkill->Skill, TargetDirection(), false);
    if (item.PhaseSkill->isOneTimeSkill()) item.PhaseSkill->HasUsedSkill = true;
  } else {
    // Leaving early, here or above, skips the bookkeeping below, so the pattern counts only what
    // was really started.
    return false;
  }
  lastTriggerExecuted_ = skillDiceTable_->PrevTrigger =
      item.PhaseAttack ? item.PhaseAttack->attackTriggerName : item.PhaseSkill->skillTriggerName;
  ++PatternSkillCount;
  // The cost is what went missing: 100 mana before and 70 after adds 30. A gain in mana adds
  // nothing.
  energyPointsUsed_ += std::max(0, mana - Owner->Battle->Mana());
  return true;
}

static constexpr std::int32_t kNeedsCeremony = NameHash("IsNeedHitCeremony"), kCeremony = NameHash("HitCeremonyAniID");

void AIController::OnSkillStart(bool isCeremonyNeeded) {
  if (!isCeremonyNeeded || !skillDiceTable_ || !skillDiceTable_->SkillDiceItem || !HasFighter()) return;
  const auto attack = skillDiceTable_->ChosenAttack();
  const auto skill = skillDiceTable_->ChosenSkill();
  // An attack goes before a skill, and a negative id in either asks for a random motion.
  int id = attack ? attack->hitCeremonyAniID : skill ? skill->hitCeremonyAniID : -1;
  if (id < 0 && (attack || skill)) id = SharedRandom().Between(0, Owner->Battle->CeremonyMotionCount);
  Owner->Animation->SetAnimatorBool(kNeedsCeremony, true, false);
  Owner->Animation->SetAnimatorFloat(kCeremony, static_cast<float>(id), true);
}

// The item must be emptied last, as the condition for switching the ceremony off still reads it.
// It is emptied even when no ceremony was asked for.
void AIController::OnSkillEnd(bool isCeremonyNeeded) {
  if (skillDiceTable_) {
    if (isCeremonyNeeded && skillDiceTable_->SkillDiceItem && HasFighter()) {
      Owner->Animation->SetAnimatorBool(kNeedsCeremony, false, false);
    }
    skillDiceTable_->SkillDiceItem.reset();
  }
  if (isRunLoopExecuting_ && HasFighter()) EndRunLoop();
}

// A combo goes on while the character dashes freely, or while its next stroke will reach the target.
void AIController::UpdateComboAttack() {
  if (!HasFighter()) return;
  const std::shared_ptr<Attack> combo = Owner->Battle->CurrentComboAttack();
  if (!combo) return;
  const bool hasTarget = TargetCharacter() != nullptr;
  if (hasTarget && Owner->Movement->IsDashState() && !Owner->Movement->IsCollidingOnSide()) return;
  if (hasTarget && IsSkillExecuting()) {
    const std::string& next = combo->Info->comboCancelCheckAttackInfoName;
    // A final stroke, or one that names no successor, has no next attack to look up, and the combo
    // is then left to run out uncancelled.
    const auto attack = combo->Info->isComboFinalAttack || next.empty() ? nullptr : Owner->Battle->FindAttack(next);
    if (!attack) return;
    // Measures again, as both characters may have moved since the last update.
    SetTargetDistance();
    // Reach grows with the character: a reach of 2 at scale 1.5 covers 3, so a target at 2.8 keeps
    // the combo going and one at 3.2 ends it.
    if (TargetDistance() <= attack->Info->validMaxDistance() * Owner->ScaleFactor()) return;
  }
  // Also reached when there is no target or no skill is executing.
  Owner->Battle->CancelComboAttack(combo->Info->Trigger.name);
}

void AIController::StopAllAttacks() {
  if (!HasFighter()) return;
  Owner->Battle->StopAttack(Owner->Battle->MeleeAttackTriggerName);
  Owner->Battle->StopAttack(Owner->Battle->RangeAttackTriggerName);
}

}  // namespace AI
