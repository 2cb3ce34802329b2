#pragma once
#include "ui/icons/CharacterExpGauge.h"

#include <memory>
#include <vector>

namespace Database::game {
struct GameTables;
}

// What the player's character and its party have learned since then. Gauges without anybody are hidden.
void ShowGains(const std::vector<Ref<CharacterExpGauge>>& gauges, const Database::game::GameTables& before);
