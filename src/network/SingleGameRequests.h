#pragma once
#include "network/RequestTypes.h"

// Campaign stages.
struct SingleGameRequests {};
