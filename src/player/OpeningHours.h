#pragma once
#include "base/DateTime.h"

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

// The begin of a day as records name it, yyyyMMdd; 0 is no day.
inline DateTime FromDayNumber(int day) {
  return day == 0 ? DateTime() : DateTime(day / 10'000, day / 100 % 100, day % 100);
}

// Day and night change every three hours in the game.
struct GameDay {
  bool isDay;
  DateTime until;
};
GameDay GameIsDayTime();
