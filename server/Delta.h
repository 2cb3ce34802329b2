#pragma once
#include "protocol/PlayerState.h"

// What a server answers with: the change that turns the first state into the second where it is merged. Both states are
// arranged.
std::shared_ptr<Database::game::GameTables> ChangesBetween(const Database::game::GameTables& before,
                                                           const Database::game::GameTables& after);
