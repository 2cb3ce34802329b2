#pragma once
#include "ui/Widget.h"

// Counts down to a match of players: a picture for each second. The battle begins when it is gone.
class DualMatchStartCountWidget : public Widget {
 public:
  std::vector<Ref<SceneObject>> NumObjects;  // from the last one on

  void InitializeWidget() override;
  static ComponentParts Parts();

 private:
  static Task Count(Ref<DualMatchStartCountWidget> self);
};
