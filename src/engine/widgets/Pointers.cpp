/*
 * Follows each finger from Down to its end and decides which widgets hear of it. Down looks up the
 * topmost widget and stores in fingers_ who is to hear of the release, a click and a drag. A long
 * enough move turns into a drag, which may change these three. End then reports Up, Click and
 * DragEnd in this order, after the finger has left the map, so handlers called from there find it
 * no longer followed.
 */
#include "engine/widgets/Pointers.h"

#include "engine/World.h"
#include "engine/widgets/Box.h"
#include "engine/widgets/Canvas.h"

#include <algorithm>

namespace Engine {

namespace {

constexpr float kDragUnits = 8;  // a finger never stands quite still

bool DoesHandle(const Ref<SceneObject>& object, PointerKind kind) {
  return std::ranges::any_of(object->GetAll<PointerHandler>(), [kind](const auto& handler) {
    return (handler->Handles() & static_cast<PointerKinds>(kind)) != 0;
  });
}

// The search begins with the object itself, and gives null when nobody up to the root handles the
// kind.
Ref<SceneObject> HandlerAbove(Ref<SceneObject> object, PointerKind kind) {
  while (object && !DoesHandle(object, kind)) object = object->Parent();
  return object;
}

bool TakesDrag(const Ref<SceneObject>& object, Vector2 way) {
  return std::ranges::any_of(object->GetAll<PointerHandler>(), [way](const auto& handler) {
    return (handler->Handles() & static_cast<PointerKinds>(PointerKind::Drag)) != 0 && handler->TakesDrag(way);
  });
}

// The nearest one that follows such a drag, or else the nearest at all.
Ref<SceneObject> DraggedBy(const Ref<SceneObject>& nearest, Vector2 way) {
  // A sideways drag on a list that only goes up and down is refused there and offered to the next
  // parent that handles drags. If all refuse, the nearest gets it after all.
  for (Ref<SceneObject> object = nearest; object; object = HandlerAbove(object->Parent(), PointerKind::Drag)) {
    if (TakesDrag(object, way)) return object;
  }
  return nearest;
}

void Tell(const Ref<SceneObject>& object, PointerEvent event, PointerKind kind) {
  if (!object) return;
  event.kind = kind;
  for (const auto& handler : object->GetAll<PointerHandler>()) {
    if (!handler || !(handler->Handles() & static_cast<PointerKinds>(kind))) continue;
    RunHook(*handler, "OnPointer", [&] { handler->OnPointer(event); });
  }
}

}  // namespace

Ref<SceneObject> WidgetAt(Vector2 position) {
  const auto canvases = CanvasesInOrder();
  // Backwards, as the canvas that comes last in the order lies on top.
  for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
    if (const Box* box = (*canvas)->Touched(position)) return box->Host();
  }
  return nullptr;
}

void Pointers::Take(const std::vector<Touch>& touches) {
  using enum PointerKind;
  for (const Touch& touch : touches) {
    if (touch.phase == Touch::Phase::Down) {
      // The same finger went down twice. The old touch ends like a cancelled one: Up and perhaps
      // DragEnd, but no click.
      if (const auto lost = fingers_.extract(touch.finger)) End(lost.mapped(), false);  // nobody told of its end
      Finger& finger = fingers_[touch.finger] = {};
      const Ref<SceneObject> pressed = WidgetAt(touch.position);
      finger.event = {Down, touch.finger, touch.position, touch.position, {}, pressed, pressed};
      // The finger stays in the map without receivers, so its moves and its end reach nobody.
      if (!IsInteractable(pressed)) continue;
      finger.down = HandlerAbove(pressed, Down);
      finger.click = HandlerAbove(pressed, Click);
      finger.drag = HandlerAbove(pressed, Drag);
      const PointerEvent event = finger.event;  // a handler may bring new fingers
      Tell(finger.down, event, Down);
      continue;
    }
    const auto found = fingers_.find(touch.finger);
    if (found == fingers_.end()) continue;
    Finger finger = found->second;
    // Has to come before the new position is stored, as it is measured from the last one.
    finger.event.delta = touch.position - finger.event.position;
    finger.event.position = touch.position;
    finger.event.entered = WidgetAt(touch.position);
    if (touch.phase == Touch::Phase::Moved) {
      const Vector2 way = touch.position - finger.event.pressPosition;
      const float units = kDragUnits * PixelsInUnit();
      // Measured from where the finger went down, so slow steps add up. With 2 pixels in a unit
      // the limit is 16 pixels: a way of (10, 13) gives 269 against 256 and begins a drag.
      const bool begins = !finger.isDragged && way.x * way.x + way.y * way.y >= units * units;
      if (begins) {
        finger.isDragged = true;
        finger.drag = DraggedBy(finger.drag, way);
        // A widget that handles both drag and click keeps its click.
        if (finger.drag && finger.drag != finger.click) finger.click = nullptr;  // a list that is pulled by its buttons
        // Whoever loses the finger to the drag hears Up now. The exchange empties the field, so
        // that End doesn't tell it a second time.
        if (finger.drag && finger.drag != finger.down) Tell(std::exchange(finger.down, nullptr), finger.event, Up);
      }
      found->second = finger;
      // The first move gives both events. Their delta covers just the last step, not the whole way
      // since the press.
      if (begins) Tell(finger.drag, finger.event, DragBegin);
      if (finger.isDragged) Tell(finger.drag, finger.event, Drag);
      continue;
    }
    fingers_.erase(found);
    End(finger, touch.phase == Touch::Phase::Up);
  }
}

void Pointers::End(const Finger& finger, bool isUp) {
  using enum PointerKind;
  // Both places are resolved to their click handler before they are compared, so going down on a
  // button's label and up on its edge is still a click.
  const bool isClick = isUp && finger.click && finger.click == HandlerAbove(finger.event.entered, Click);
  Tell(finger.down, finger.event, Up);
  if (isClick) {
    const Ref<Button> button = finger.click->Get<Button>();
    const Ref<Box> box = finger.click->Get<Box>();
    // A locked button sounds different but is told of the click all the same.
    const std::string sound = button && button->locked ? "refuse" : box ? box->look.sound : "";
    OnSound(sound);
    Tell(finger.click, finger.event, Click);
  }
  if (finger.isDragged) Tell(finger.drag, finger.event, DragEnd);
}

}  // namespace Engine
