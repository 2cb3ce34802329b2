#pragma once
#include <functional>
#include <string>

// Plays a day as a new player would, by touches. `look` lets the game go on for a frame, `keep` may take a picture of
// the screen of that name. Its operations throw where a step can't be done, with what is on the screen instead.
class ScreenTour {
 public:
  using Look = std::function<void()>;
  using Keep = std::function<void(const std::string& screen)>;
  ScreenTour(Look look, Keep keep) : look_(std::move(look)), keep_(std::move(keep)) {}

  // From the first splash through the login and the making of a character to a stage that is won and one that is lost,
  // and back to the lobby.
  void PlayFirstDay();
  // From the splash of the next start to the lobby, where the player finds what he has left.
  void PlayNextStart() const;

 private:
  Look look_;
  Keep keep_;
  std::string belongings_;
};
