/*
 * Shows numbers made of pictures over points of the battle's world. The manager registers itself
 * with the current battle setting when it starts. AddNumber then finds a template by type, takes a
 * recycled copy of it, sets the digits and a scattered origin in pixels, and starts it last.
 */
#include "screens/battle/marks/ImageNumberManagerWidget.h"

#include "base/Random.h"
#include "battle/level/IngameSetting.h"
#include "core/Global.h"
#include "core/RecycleManager.h"
#include "engine/World.h"
#include "engine/widgets/Canvas.h"
#include "screens/battle/scenes/OverScene.h"

#include <algorithm>
#include <cmath>

ComponentParts ImageNumberManagerWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(ImageNumberManagerWidget, imageNumberInfos);
  return {fields, {}};
}

void ImageNumberManagerWidget::OnStarted() { CurrentIngameSetting().ImageNumberManager = {this, this}; }

void ImageNumberManagerWidget::Preload() {
  for (const auto& source : imageNumberInfos) Global::RecycleManager()->Preload(source->Host());
}

// By whole steps, so that several numbers keep apart.
static float RandomStep(float size, float step) {
  // The random amount is cut toward zero to a whole count of steps: with size 25 and step 10, 17
  // becomes 10 and -9 becomes 0. A step of 0 can't divide, so it means no shift.
  return step == 0 ? 0 : step * std::trunc(SharedRandom().Between(-size, size) / step);
}

void ImageNumberManagerWidget::AddNumber(ImageNumberType type, int number, const Vector3& worldPosition) {
  const auto source = std::find_if(imageNumberInfos.rbegin(), imageNumberInfos.rend(),
                                   [type](const auto& info) { return info->type == type; });
  const auto point = OverScene::PointOf(worldPosition);
  // Checked before a copy is taken, so a missing template or a place without a point on the screen
  // leaves the recycler alone.
  if (source == imageNumberInfos.rend() || !point) return;
  const Ref<SceneObject> made = Global::RecycleManager()->GetInstance((*source)->Host(), Host());
  SetActive(made, true);
  ImageNumberWidget& widget = *made->Get<ImageNumberWidget>();
  widget.SetNumber(number);
  const float unit = PixelsInUnit();
  const Vector2 size = widget.randomPositionSize, snap = widget.randomPositionSnap;
  const auto keepInside = [](float place, int length) {
    // On a screen 1000 pixels wide this keeps x from 100 to 900.
    return std::clamp(place, 0.1f * static_cast<float>(length), 0.9f * static_cast<float>(length));
  };
  widget.SetOrigin({keepInside(point->x + RandomStep(size.x, snap.x) * unit, ThisDevice().screenWidth),
                    keepInside(point->y + RandomStep(size.y, snap.y) * unit, ThisDevice().screenHeight)});
  widget.Initialize();
}
