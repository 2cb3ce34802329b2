#pragma once
#include "network/RequestTypes.h"

// The mine.
struct MineAttackRequests {};
