#pragma once

// The folders of src/screens, each with a list of its component types: lobby/LobbyScreens.cpp.
// A base must be registered before its subclasses, so its folder comes first.
#define FOR_EACH_SCREENS_FOLDER(X) \
  X(Common)                        \
  X(Login)                         \
  X(Characters)                    \
  X(Lobby)                         \
  X(Battle)                        \
  X(Campaign)                      \
  X(Dungeons)                      \
  X(Hero)                          \
  X(Inventory)                     \
  X(Smithy)                        \
  X(Skills)                        \
  X(Companions)                    \
  X(Quests)                        \
  X(Shops)                         \
  X(Chat)                          \
  X(Friends)                       \
  X(Mail)                          \
  X(Arena)                         \
  X(Raids)                         \
  X(Rooms)

#define DECLARE(Folder) void Register##Folder##Screens();
FOR_EACH_SCREENS_FOLDER(DECLARE)
#undef DECLARE

void RegisterScreenTypes();  // all of them
