/*
 * Declares the keeper of the minimap, which finds each icon by its character's id and refreshes
 * the icons together with the ground.
 */
#pragma once
#include "battle/level/BattleWidgets.h"
#include "screens/battle/marks/KeyedMarkers.h"
#include "screens/battle/marks/MinimapWidget.h"

#include <vector>

class MinimapManagerWidget : public Component, public CharacterMarks {
 public:
  // From its layout. The templates are those of a boss, another enemy and a friend.
  Ref<SceneObject> minimapWindow;
  Ref<Image> playerViewAngle;
  float playerViewAngleScale = 0.3f;
  // Create picks by place in this list, so a list that is too short leaves the kinds beyond its
  // end without icons.
  std::vector<Ref<MinimapWidget>> minimapWidgetObjs;
  Ref<MinimapWidget> groundImage;

  void Create(const Ref<Character>& character) override;
  // The icon's object goes along with its entry; a character without an icon is passed over.
  void Destroy(const Ref<Character>& character) override { icons_.Destroy(character.Id()); }
  Ref<MinimapWidget> GetWidget(Engine::ObjectId key) const { return icons_.Find(key); }
  void Show(bool show) { SetActive(Host(), show); }
  using CharacterMarks::Show;

  void OnCreated() override;
  void LateUpdate() override;
  static ComponentParts Parts();

 private:
  void TurnWedge(const MinimapView& view) const;
  KeyedMarkers<MinimapWidget> icons_;
};
