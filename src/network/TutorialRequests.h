#pragma once
#include "network/RequestTypes.h"

// The introduction, and choices during a battle.
struct TutorialRequests {};
