/*
 * Splits 20240305 into 2024, 3 and 5 and lets DateTime refuse impossible days.
 */
#include "base/DayNumber.h"

#include <stdexcept>

DateTime FromDayNumber(int yyyyMMdd, DateTime otherwise) {
  try {
    return {yyyyMMdd / 10'000, yyyyMMdd / 100 % 100, yyyyMMdd % 100};
  } catch (const std::out_of_range&) {
    return otherwise;
  }
}
