/*
 * Registers the playable room sessions directly under RoomSession, leaving out the ArenaSession
 * that two share.
 */
#include "engine/ComponentType.h"
#include "screens/ScreenTypes.h"
#include "screens/rooms/RoomSessions.h"

void RegisterRoomsScreens() {
  RegisterComponent<DualMatchCombatProxy, RoomSession>();
  RegisterComponent<TeamMatchCombatProxy, RoomSession>();
  RegisterComponent<LowRaidSessionProxy, RoomSession>();
}
