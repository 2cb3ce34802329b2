#include "engine/EngineTypes.h"

#include "engine/Animator.h"
#include "engine/ComponentType.h"
#include "engine/Sound.h"
#include "engine/Widgets.h"

namespace Engine {

void RegisterEngineTypes() {
  RegisterComponent<Animator>();
  RegisterComponent<AudioSource>();
  RegisterComponent<Canvas>();
  RegisterComponent<WidgetRect>();
}

}  // namespace Engine
