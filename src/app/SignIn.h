#pragma once
#include "engine/Task.h"

// Signs in on the game server that the version document leads to, as far as a character in the game. An exception says
// what is in the way. A login page will do the same, and ask the player.
// An account without characters gets one of the table's, by its id.
struct Account {
  std::string userName = "player";
  std::string nickName = "Mina";  // of a new character
  int newCharacter = 1;
};
Task SignIn(std::string versionUrl, Account account = {});
// Runs frames until the character is signed out, for some seconds at most.
void SignOut();
