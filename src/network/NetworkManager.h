#pragma once
#include "core/ManagerBase.h"

class NetworkManagerSetting : public ManagerSetting {};

// Talks to the game server.
class NetworkManager : public GlobalManager<NetworkManagerSetting> {};
