#pragma once
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"

// A place behind a page, in the light of the hour, which falls on who stands before it. The first line of the page's
// layout: "Backdrop area=60".
class Backdrop : public Component {
 public:
  Ref<RawImage> picture;
  int area = 0;  // a group of `HuntTable.FieldInfo`; without one the scene stays visible

  void Show(int areaGroup);
  void OnStarted() override { Show(area); }
  static ComponentParts Parts();
};
