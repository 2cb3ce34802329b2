#pragma once
#include <cstdint>

namespace Engine {

// All times in seconds. Scaled time stands still during a pause; what must go on then uses the unscaled one.
struct Clock {
  float delta = 0;          // of this frame, scaled; a third of a second at most
  float unscaledDelta = 0;  // of this frame, however long it took
  float smoothDelta = 0;    // scaled, over the last frames
  float fixedStep = 0.02f;
  float scale = 1;        // 0 is pause
  double now = 0;         // scaled, since the start
  double sinceStart = 0;  // real and steady
  std::uint64_t frame = 0;
  int targetFrameRate = 60;  // frames a second

  // How long a frame took lately, unscaled; 0 during a pause.
  float FrameSeconds() const { return scale > 0 ? smoothDelta / scale : 0; }
};

Clock& Time();

}  // namespace Engine
