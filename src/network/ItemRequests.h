#pragma once
#include "network/RequestTypes.h"

// Items and equipment.
struct ItemRequests {};
