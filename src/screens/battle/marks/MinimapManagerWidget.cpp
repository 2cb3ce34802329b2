/*
 * Keeps icons on the minimap for the characters handed to Create, and moves them each frame.
 * LateUpdate finds one view and hands it to the wedge, the ground and the icons, so that they
 * agree on middle, turn and scale.
 */
#include "screens/battle/marks/MinimapManagerWidget.h"

#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"

#include <algorithm>

ComponentParts MinimapManagerWidget::Parts() {
  using Self = MinimapManagerWidget;
  static constexpr Member fields[] =
      MEMBERS(Self, minimapWindow, playerViewAngle, playerViewAngleScale, minimapWidgetObjs, groundImage);
  return {fields, {}};
}

void MinimapManagerWidget::OnCreated() { CurrentIngameSetting().MinimapManager = {this, this}; }

void MinimapManagerWidget::Create(const Ref<Character>& character) {
  if (!character) return;
  // The team is asked first, so a boss on the blue team gets a friend's icon.
  const std::size_t kind = character->characterTeam == CharacterTeam::BlueTeam ? 2 : character->IsBoss() ? 0 : 1;
  if (kind >= minimapWidgetObjs.size() || !minimapWindow) return;
  // Make returns null for a character that has an icon already, so a second call changes nothing.
  const Ref<MinimapWidget> icon = icons_.Make(minimapWidgetObjs[kind], minimapWindow, character, "Minimap Widget");
  if (icon) icon->TargetCharacter = character;
}

void MinimapManagerWidget::LateUpdate() {
  const MinimapView view = MinimapView::Find();
  TurnWedge(view);
  if (groundImage) groundImage->Refresh(view);
  for (const auto& [target, icon] : icons_) {
    if (icon) icon->Refresh(view);
  }
}

void MinimapManagerWidget::TurnWedge(const MinimapView& view) const {
  // A view that holds also proves that there is a player character, which is read below without a
  // check.
  if (!playerViewAngle || !view) return;
  const float scale = playerViewAngleScale * std::clamp(view.scale, 0.5f, 3.0f);
  playerViewAngle->Host()->SetLocalScale({scale, scale, scale});
  playerViewAngle->Host()->SetLocalRotation(view.TurnOnMap(Level::IngameManager()->PlayerCharacter->Host()->Forward()));
}
