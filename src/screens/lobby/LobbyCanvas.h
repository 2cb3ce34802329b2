#pragma once
#include "battle/Forward.h"
#include "engine/Task.h"
#include "engine/graphics/Camera.h"
#include "ui/icons/CharacterUISlot.h"

#include <array>

// Shows its first object by day and its second one by night. It changes with the next entry to the scene only.
class DayOrNight : public Component {
 public:
  void OnCreated() override;
};

// The lobby at one time of the day: what is lit then, and where the player's party stands.
class LobbyCanvas : public Component {
 public:
  std::vector<Ref<CharacterUISlot>> CharacterUISlots;  // the player's character, then its companions
  std::string scenery;                                 // a part of the scene that is shown at this time
  std::array<Ref<Character>, 4> characters;            // who stands in the slots; the character manager's

  // Shows it and places the party, one after the other.
  Task Set();
  void ClearCharacters() { characters = {}; }
  void DeActive();
  Ref<Camera> GetCamera() const { return Camera::Main(); }

  void OnDestroyed() override { ClearCharacters(); }
  static ComponentParts Parts();

 private:
  void ShowScenery(bool isShown) const;
  Task Place(std::size_t place, int characterId, int level);
};
