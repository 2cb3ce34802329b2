#pragma once
#include "network/RequestTypes.h"

// Party raids.
struct PartyRaidRequests {};
