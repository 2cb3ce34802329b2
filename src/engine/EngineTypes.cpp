#include "engine/EngineTypes.h"

#include "engine/ComponentType.h"
#include "engine/Sound.h"
#include "engine/Widgets.h"
#include "engine/animation/Animator.h"
#include "engine/widgets/Box.h"
#include "engine/widgets/InputField.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/Slider.h"
#include "engine/widgets/Toggle.h"
#include "engine/widgets/WidgetTween.h"

namespace Engine {

void RegisterEngineTypes() {
  RegisterComponent<Animator>();
  RegisterComponent<AudioSource>();
  RegisterComponent<Canvas>();
  RegisterComponent<CanvasGroup>();
  RegisterComponent<WidgetRect>();
  RegisterLayoutWidgets();
  RegisterComponent<InputField, Component, PointerHandler>();
  RegisterComponent<ScrollView, Component, PointerHandler>();
  RegisterComponent<Slider, Component, PointerHandler>();
  RegisterComponent<Toggle, Component, PointerHandler>();
  RegisterComponent<ToggleGroup>();
  RegisterComponent<WidgetTween>();
}

}  // namespace Engine
