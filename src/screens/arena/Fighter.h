#pragma once
#include "ui/icons/CharacterUISlot.h"
#include "ui/icons/DisplayModel.h"

namespace Database::game {
struct t_character;
}

// Somebody who fights in a duel, shown with empty hands.
class Fighter {
 public:
  explicit Fighter(Component* screen) : model_(screen) {}

  // The player's own character, or that of another player's record.
  void Show(const Ref<CharacterUISlot>& slot, const Database::game::t_character& character,
            std::shared_ptr<GameSlice::DisplayGameTables> other = {});
  void Release();

 private:
  DisplayModel model_;
};
