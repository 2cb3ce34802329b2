#pragma once
#include "network/RequestTypes.h"

// What the smith makes and improves.
struct SmithyRequests {};
