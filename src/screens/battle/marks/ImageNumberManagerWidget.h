#pragma once
#include "battle/level/BattleWidgets.h"
#include "screens/battle/marks/ImageNumberWidget.h"

#include <vector>

class ImageNumberManagerWidget : public Component, public ImageNumbers {
 public:
  std::vector<Ref<ImageNumberWidget>> imageNumberInfos;  // a template for each type; the last one serves

  void AddNumber(ImageNumberType type, int number, const Vector3& worldPosition) override;
  void Preload() override;

  void OnStarted() override;
  static ComponentParts Parts();
};
