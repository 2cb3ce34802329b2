#pragma once
#include "engine/Event.h"

// The panel on which the player makes a character for an empty slot of the selection page.
struct CharacterMaking {
  virtual ~CharacterMaking() = default;
  // Opens it for that character. `showCharacter` has the page show another one; `finished` gives the screen back, with
  // the character whose slot is to be chosen: a new one, or the one that was shown.
  virtual void Set(int characterid, Callback<int> showCharacter, Callback<int> finished) = 0;
  virtual void Init() = 0;  // another character is shown now
};
