#pragma once
#include <string>

// What keeps the player out of something, for whatever he finds locked.
std::string OpensAtLevel(int level);
std::string ClearFirst(const std::string& name);  // a stage or a chapter
std::string OnlyOnce();                           // it can't be played again
