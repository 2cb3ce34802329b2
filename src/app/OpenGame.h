#pragma once
#include <string>

// Shows the splash, from which the player goes on: to the login, with the servers that the version document names, and
// to the characters. Where a server lets clients in by name, one is filled in.
void OpenGame(const std::string& versionUrl);
