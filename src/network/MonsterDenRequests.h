#pragma once
#include "network/RequestTypes.h"

// Monster dens.
struct MonsterDenRequests {};
