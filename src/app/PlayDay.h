#pragma once
#include "engine/Task.h"

// Plays a day without pictures for the character who is signed in: sells an item, takes what a mail brings, summons a
// companion, plays a stage and buys in a shop. The log tells what each step has changed. Throws where one fails.
Task PlayDay();
