/*
 * Centres a tooltip above its target, or below it where the top edge is too near, and keeps it
 * inside the canvas less its unsafe edges.
 */
#include "ui/Tooltips.h"

#include "engine/widgets/Box.h"
#include "engine/widgets/Canvas.h"

void PlaceTooltip(const Ref<Component>& tooltip, const Ref<Component>& of) {
  constexpr float kGap = 10;
  const Ref<Box> box = tooltip ? tooltip->Host()->Get<Box>() : nullptr;
  const Ref<Box> target = of ? of->Host()->Get<Box>() : nullptr;
  const Ref<Canvas> canvas = tooltip ? tooltip->Host()->GetAbove<Canvas>() : nullptr;
  if (!box || !target || !canvas) return;
  // With no offset, ScreenPosition below gives the point that look.at counts from.
  box->look.x = box->look.y = Ui::Place::Start;
  box->look.at = {0, 0};
  box->Changed();
  const Vector2 screen = canvas->Size();
  const auto [left, top, right, bottom] = canvas->Unsafe();
  const glm::vec2 size = box->Size(), corner = target->ScreenPosition(), its = target->Size();
  glm::vec2 at(corner.x + (its.x - size.x) / 2, corner.y - size.y - kGap);
  if (at.y < top + kGap) at.y = corner.y + its.y + kGap;
  const glm::vec2 first(left + kGap, top + kGap), last(screen.x - right - kGap, screen.y - bottom - kGap);
  // The upper left limit is applied last, so a tooltip too large for the screen still shows its
  // beginning.
  at = glm::max(first, glm::min(at, last - size));
  box->look.at = at - box->ScreenPosition();
  box->Changed();
}
