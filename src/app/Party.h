#pragma once
#include "engine/Task.h"

#include <optional>

struct PartyToPlay {
  bool isRaid = false;           // else a duel
  int players = 4;               // with whom a raid begins
  std::optional<int> seed = {};  // of this client's random numbers
};

// Goes through the rooms of a battle of several players without a touch, fights it on auto battle, and tells how it
// went. Once a second it also tells where all players stand here. Throws where the battle can't begin or doesn't end.
Task PlayParty(PartyToPlay wanted);
