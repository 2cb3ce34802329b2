#pragma once
#include "app/Options.h"

#include <functional>
#include <string>

// Plays the game at random for options.random minutes of its time: touches anywhere, goes away and comes back, while
// connections break and servers misbehave. Throws where the player can't go on although the servers are well. The log
// tells each thing that happens, and now and then how much memory the client takes.
void PlayAtRandom(const Options& options, const std::string& dataFolder, const std::function<bool()>& isToldToStop);
