#pragma once
#include "network/RequestTypes.h"

// Shops and events.
struct ShopRequests {};
