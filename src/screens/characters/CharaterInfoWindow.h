#pragma once
#include "ui/Widget.h"

// Who is signed in, and the way back to the other characters.
class CharaterInfoWindow : public Widget {
 public:
  Ref<Text> CharacterInfoText;

  void InitializeWidget() override;
  void OnLogout();
  static ComponentParts Parts();
};
