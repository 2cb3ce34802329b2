#include "engine/EngineTypes.h"

#include "engine/Animator.h"
#include "engine/ComponentType.h"
#include "engine/Widgets.h"

namespace Engine {

void RegisterEngineTypes() {
  RegisterComponent<Animator>();
  RegisterComponent<Canvas>();
  RegisterComponent<WidgetRect>();
}

}  // namespace Engine
