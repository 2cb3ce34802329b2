#pragma once
#include "battle/character/CharacterManager.h"

// The one character that a screen shows. Asking for another gives the present one back, and a load that was overtaken
// shows nothing.
//
//   model_.Load({.id = 2, .level = 24}, {this, [this](const Ref<Character>& shown) { _slot->Init(shown->Host()); }});
class DisplayModel {
 public:
  explicit DisplayModel(Component* owner) : owner_(owner) {}
  DisplayModel(const DisplayModel&) = delete;
  ~DisplayModel() { Release(); }

  // The action hears of the character, unless it can't be made. Whoever waits for the task goes on in any case.
  Task Load(CharacterRequest request, Callback<const Ref<Character>&> then);
  Task LoadMonster(int id, int statID, Callback<const Ref<Character>&> then);
  void Release();
  const Ref<::Character>& Character() const { return character_; }
  bool IsLoading() const { return loading_.IsRunning(); }

 private:
  CharacterManager::Give Take(Callback<const Ref<::Character>&> then);

  Component* owner_;
  Ref<::Character> character_;
  Task loading_;
};
