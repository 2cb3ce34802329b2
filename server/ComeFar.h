#pragma once
#include "server/Player.h"

// Gives a new character what one has who has played for some weeks: for tests, sample pictures and random play.
void ComeFar(Player& player);
// Only this of it: level 20, and all stages up to that one won.
void WinStages(Player& player, int last);

// The same, equipped and accompanied for the hardest raid.
void BeReadyForRaids(Player& player);

// What a family adds to that stands in its file of rules: `const AddLateState late(KnowAllCompanions);`. No other
// family's part is certain to be there before.
struct AddLateState {
  explicit AddLateState(void (*add)(Player&));
};
