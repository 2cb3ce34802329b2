/*
 * Registers nothing: the body is empty, so calling it changes nothing.
 */
#include "battle/BattleTypes.h"

void RegisterStatsTypes() {}
