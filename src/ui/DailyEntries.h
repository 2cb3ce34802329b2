#pragma once
#include <cstdint>
#include <string_view>

namespace GameSlice {
enum class eContentType : std::int32_t;
}

// How often the player may still enter a content today, by the server's clock, and how often in a day.
struct DailyEntries {
  int left = 0, max = 0;

  // The tuning constant of that name has the number for a day; without one there are none.
  static DailyEntries Get(std::string_view weightTag, GameSlice::eContentType contentType);
};
