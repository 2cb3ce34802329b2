#pragma once
#include "network/RequestTypes.h"

// The arena challenge.
struct ChallengeRequests {};
