#pragma once
#include <string>
#include <string_view>

namespace GameSlice {
enum class eContentType : std::int32_t;
}

// How often the player may still enter a content today. The server counts; a count of another day is none.
struct DailyEntries {
  int left = 0, max = 0;

  // The tag names the tuning value that says how many a day has. Without it there are none.
  static DailyEntries Get(std::string_view weightTag, GameSlice::eContentType contentType);
  std::string Text() const;  // "3/5"
};
