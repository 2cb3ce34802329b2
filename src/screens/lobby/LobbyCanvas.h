#pragma once
#include "battle/Forward.h"
#include "core/EventHanlder.h"
#include "engine/Task.h"
#include "engine/graphics/Camera.h"
#include "ui/icons/CharacterUISlot.h"

#include <array>

// Shows its first object by day and its second one by night. It changes with the next entry to the scene only.
class DayOrNight : public Component {
 public:
  void OnCreated() override;
};

struct PageTune {
  std::string page;
  Ref<SceneObject> music;
  static const Type type;
};

// Some pages have their own music; the others that of the hour at which the scene was entered. Its objects are
// patterns, which stay switched off.
class PageMusic : public EventHanlder {
 public:
  Ref<SceneObject> byDay, byNight;
  std::vector<PageTune> ofPages;

  void OnCreated() override;
  void OnPageTransitionNotify(const std::string& page) override;
  static ComponentParts Parts();

 private:
  Ref<SceneObject> usual_;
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
