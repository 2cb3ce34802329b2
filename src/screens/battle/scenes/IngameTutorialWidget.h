#pragma once
#include "ui/Widget.h"

// Explains battles page by page, while nobody but the player acts.
class IngameTutorialWidget : public Widget {
 public:
  Ref<Text> _titleText, _contentText, _skipText;  // the first page's are those of the layout

  void InitializeWidget() override;
  void OnDisabled() override;
  void Update() override;
  void OnClickTutorialStep();  // to the next page; the last one closes it
  static ComponentParts Parts();

 private:
  int _curStep = 0;
  bool _originBattleMode = false;
};
