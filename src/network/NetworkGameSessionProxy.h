#pragma once
#include "engine/Component.h"
#include "rpc/invocation/ObjectPrx.h"

// The client's place in a battle of several players. `NetworkManager` makes it when a battle needs one.
class NetworkGameSessionProxy : public Component {
 public:
  virtual void InitSessionProxy() {}
  virtual void ConnectNetworkManager() {}
  virtual void CloseSession() = 0;  // and goes where players of its mode come from
  virtual void EndSession() = 0;    // only that
  virtual void RequestGiveup() {}   // asks the room to end the battle as lost
  // None while there is no connection.
  virtual Rpc::ObjectPrx GameChannelRoomPrx() const { return {}; }
};
