#pragma once
#include "battle/Forward.h"
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"

// An arrow that says where a character is whom the camera doesn't see.
class CharacterIndicatorWidget : public Component {
 public:
  // From its layout.
  Ref<SceneObject> indicatorGameObject;
  Ref<Image> indicatorImage;
  Ref<Text> indicatorLabel;

  const Ref<Character>& TargetCharacter() const { return targetCharacter_; }
  void SetTargetCharacter(const Ref<Character>& target);
  // Where a ray from the middle of a square, from -1 to 1 both ways, leaves it.
  static Vector2 GetRectanglePoint(Vector2 direction);
  void Refresh(Box& area);  // on whose border it stands
  static ComponentParts Parts();

 private:
  bool IsWanted() const;
  Ref<Character> targetCharacter_;
};
