#pragma once
#include "battle/Forward.h"
#include "engine/SceneObject.h"

#include <string>
#include <vector>

// Something that belongs to a character without being a component: the behaviours of its animator's states.
class CharacterHanlder {
 public:
  CharacterHanlder() = default;
  CharacterHanlder(const CharacterHanlder&) = delete;
  virtual ~CharacterHanlder();  // the character forgets it
  virtual void OnConnectHandler(CharacterBase& owner) = 0;
  virtual void OnDisconnectHandler() = 0;

 private:
  friend class CharacterBase;
  CharacterBase* connectedTo_ = nullptr;
};

// Which rows a character was made from, and who must hear of its end.
class CharacterBase : public Component {
 public:
  bool useDebugLog = false;
  int gameDataTableVersion = -1;  // of the player's state when it was last set up; -1 for not at all
  int characterTableIDX = 0;      // a monster has its own id here too
  int monsterTableIDX = 0;
  std::string displayName;

  // Once; a second time changes nothing.
  void ConnectHandler(CharacterHanlder& handler);
  void DisconnectHandler(CharacterHanlder& handler);
  void AllDisconnectHandler();

  static ComponentParts Parts();
  ~CharacterBase() override;
  void OnDestroyed() override { AllDisconnectHandler(); }

 private:
  friend class CharacterHanlder;
  std::vector<CharacterHanlder*> handlers_;
};
