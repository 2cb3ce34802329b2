#pragma once
#include "engine/Component.h"
#include "rpc/invocation/Invocation.h"

// The client's place in a battle of several players. `NetworkManager` makes it when a battle needs one.
class NetworkGameSessionProxy : public Component {
 public:
  virtual void InitSessionProxy() = 0;
  virtual void ConnectNetworkManager() = 0;
  virtual void CloseSession() = 0;
  virtual Rpc::ObjectPrx GameChannelRoomPrx() const { return {}; }  // none while it isn't connected
  virtual void RequestGiveup() {}  // asks the room to end the battle as lost; no room can do that yet
};
