#pragma once
#include "battle/Forward.h"
#include "engine/ComponentType.h"
#include "engine/Math.h"
#include "engine/widgets/Box.h"

// How the minimap shows the world: what lies ahead of the camera is up, and the player is in the middle.
struct MinimapView {
  Vector3 right, forward, middle;
  float scale = 0;  // units of the map for a metre

  static MinimapView Find();  // with a scale of 0 while there is nothing to show
  explicit operator bool() const { return scale > 0; }
  Vector2 OnMap(const Vector3& way) const { return {Dot(right, way), Dot(forward, way)}; }
  Quaternion TurnOnMap(const Vector3& direction) const;  // of a picture that points up
};

// Somebody on the minimap, or the stage's ground.
class MinimapWidget : public Component {
 public:
  // From its layout.
  bool isLevelWidget = false;
  float baseScale = 0.5f;
  Ref<Image> moribundImage, deathImage;
  Ref<RawImage> picture;  // of the stage's ground

  Ref<Character> TargetCharacter;

  void Refresh(const MinimapView& view);
  static ComponentParts Parts();

 private:
  Ref<SceneObject> FindSource();
  std::string shownSprite_;
};
