#pragma once
#include "engine/Task.h"

// Signs in on the game server that the version document leads to, as far as a character in the game. An exception says
// what is in the way. The login page does the same, and asks the player.
// An account without characters gets one of the table's, by its id.
struct Account {
  std::string userName = "player";
  std::string nickName = {};  // of a new character; without one it gets a name that no other account's has
  int newCharacter = 1;
};
Task SignIn(std::string versionUrl, Account account = {});
// Runs frames until the character is signed out, for some seconds at most.
void SignOut();
