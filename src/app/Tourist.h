#pragma once
#include <functional>
#include <string>
#include <string_view>

// Plays the present world's game by what its screens show, and touches their widgets. A widget is known by its text,
// its name, or the operation that a touch of it calls.
class Tourist {
 public:
  // `look` lets the game go on for a frame.
  explicit Tourist(std::function<void()> look) : look_(std::move(look)) {}

  // Whether that can be touched, or read.
  static bool Sees(std::string_view what);
  // Frames until it is there; false where it doesn't come.
  bool WaitsFor(std::string_view what, double seconds = 60) const;
  // Waits for it first.
  bool Touches(std::string_view what) const;
  // The texts that can be read, for messages.
  static std::string Reads();

 private:
  std::function<void()> look_;
};
