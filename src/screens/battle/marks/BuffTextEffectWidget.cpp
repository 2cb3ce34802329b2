/*
 * Shows a text over a character's head and fades it out. Initialize sets the text size once, from
 * the distance at that moment, while LateUpdate places the box anew each frame and ends it with
 * its time or its owner.
 */
#include "screens/battle/marks/BuffTextEffectWidget.h"

#include "battle/character/Character.h"
#include "engine/Time.h"
#include "engine/widgets/Canvas.h"
#include "screens/battle/scenes/OverScene.h"

#include <algorithm>

ComponentParts BuffTextEffectWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(BuffTextEffectWidget, text, lifeTime);
  return {fields, {}};
}

// Smaller on characters who are farther away.
void BuffTextEffectWidget::Initialize(const Ref<Character>& owner, const std::string& buff) {
  owner_ = owner;
  SetText(text, buff);
  const Ref<Engine::Camera> camera = OverScene::BattleCamera();
  if (!camera || !text) return;
  const float distance = Distance(owner->Host()->Position(), camera->Host()->Position());
  // A text of size 24 keeps it at a distance of 15, gets 18 at 20, and stops at 30 when nearer
  // than 12.
  SetTextSize(text, std::clamp(text->Host()->Get<Box>()->look.size * 15 / std::max(distance, 0.1f), 14.0f, 30.0f));
}

void BuffTextEffectWidget::LateUpdate() {
  lifeTime -= Time().delta;
  if (lifeTime <= 0 || !owner_) return Destroy(Host());
  Box& box = *Host()->Get<Box>();
  const auto point = OverScene::PointOf(OverScene::AboveHead(*owner_));
  // Opaque until the last half second: with 0.25 seconds left it is 0.5.
  box.look.alpha = point ? std::min(lifeTime * 2, 1.0f) : 0;
  if (!point) return;
  const float raised = box.Size().y * static_cast<float>(addPositionY_);
  OverScene::Place(box, *point, OverScene::Anchor::Bottom);
  constexpr float kUnderNotices = 170;  // units from the screen's top: the newest text can be read
  const float first = std::max(box.ScreenPosition().y, kUnderNotices);
  // The limit applies before the rise. At y 120 and two steps of 30 the shift is 170 - 120 - 60 =
  // -10, so older texts may pass the limit and keep their spacing.
  box.offset.y += first - box.ScreenPosition().y - raised;
}
