/*
 * Holds a mark over the weak point of its collider. SetStates only notes whether the mark is
 * wanted and switches the pictures; Refresh, which the manager calls each frame, decides whether
 * the host shows, and where.
 */
#include "screens/battle/marks/WeakPointMarkWidget.h"

#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "screens/battle/scenes/OverScene.h"

#include <algorithm>

ComponentParts WeakPointMarkWidget::Parts() {
  using Self = WeakPointMarkWidget;
  static constexpr Member fields[] = MEMBERS(Self, weakPointImage, groggyWeakPointImage, targetAimImage,
                                             targetAimScaleEffect, lockonEffect, damageRatioText, _baseDistance);
  return {fields, {}};
}

// Refresh switches the host off and on, so the tween starts over whenever the mark comes back into
// view.
void WeakPointMarkWidget::OnEnabled() {
  if (!lockonEffect) return;
  lockonEffect->ResetToBeginning();
  lockonEffect->PlayForward();
}

void WeakPointMarkWidget::SetStates(bool isWeak, bool isGroggyWeak) {
  isWanted_ = isWeak || isGroggyWeak;
  SetActive(weakPointImage, isWeak);
  SetActive(groggyWeakPointImage, isGroggyWeak);
}

void WeakPointMarkWidget::Refresh() {
  const Ref<SceneObject> anchor = TargetBodyCollider ? TargetBodyCollider->WeakPointMarkAnchor() : nullptr;
  const auto point = isWanted_ && anchor ? OverScene::PointOf(anchor->Position()) : std::nullopt;
  SetActive(Host(), point.has_value());
  if (!point) return;
  OverScene::Place(*Host()->Get<Box>(), *point);
  if (!targetAimScaleEffect) return;
  const float distance = Distance(anchor->Position(), Level::IngameManager()->PlayerCamera->Host()->Position());
  const Ref<Character>& owner = TargetBodyCollider->OwnerCharacter;
  const float size = owner ? owner->Host()->LocalScale().y : 1;
  // With a base distance of 20 and an owner of scale 1, the aim is 0.5 at 40 metres and 2 at 10,
  // where the cap begins. The 0.001 keeps a distance of zero from dividing.
  const float scale = std::min(_baseDistance / std::max(0.001f, distance) * size, 2.0f);
  targetAimScaleEffect->InitialScale = {scale, scale, scale};
}
