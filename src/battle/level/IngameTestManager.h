#pragma once
#include "battle/Forward.h"
#include "core/IngameTestManagerSetting.h"
#include "engine/Task.h"

// Lets a developer try a stage without the game server's conditions, with one of the local players. It isn't one of the
// managers that every client has: whoever wants it makes it and calls its update each frame.
class IngameTestManager : public GlobalManager<IngameTestManagerSetting> {
 public:
  void Update() override;
  void StartIngameTest();
  Task SummonTestMonster();  // where the pointer is

 private:
  bool once_ = false;
};
