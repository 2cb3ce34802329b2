/*
 * Finds where a rising text starts on the screen: its scene position projected, then lifted by
 * raisedBy_ units turned into pixels.
 */
#include "screens/battle/marks/TextEffectWidget.h"

#include "engine/widgets/Canvas.h"
#include "screens/battle/scenes/OverScene.h"

ComponentParts TextEffectWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(TextEffectWidget, type, view, text);
  return {fields, {}};
}

std::optional<Vector2> TextEffectWidget::Origin() {
  const auto point = OverScene::PointOf(startPosition_);
  if (!point) return {};
  return Vector2{point->x, point->y + raisedBy_ * PixelsInUnit()};
}
