#pragma once
#include "engine/Task.h"

#include <string>

// Puts the character who is signed in onto that battlefield, alone, for the player to move about. Throws where there is
// no such scene, or no character.
Task EnterScene(std::string scene);
