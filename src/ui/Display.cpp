/*
 * Switches content by its active state or by a CanvasGroup.
 */
#include "ui/Display.h"

#include "engine/Widgets.h"

void Display(const Ref<SceneObject>& content, bool asGroup, bool shown) {
  if (!asGroup) return SetActive(content, shown);
  const Ref<CanvasGroup> group = content->GetOrAdd<CanvasGroup>();
  group->alpha = shown ? 1 : 0;
  // Transparent content would still take clicks, so input is switched along with alpha.
  group->interactable = group->blocksRaycasts = shown;
}
