#pragma once
#include <functional>
#include <string>

// Plays a day as a new player would, by touches: from the splash through the login, the making of a character and a
// stage of the campaign back to the lobby. `look` lets the game go on for a frame, `keep` may take a picture of the
// screen of that name. Throws where a step can't be done, with what is on the screen instead.
void TourScreens(const std::function<void()>& look, const std::function<void(const std::string& screen)>& keep);
