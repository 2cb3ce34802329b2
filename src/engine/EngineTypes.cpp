#include "engine/EngineTypes.h"

#include "engine/ComponentType.h"
#include "engine/Widgets.h"

namespace Engine {

void RegisterEngineTypes() {
  RegisterComponent<Canvas>();
  RegisterComponent<WidgetRect>();
}

}  // namespace Engine
