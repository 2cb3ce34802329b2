#pragma once
#include "base/Value.h"

#include <span>
#include <string_view>

// Every page and widget that can be opened: its path, its class, the type of the data that it is opened with, and how
// it stands among the others. A screen whose class isn't registered yet is refused where it is asked for.

enum class ScreenKind {
  Page,
  Part,     // hangs in the page, and vanishes with its content under a full widget
  Bar,      // above the page, whatever covers it
  Window,   // the back button closes it
  Full,     // a window that covers the page and the full widget below it
  Battle,   // in a battle, where the back button opens the pause menu
  Notice,   // above everything but messages; the back button acts on what lies below
  Message,  // above the loading overlay too; the back button closes it, and none of its actions runs
  Overlay,  // the UI manager's own, in no list
};

enum ScreenTraits : unsigned {
  kStatic = 1,         // a widget that is kept through page changes
  kVolatile = 2,       // a widget that is destroyed when it closes
  kTopBar = 4,         // a page that opens with the top bar
  kChat = 8,           // a page that opens with the chat
  kTellsOfEvents = 16  // entering this page tells the player of what has become possible
};

struct ScreenPath {
  std::string_view path;  // "LobbyPage", "Widgets/QuestWidget"
  ScreenKind kind;
  std::string_view data;  // the exact type; empty where it is opened without, or doesn't read it
  unsigned traits = 0;
  std::string_view className = path.substr(path.rfind('/') + 1);
  int order = 0;  // its canvas lies here; 0 for the next place above what is open

  // Whether there is code for it yet.
  bool IsBuilt() const;
};

std::span<const ScreenPath> AllScreenPaths();
// Null for a path that doesn't exist.
const ScreenPath* FindScreenPath(std::string_view path);

// False for a screen that can't be opened yet, and the log says so: nothing else may happen then.
bool IsScreenBuilt(std::string_view path);
// Tells in the log when a screen gets data of another type than it reads.
void CheckScreenData(std::string_view path, const Value& data);
