#pragma once
#include "engine/ComponentType.h"
#include "engine/animation/AnimatorController.h"

#include <memory>

namespace Engine {

// What the animator of a widget plays, as its layout's line says:
//
//   _animator: panel states="Closed right, Open here .25 OnOpen, Close right .2 OnClose"
//
// It begins in the first state, and each state is entered by the trigger of its name. "openstate" beside "!openstate"
// follow a flag instead. A state has a place, the seconds that the way there takes, and an operation that is called at
// its end: of the nearest component on the object or above that has it.
//
// Places are `here`, `gone` (faded), and `left`, `right`, `up` and `down`: beyond that side of the screen.
class WidgetStates : public Component {
 public:
  std::string states;

  void Set(std::string text);  // throws std::runtime_error for a text that it can't read
  void OnCreated() override;
  static ComponentParts Parts();

 private:
  std::unique_ptr<AnimatorController> controller_;
};

void RegisterWidgetStates();

}  // namespace Engine
