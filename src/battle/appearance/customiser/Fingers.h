#pragma once
#include "engine/Input.h"

#include <optional>
#include <vector>

// The fingers that lie on the screen, from frame to frame.
class Fingers {
 public:
  struct Finger {
    std::int64_t id = 0;
    Vector2 position, moved;            // pixels; the second in this frame
    std::optional<Touch::Phase> phase;  // none while it rests
    bool isGone = false;
  };

  // To be called once a frame. A tap that is shorter than a frame takes two.
  const std::vector<Finger>& Read();

 private:
  std::vector<Finger> fingers_;
};
