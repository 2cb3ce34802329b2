#pragma once
#include "network/RequestTypes.h"

// Daily dungeons.
struct DailyDungeonRequests {};
