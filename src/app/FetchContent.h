#pragma once
#include "engine/Task.h"

#include <string>

// Takes the version document from that address, downloads the content that it names, runs the hot fixes and reads all
// tables. The log tells how it goes, an exception why it doesn't. A login page will do the same, and ask the player.
Task FetchContent(std::string versionUrl);
