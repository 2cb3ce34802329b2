#pragma once
#include "network/RequestTypes.h"

// Dual and team matches.
struct MatchRequests {};
