/*
 * Registers the AI's two component types, then its tasks.
 */
#include "battle/BattleTypes.h"
#include "battle/ai/AIController.h"

void RegisterAiTypes() {
  RegisterComponent<AI::AIController>();
  RegisterComponent<AI::AINavigationTarget>();
  AI::RegisterTasks();
}
