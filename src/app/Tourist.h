#pragma once
#include "engine/Math.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

// The names of an object and all above it, from the top.
std::string PathOf(const Ref<SceneObject>& widget);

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
  // All buttons that can be touched, with the names of their objects from the screen downwards.
  struct Button {
    std::string path;
    Vector2 place;
  };
  static std::vector<Button> Buttons();
  // The texts that can be read, for messages.
  static std::string Reads();

 private:
  std::function<void()> look_;
};
