#include "engine/EngineTypes.h"

#include "engine/ComponentType.h"
#include "engine/Sound.h"
#include "engine/Widgets.h"
#include "engine/animation/Animator.h"
#include "engine/widgets/Box.h"

namespace Engine {

void RegisterEngineTypes() {
  RegisterComponent<Animator>();
  RegisterComponent<AudioSource>();
  RegisterComponent<WidgetRect>();
  RegisterLayoutWidgets();
}

}  // namespace Engine
