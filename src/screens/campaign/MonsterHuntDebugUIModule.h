#pragma once
#ifndef NDEBUG
#include "engine/widgets/Slider.h"
#include "tables/HuntTable.h"
#include "ui/controls/UIModule.h"

// For developers: wins a stage on the game server several times without a battle. Release builds don't have it.
class MonsterHuntDebugUIModule : public MonoUIModule {
 public:
  Ref<SceneObject> _testWinButton;
  Ref<Slider> _testWinSlider;  // how often

  void SetInfo(const TBL::HuntTable::MonsterHunt::Handle& stage);
  void TestWin();  // ends with the panel, or with the first failure
  void OnDisabled() override { OnExitModule(); }
  static ComponentParts Parts();

 private:
  void Win(int times);

  TBL::HuntTable::MonsterHunt::Handle stage_;
};
#endif
