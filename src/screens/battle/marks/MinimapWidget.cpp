/*
 * Lays pictures out on a minimap that turns with the camera. MinimapView::Find builds the view
 * from the camera, the player's position and the radius to show. Refresh then looks up what its
 * widget stands for, hides the widget if there is nothing, and otherwise sets its offset, turn and
 * size.
 */
#include "screens/battle/marks/MinimapWidget.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "battle/movement/Flat.h"
#include "core/Global.h"
#include "screens/battle/scenes/OverScene.h"
#include "ui/UIExtension.h"

#include <algorithm>
#include <cmath>
#include <numbers>

ComponentParts MinimapWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(MinimapWidget, isLevelWidget, baseScale, moribundImage, deathImage, picture);
  return {fields, {}};
}

MinimapView MinimapView::Find() {
  const Ref<Engine::Camera> camera = Global::IsInGame() ? OverScene::BattleCamera() : nullptr;
  const IngameManager* battle = Level::IngameManager();
  if (!camera || !battle->PlayerCharacter) return {};
  const Ref<SceneObject> eye = camera->Host();
  // On a small stage the map shows more of what is near.
  constexpr float kWholeStage = 2.2f;
  const float stage = battle->LevelSetting ? battle->LevelSetting->groundBoundRadius * kWholeStage : 0;
  // With a ground radius of 10 the stage counts as 22, so a MinimapRadius of 30 becomes 22 and a
  // metre takes 100 / 22, about 4.5 units. Without a level setting or a ground radius,
  // MinimapRadius holds alone.
  const float radius = stage > 0 ? std::min(battle->MinimapRadius, stage) : battle->MinimapRadius;
  return {FlatDirection(eye->Right()), FlatDirection(eye->Forward()), battle->PlayerCharacter->Host()->Position(),
          100 / std::max(radius, 1.0f)};
}

Quaternion MinimapView::TurnOnMap(const Vector3& direction) const {
  const Vector2 up = OnMap(direction);
  // The angle is counted from up, and positive to the left: a way straight to the right is (1, 0)
  // and gives -90 degrees.
  return FromAngleAxis(std::atan2(-up.x, up.y) * 180 / std::numbers::pi_v<float>, {0, 0, 1});
}

Ref<SceneObject> MinimapWidget::FindSource() {
  const IngameManager* battle = Level::IngameManager();
  // The player gets no icon, as he is the middle of the map and the manager's wedge shows where he
  // faces.
  if (!isLevelWidget)
    return TargetCharacter && TargetCharacter != battle->PlayerCharacter ? TargetCharacter->Host() : nullptr;
  if (!battle->LevelSetting) return nullptr;
  const LevelSetting& level = *battle->LevelSetting;
  baseScale = level.groundBoundRadius * level.minimapScale;
  if (shownSprite_ != level.minimapSprite) {
    shownSprite_ = level.minimapSprite;
    UIExtension::ImageExtension::SetSpriteResource(picture, shownSprite_);
  }
  return level.Host();
}

void MinimapWidget::Refresh(const MinimapView& view) {
  const Ref<SceneObject> source = view ? FindSource() : nullptr;
  // Hiding doesn't end the calls, which come from the manager, so the widget can come back by
  // itself.
  SetActive(Host(), static_cast<bool>(source));
  if (!source) return;
  const Vector2 place = view.OnMap(source->Position() - view.middle) * view.scale;
  Host()->Get<Box>()->offset = {place.x, -place.y};
  Host()->SetLocalRotation(view.TurnOnMap(source->Forward()));
  // The ground must grow with the distances on the map, or the icons would stand in the wrong
  // places on it. Icons stay readable between half and three times their base.
  const float scale = baseScale * (isLevelWidget ? view.scale : std::clamp(view.scale, 0.5f, 3.0f));
  Host()->SetLocalScale({scale, scale, scale});
  if (!TargetCharacter) return;
  SetActive(moribundImage, TargetCharacter->Battle->IsMoribundState);
  SetActive(deathImage, TargetCharacter->Battle->IsDeathState);
}
