#include "engine/EngineTypes.h"

#include "engine/ComponentType.h"
#include "engine/Sound.h"
#include "engine/Widgets.h"
#include "engine/animation/Animator.h"
#include "engine/widgets/Box.h"
#include "engine/widgets/Toggle.h"

namespace Engine {

ComponentParts Canvas::Parts() {
  static constexpr Member fields[] = {MEMBER(Canvas, renderMode), MEMBER(Canvas, sortingOrder)};
  return {fields, {}};
}

ComponentParts CanvasGroup::Parts() {
  static constexpr Member fields[] = {MEMBER(CanvasGroup, alpha), MEMBER(CanvasGroup, interactable),
                                      MEMBER(CanvasGroup, blocksRaycasts), MEMBER(CanvasGroup, ignoreParentGroups)};
  return {fields, {}};
}

void RegisterEngineTypes() {
  RegisterComponent<Animator>();
  RegisterComponent<AudioSource>();
  RegisterComponent<Canvas>();
  RegisterComponent<CanvasGroup>();
  RegisterComponent<WidgetRect>();
  RegisterLayoutWidgets();
  RegisterComponent<Toggle>();
  RegisterComponent<ToggleGroup>();
}

}  // namespace Engine
