#include "battle/ai/AIController.h"

#include "battle/character/Character.h"

namespace AI {

Ref<Character> AIController::TargetCharacter() const { return Owner ? Owner->TargetCharacter() : nullptr; }
void AIController::SetTargetCharacter(const Ref<Character>& target) {
  if (Owner) Owner->SetTargetCharacter(target);
}

// Nothing of what follows thinks yet: a character with this AI stands where it is.
void AIController::Initialize() { IsInitialized = true; }
Task AIController::SelectFirstBattlePhase(bool) { co_return; }
void AIController::ForceChangePhase(int) {}
void AIController::StartBehavior() {}
void AIController::StopBehavior() {}
Ref<Character> AIController::AggroTarget() const { return nullptr; }
void AIController::SetAggroTarget(const Ref<Character>&) {}
void AIController::AddTargetThreatToMe(const Ref<Character>&, float, float, float, AIThreatType) {}
void AIController::AddTargetBuffThreat(const Ref<Character>&, float) {}
void AIController::CopyThreat(const Ref<Character>&, const Ref<Character>&) {}
void AIController::ResetThreat(const Ref<Character>&, AIThreatType) {}
float AIController::GetThreateOfTarget(const Ref<Character>&) const { return 0; }
void AIController::NotifyTakenDamage(const Ref<Character>&, float) {}
void AIController::OnTraceStart() {}
void AIController::OnTraceEnd() {}
bool AIController::IsTracing() const { return false; }
void AIController::UpdateTargetInfo(const Ref<PlayerControlInfo>&, bool) {}
bool AIController::UpdateTraceState() { return true; }
bool AIController::UpdateFollowState() { return true; }
bool AIController::CheckDogeBoss() { return false; }
bool AIController::UpdateDodgeBoss() { return true; }
void AIController::OnControllerCollision(const Ref<SceneObject>&) {}

}  // namespace AI
