#pragma once
#include "base/Random.h"
#include "protocol/PlayerState.h"

// What rivals say in the public room, so that nobody is alone there. Empty is nothing.
std::string RivalLine(const Database::game::GameTables& rival, Random& random);
std::string RivalAnswer(const Database::game::GameTables& rival, const std::string& whisper, Random& random);
