#pragma once
#include "engine/Task.h"

// Signs in on the game server of this machine with the account's first character, and makes one where there is none.
Task SignIn(int port);
// Runs frames until the character is signed out, for some seconds at most.
void SignOut();
