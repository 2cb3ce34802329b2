#pragma once
#include "network/RequestTypes.h"

// Guild competitions and raids.
struct GuildBattleRequests {};
