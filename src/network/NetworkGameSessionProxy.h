#pragma once
#include "engine/Component.h"

// The client's place in a battle of several players. `NetworkManager` makes it when a battle needs one.
class NetworkGameSessionProxy : public Component {
 public:
  virtual void InitSessionProxy() = 0;
  virtual void ConnectNetworkManager() = 0;
  virtual void CloseSession() = 0;
  virtual void RequestGiveup() {}  // asks the room to end the battle as lost; no room can do that yet
};
