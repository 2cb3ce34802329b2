#pragma once
#include "battle/level/BattleWidgets.h"
#include "screens/battle/ImageNumberWidget.h"

#include <vector>

class ImageNumberManagerWidget : public Component {
 public:
  std::vector<Ref<ImageNumberWidget>> imageNumberInfos;  // a template for each type; the last one serves

  void AddNumber(ImageNumberType type, int number, const Vector3& worldPosition);
  void Preload();
  static ComponentParts Parts();
};
