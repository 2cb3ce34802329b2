#pragma once
#include "engine/Task.h"

#include <memory>
#include <optional>

struct StageToPlay {
  int stage = 0;
  std::optional<int> seed;  // of its random numbers
};

// Lets the player who is signed in fight a stage of the campaign on auto battle, and tells how it went. Who fights is
// up to `IngameTestManagerSetting`; nobody is below the level that the stage asks for, and the player wears what he
// would have by then. `isFighting` is set once nothing is waited for any more, so that frames may follow each other at
// once. Throws where the battle can't begin or doesn't end.
Task PlayStage(StageToPlay wanted, std::shared_ptr<bool> isFighting);
