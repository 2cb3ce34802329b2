#pragma once
#include "battle/Forward.h"
#include "engine/SceneObject.h"

#include <string>
#include <vector>

// Something that belongs to a character without being a component: the behaviours of its animator's states.
class CharacterHanlder {
 public:
  virtual ~CharacterHanlder() = default;
  virtual void OnConnectHandler(CharacterBase& owner) = 0;
  virtual void OnDisconnectHandler() = 0;
};

// Which rows a character was made from, and who must hear of its end.
class CharacterBase : public Component {
 public:
  bool useDebugLog = false;
  int gameDataTableVersion = -1;  // of the player's state when it was last set up; -1 for not at all
  int characterTableIDX = 0;      // a monster has its own id here too
  int monsterTableIDX = 0;
  std::string displayName;

  void ConnectHandler(CharacterHanlder& handler);
  void DisconnectHandler(CharacterHanlder& handler);
  void AllDisconnectHandler();

  static ComponentParts Parts();
  void OnCreated() override { handlers_.clear(); }
  void OnDestroyed() override { AllDisconnectHandler(); }

 private:
  std::vector<CharacterHanlder*> handlers_;
};
