#pragma once
#include "engine/Event.h"
#include "engine/Input.h"
#include "engine/SceneObject.h"

#include <map>

namespace Engine {

class Box;

enum class PointerKind : std::uint8_t { Down = 1, Up = 2, Click = 4, DragBegin = 8, Drag = 16, DragEnd = 32 };
using PointerKinds = std::uint8_t;  // several of them

constexpr PointerKinds operator|(PointerKind a, PointerKind b) {
  return static_cast<PointerKinds>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr PointerKinds operator|(PointerKinds a, PointerKind b) {
  return static_cast<PointerKinds>(a | static_cast<int>(b));
}

// What a finger does to a widget. Places count in pixels from the screen's lower left corner.
struct PointerEvent {
  PointerKind kind = PointerKind::Down;
  std::int64_t finger = 0;
  Vector2 position, pressPosition, delta;
  Ref<SceneObject> pressed;  // the topmost widget where the finger went down
  Ref<SceneObject> entered;  // and where it is now
};

// For components that react to fingers. An event goes to the topmost widget that takes touches or, where it doesn't
// handle that kind, to its nearest parent that does. Each finger is followed for itself:
//
// - Down, then Up: always both, the second one also when the finger has left or the touch was cancelled.
// - Click: the finger went up on the widget on which it had gone down, and nobody above has taken it for a drag.
// - DragBegin, Drag, DragEnd: after the finger has moved by some units.
class PointerHandler {
 public:
  virtual ~PointerHandler() = default;
  virtual PointerKinds Handles() const = 0;
  virtual void OnPointer(const PointerEvent& event) = 0;
  // Whether it follows a drag that begins that way. Otherwise it's left to a parent that does: a row of rewards in a
  // list goes to the side, and the list up and down.
  virtual bool TakesDrag(Vector2 /*way*/) const { return true; }
};

// Turns what fingers do into events of widgets.
class Pointers {
 public:
  void Take(const std::vector<Touch>& touches);
  // What the player is to hear of a widget that is clicked, just before that hears of it, or that appears. No name: an
  // ordinary click.
  Event<std::string_view> OnSound;

 private:
  struct Finger {
    PointerEvent event;
    Ref<SceneObject> down, click, drag;  // who hears of its end, of a click, of a drag
    bool isDragged = false;
  };

  void End(const Finger& finger, bool isUp);

  std::map<std::int64_t, Finger> fingers_;
};

// The topmost widget that takes touches at a place of the screen, or none.
Ref<SceneObject> WidgetAt(Vector2 position);

}  // namespace Engine
