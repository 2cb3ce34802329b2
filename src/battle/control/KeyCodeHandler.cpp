/*
 * Keeps key bindings and calls those whose key changed in this frame.
 */
#include "battle/control/KeyCodeHandler.h"

#include "engine/Input.h"

#include <algorithm>

namespace Tolvane::Input {

void KeyCodeHandler::AddEvent(std::shared_ptr<const EventHandlerData> data) {
  // Compares pointers, not contents: two bindings made separately for the same key both stay and
  // both run.
  if (std::ranges::find(handler_, data) == handler_.end()) handler_.push_back(std::move(data));
}

void KeyCodeHandler::Update() const {
  const Engine::Input& input = Engine::Inputs();
  const auto handlers = handler_;  // a binding may add others
  for (const auto& data : handlers) {
    if (input.keysDown.contains(data->keyCode)) data->preseed();
    if (input.keysUp.contains(data->keyCode)) data->released();
  }
}

}  // namespace Tolvane::Input
