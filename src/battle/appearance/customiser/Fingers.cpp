/*
 * Turns a frame's touch events into a list of fingers that lasts between calls, with each finger's
 * movement summed over the frame.
 */
#include "battle/appearance/customiser/Fingers.h"

#include <algorithm>

const std::vector<Fingers::Finger>& Fingers::Read() {
  // A finger that went down and up within one read stays for another, so that callers see Down
  // first and Up next.
  std::erase_if(fingers_, [](const Finger& finger) { return finger.isGone && finger.phase != Touch::Phase::Down; });
  for (Finger& finger : fingers_) {
    finger.phase = finger.isGone ? std::optional(Touch::Phase::Up) : std::nullopt;
    finger.moved = {};
  }
  for (const Touch& touch : Inputs().touches) {
    const auto known = std::ranges::find_if(
        fingers_, [&](const Finger& finger) { return finger.id == touch.finger && !finger.isGone; });
    if (touch.phase == Touch::Phase::Down) {
      fingers_.push_back({touch.finger, touch.position, {}, touch.phase});
    } else if (known != fingers_.end()) {
      known->moved += touch.position - known->position;
      known->position = touch.position;
      known->isGone = touch.phase != Touch::Phase::Moved;
      if (known->phase != Touch::Phase::Down) known->phase = touch.phase;
    }
  }
  return fingers_;
}
