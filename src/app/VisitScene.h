#pragma once
#include "engine/Task.h"

#include <string>

// Loads a battlefield and puts the player's character into it, under the player's control, with one opponent. The
// character must be signed in.
Task VisitScene(std::string name);
