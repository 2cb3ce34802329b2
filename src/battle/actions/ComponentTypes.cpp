/*
 * Registers ArrowLine, the one component type that this function adds.
 */
#include "battle/BattleTypes.h"
#include "battle/actions/ArrowLine.h"

void RegisterActionsTypes() { RegisterComponent<ArrowLine>(); }
