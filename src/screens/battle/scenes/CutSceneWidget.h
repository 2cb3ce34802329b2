#pragma once
#include "ui/Widget.h"

// The monster that a cutscene introduces.
struct CutsceneUIData {
  int monsterID = 0, level = 0;
};

// Its name, as long as its cutscene plays, and that a touch skips it.
class CutSceneWidget : public Widget {
 public:
  Ref<Text> MonsterName;
  Ref<Text> MonsterInfomation;
  Ref<Text> _skipText;

  void InitializeWidget(const Value& data) override;
  void Update() override;
  static ComponentParts Parts();

 private:
  bool hasBegun_ = false;
  float waited_ = 0;  // for the cutscene, which is still being loaded
};
