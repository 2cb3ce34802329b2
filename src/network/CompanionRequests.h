#pragma once
#include "network/RequestTypes.h"

// Companions.
struct CompanionRequests {};
