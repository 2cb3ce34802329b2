/*
 * Passes changes of threat on to the hate list that holds them. Threat that others earn with this
 * AI goes straight to its own list, while threat that Owner earns elsewhere goes through HatersOf
 * to the controllers that hate the given target, each of which books it by AddTargetThreatToMe.
 * Resets and taunts also set the remaining taunt time, which has to agree with the aggro target.
 */
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"

// What characters earn with this AI, and its own character with others. Without a hate list nothing counts.

namespace AI {

void AIController::SetAggroTarget(const Ref<Character>& target) {
  if (hateList_) hateList_->SetAggroTarget(target);
}

float AIController::GetDistanceFromAggroTarget(const AIController& controller) {
  const Ref<Character> target = controller.AggroTarget();
  // The 0 for a missing target cannot be told from standing right on it, so callers who care must
  // ask for the target themselves.
  return target ? Distance(target->Host()->Position(), controller.Host()->Position()) : 0;
}

void AIController::AddTargetThreatToMe(const Ref<Character>& target, float value, float threatRatio,
                                       float additionalThreat, AIThreatType type) {
  if (AIThreat* threat = hateList_ ? hateList_->GetThreat(target) : nullptr) {
    threat->AddThreat(value, threatRatio, additionalThreat, type);
  }
}

void AIController::AddTargetBuffThreat(const Ref<Character>& target, float value) {
  if (AIThreat* threat = hateList_ ? hateList_->GetThreat(target) : nullptr) threat->AddBuffThreat(value);
}

void AIController::RestoreAddTargetBuffThreat(const Ref<Character>& target) {
  if (AIThreat* threat = hateList_ ? hateList_->GetThreat(target) : nullptr) threat->RestoreAddedBuffThreat();
}

void AIController::MultiplyThreat(const Ref<Character>& target, float ratio, AIThreatType type) {
  if (AIThreat* threat = hateList_ ? hateList_->GetThreat(target) : nullptr) threat->MultiplyThreat(ratio, type);
}

void AIController::CopyThreat(const Ref<Character>& source, const Ref<Character>& target) {
  if (!hateList_ || !hateList_->GetThreat(target)) return;
  if (const AIThreat* from = hateList_->GetThreat(source)) {
    // Taken by value before the list is asked again, so the values hold whatever that second
    // lookup does, and also when source and target are the same.
    const AIThreat copied = *from;
    hateList_->GetThreat(target)->CopyValues(copied, 1);
  }
}

bool AIController::ContainsThreatTarget(const Ref<Character>& target) const {
  return hateList_ && hateList_->FindThreat(target);
}

float AIController::GetThreateOfTarget(const Ref<Character>& target) const {
  const AIThreat* threat = hateList_ ? hateList_->FindThreat(target) : nullptr;
  // A stranger counts as 0, so totals can be compared without asking first whether an entry
  // exists.
  return threat ? threat->Value : 0;
}

// The other AIs that hate the target.
static std::vector<Ref<AIController>> HatersOf(const Ref<Character>& target) {
  std::vector<Ref<AIController>> haters;
  const IngameManager* battle = Level::IngameManager();
  if (!battle || !target) return haters;
  for (const Ref<Character>& other : battle->AllCharacters()) {
    // Skips the target's own team and whoever has no AI, since only a controller has a hate list
    // to ask.
    if (!other || other->characterTeam == target->characterTeam || !other->AiController) continue;
    if (other->AiController->ContainsThreatTarget(target)) haters.push_back(other->AiController);
  }
  return haters;
}

void AIController::AddMyThreatToEnemyOfTarget(const Ref<Character>& target, float value, float threatRatio,
                                              float additionalThreat, AIThreatType type) {
  // Each hater books the full value, unlike in ShareMyThreatToEnemyOfTarget.
  for (const auto& hater : HatersOf(target)) {
    hater->AddTargetThreatToMe(Owner, value, threatRatio, additionalThreat, type);
  }
}

void AIController::ShareMyThreatToEnemyOfTarget(const Ref<Character>& target, float value, float threatRatio,
                                                float additionalThreat, AIThreatType type) {
  const auto haters = HatersOf(target);
  for (const auto& hater : haters) {
    // Only the value is split: 90 among 3 haters gives 30 each, while the ratio and the additional
    // threat go to each one whole. With no haters the loop does not run, so nothing is divided by
    // zero.
    hater->AddTargetThreatToMe(Owner, value / static_cast<float>(haters.size()), threatRatio, additionalThreat, type);
  }
}

void AIController::ResetThreat(AIThreatType threatType) {
  if (!hateList_) return;
  hateList_->ClearThreat(threatType);
  // The taunt has to end before the aggro target is chosen anew from the cleared threat.
  remainTauntedTime_ = 0;
  hateList_->UpdateAggroTarget();
}

void AIController::ResetThreat(const Ref<Character>& character, AIThreatType threatType) {
  // False without a hate list too, which is why the list is used below without another test.
  if (!ContainsThreatTarget(character)) return;
  hateList_->GetThreat(character)->ResetThreat(threatType);
  // Losing the threat of anyone else leaves a running taunt and the aggro target alone.
  if (character != hateList_->AggroTarget()) return;
  remainTauntedTime_ = 0;
  hateList_->UpdateAggroTarget();
}

void AIController::ClearAggroTargetThreat() {
  if (AIThreat* threat = hateList_ ? hateList_->GetThreat(hateList_->AggroTarget()) : nullptr) {
    // Clears the entry only; the aggro target is not chosen anew here.
    threat->ResetThreat(AIThreatType::All);
  }
}

void AIController::OnTaunted(const Ref<Character>& taunter, float threatCopyRatio, float minTauntTime) {
  if (!hateList_) return;
  if (IsTaunted() && hateList_->AggroTarget() == taunter) {
    // A repeated taunt by the same character can only lengthen the time: with 3 seconds left, a
    // new 2 changes nothing. A taunt by someone else replaces the time, even with a shorter one.
    remainTauntedTime_ = std::max(remainTauntedTime_, minTauntTime);
    return;
  }
  remainTauntedTime_ = minTauntTime;
  hateList_->OnTaunted(taunter, threatCopyRatio);
  // While event commands of the pattern are still running, the taunt is recorded but the decision
  // is not taken anew from here.
  if (IsPatternEventCommandsFinished()) ReevaluateUpdate();
}

}  // namespace AI
