#pragma once
#include "engine/Component.h"
#include "engine/Math.h"

#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace Engine {

// One thing that a finger, or a mouse with its button, did. Places count in pixels from the lower left corner.
struct Touch {
  enum class Phase : std::uint8_t { Down, Moved, Up, Cancelled };
  std::int64_t finger = 0;
  Phase phase = Phase::Down;
  Vector2 position;
};

// What has come in since the last frame. Keys go by the numbers of the key table: letters and signs by their character,
// 27 is also a phone's back key.
struct Input {
  std::set<int> keysDown;  // went down in this frame
  std::set<int> keysUp;    // went up in this frame
  std::vector<Touch> touches;
  float wheel = 0;
  std::string text;                      // typed, in UTF-8
  std::optional<std::string> composing;  // what an input method shows of a text that isn't complete; empty at its end

  // These last until they change.
  std::set<int> keysHeld;
  Vector2 mouse;

  void EndFrame();  // forgets what was for this frame alone
};

Input& Inputs();

// Who gets what is typed. The device shows its keyboard meanwhile, next to the place that is typed at.
struct TextInput {
  bool isOn = false;
  Ref<Component> field;
  Vector2 position, size;  // pixels from the lower left corner
};

}  // namespace Engine
