#pragma once
#include "base/DayNumber.h"

#include <optional>

// When contents are open, by the server's clock. The hours stand in the table of tuning constants.

struct OpeningWindow {
  DateTime open, close;
};

// The window that is open now, or none.
std::optional<OpeningWindow> IsLowRaidOpen();
std::optional<OpeningWindow> IsDualMatchOpen();
std::optional<OpeningWindow> IsCompanionMatchOpen();
// The week that the companion match counts, from one check to the next.
std::optional<OpeningWindow> IsCompanionMatchWeekOpen();

// Whether hunt missions can still be completed today.
bool GetHuntMissionPlayable();

// Day and night change every three hours in the game.
struct GameDay {
  bool isDay;
  DateTime until;
};
GameDay GameIsDayTime();
