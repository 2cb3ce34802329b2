#pragma once
#include <string_view>

// Which character (1 to 4) an account played last on a game server, kept on the device in "ServerInfoPath.xml":
//
//   <root><Host ip="10.0.0.1"><Account id="7">3</Account></Host></root>
//
// An account that is new here gets its first one. A file that can't be read begins anew; a failure to write is logged.
int LoadLastCharacter(std::string_view host, int account);
void SaveLastCharacter(std::string_view host, int account, int characterId);
