#pragma once
#include "network/RequestTypes.h"

// Quests, missions, achievements, rewards, marks of new things and the shared storage.
struct QuestRequests {};
