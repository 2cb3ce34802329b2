#pragma once

namespace Database::game {
struct GameTables;
struct t_tutorial_item;
}  // namespace Database::game

// The group of steps that leads the player through pages, now or with the next notices; null when he knows them all.
const Database::game::t_tutorial_item* FindTutorial(const Database::game::GameTables& player);
