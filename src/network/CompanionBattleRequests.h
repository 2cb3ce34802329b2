#pragma once
#include "network/RequestTypes.h"

// The companion league.
struct CompanionBattleRequests {};
