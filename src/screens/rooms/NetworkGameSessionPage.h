#pragma once
#include "multiplayer/RoomSession.h"
#include "ui/Page.h"

// A page whose players wait in a battle's room. It overrides what it wants to hear.
class NetworkGameSessionPage : public Page, public RoomEvents {
 protected:
  void Hear(const Ref<RoomSession>& session) { session->ConnectActionHandler({this, this}); }
};
