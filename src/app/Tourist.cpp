/*
 * Finds widgets in the present scenes by what a player could see, and touches them through the
 * world's input. Sees, Touches, Buttons and Reads share IsSeen, which asks for the topmost widget
 * at the middle of a box. Nothing is remembered between calls, so each answer holds only until the
 * next frame.
 */
#include "app/Tourist.h"

#include "engine/World.h"
#include "engine/widgets/Box.h"
#include "engine/widgets/Canvas.h"

#include <chrono>
#include <fmt/format.h>

namespace {

Vector2 MiddleOf(Box& box) {
  const glm::vec2 middle = box.ScreenPosition() + box.Size() / 2.f;
  return ToPixels({middle.x, middle.y});
}

// What lies below something else isn't, nor what waits beside the screen, nor a button that a list doesn't show now.
bool IsSeen(Box& box) {
  const Vector2 middle = MiddleOf(box);
  const Device& device = ThisDevice();
  if (middle.x < 0 || middle.y < 0 || middle.x >= static_cast<float>(device.screenWidth) ||
      middle.y >= static_cast<float>(device.screenHeight)) {
    return false;
  }
  const Ref<SceneObject> touched = WidgetAt(middle);
  // Either the touch lands on something inside the box, such as the label of a button, or the box
  // is no button and lies inside what is touched, as a text does on its button. A button gets no
  // such allowance: inside a larger widget that takes the touch, it isn't seen.
  return touched && (touched->IsBelow(*box.Host()) || (!box.button && box.Host()->IsBelow(*touched)));
}

bool Is(const Box& box, std::string_view what) {
  return box.Host()->Name() == what || (box.text && box.text->text == what) ||
         (box.button && std::ranges::count(box.button->click, what, &Binding::operation) > 0);
}

// Where several widgets match, the first that is seen wins; null if there is none.
Box* Find(std::string_view what) {
  for (const Ref<Box>& box : FindAllInScenes<Box>()) {
    if (Is(*box, what) && IsSeen(*box)) return box.Get();
  }
  return nullptr;
}

}  // namespace

bool Tourist::Sees(std::string_view what) {
  const Device& device = ThisDevice();
  WidgetAt(Vector2(device.screenWidth, device.screenHeight) / 2.f);  // lays out what opened while nothing was drawn
  return Find(what) != nullptr;
}

bool Tourist::WaitsFor(std::string_view what, double seconds) const {
  using Time = std::chrono::steady_clock;
  const Time::time_point start = Time::now();
  while (!Sees(what)) {
    if (Time::now() - start > std::chrono::duration<double>(seconds)) return false;
    look_();
  }
  return true;
}

bool Tourist::Touches(std::string_view what) const {
  if (!WaitsFor(what)) return false;
  // No frame runs between the successful wait and this search, so Find has a result here.
  const Vector2 place = MiddleOf(*Find(what));
  // Down and up get a frame each, at the place found before the first, even if the widget moves in
  // between.
  for (const Touch::Phase phase : {Touch::Phase::Down, Touch::Phase::Up}) {
    World::Current().inputs.touches.push_back({0, phase, place});
    look_();
  }
  return true;
}

std::string PathOf(const Ref<SceneObject>& widget) {
  std::string path = widget->Name();
  for (Ref<SceneObject> above = widget->Parent(); above; above = above->Parent()) path = above->Name() + "/" + path;
  return path;
}

std::vector<Tourist::Button> Tourist::Buttons() {
  std::vector<Button> buttons;
  for (const Ref<Box>& box : FindAllInScenes<Box>()) {
    if (!box->button || !box->button->interactable || !IsSeen(*box)) continue;
    buttons.push_back({PathOf(box->Host()), MiddleOf(*box)});
  }
  return buttons;
}

std::string Tourist::Reads() {
  std::string texts;
  for (const Ref<Box>& box : FindAllInScenes<Box>()) {
    if (!box->text || box->text->text.empty() || !IsSeen(*box)) continue;
    texts += fmt::format("{}\"{}\"", texts.empty() ? "" : ", ", box->text->text);
  }
  return texts.empty() ? "nothing" : texts;
}
