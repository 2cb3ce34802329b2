#pragma once
<<<<<<< HEAD
#include <cstdint>
=======
>>>>>>> main
#include <string_view>

namespace GameSlice {
enum class eContentType : std::int32_t;
}

<<<<<<< HEAD
// How often the player may still enter a content today, by the server's clock, and how often in a day.
struct DailyEntries {
  int left = 0, max = 0;

  // The tuning constant of that name has the number for a day; without one there are none.
=======
// How often the player may still enter a content today. The server counts; a count of another day is none.
struct DailyEntries {
  int left = 0, max = 0;

  // The tag names the tuning value that says how many a day has. Without it there are none.
>>>>>>> main
  static DailyEntries Get(std::string_view weightTag, GameSlice::eContentType contentType);
};
