#pragma once
#include "engine/Task.h"
#include "network/ServerList.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

// What lets an account in on a game server. On a phone that is what its platform says of the player, elsewhere a name.
struct AccountLogin {
  std::string document;  // shown to the server: a JSON object. A secret
  std::string userName;
  bool isDevelopment = false;  // by name alone

  // Throws where the platform's word can't be read, or where this client may not sign in by name.
  static AccountLogin Of(std::string_view id, int hostId);
};

// Where the player was last, else the first.
const ServerGroup& ChooseServerGroup(const std::vector<ServerGroup>& groups);
void KeepServerGroup(const ServerGroup& group);

// Where the player was last, if that one still runs well, else a random one of the best that there are. None where the
// group has none.
const GameServer* ChooseGameServer(const ServerGroup& group);

// Signs the account in on the server that the network manager has, and keeps what later requests tell of it. The
// account's number is -1 where the server doesn't let it in, and 0 where it doesn't know it.
Task LogInAccount(AccountLogin login, std::shared_ptr<int> aid);

// The system's version, out of the engine's description of it.
std::string SystemVersion(std::string_view description);
