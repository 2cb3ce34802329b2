#pragma once
#include "base/DateTime.h"

// Reads what DateTime::DayNumber writes, or gives the other moment for a number that is no day.
DateTime FromDayNumber(int yyyyMMdd, DateTime otherwise = {});
