#pragma once
#include "battle/level/BattleWidgets.h"
#include "screens/battle/marks/FloatingWidget.h"

#include <string>
#include <vector>

// A number made of pictures. It rises from the place where it began, whatever the camera does.
class ImageNumberWidget : public FloatingWidget {
 public:
  // From its layout.
  ImageNumberType type{};
  Vector2 randomPositionSnap{10, 10};
  std::vector<std::string> numberImageResources;  // for the digits from 0 on
  std::vector<Ref<Image>> numberImages;           // from the units up; those that aren't needed are hidden
  std::vector<Ref<Image>> prefixImageInfos;       // in a row with the digits, which closes up over the hidden ones

  int Number() const { return number_; }
  void SetNumber(int number);
  void SetOrigin(Vector2 pixels) { origin_ = pixels; }
  static ComponentParts Parts();

 protected:
  std::optional<Vector2> Origin() override { return origin_; }

 private:
  void UpdateNumberSprite();
  int number_ = -1;
  Vector2 origin_;
};
