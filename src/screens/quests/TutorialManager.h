#pragma once
#include "core/ManagerBase.h"

class TutorialManagerSetting : public ManagerSetting {};

// Leads the player through the tutorial. It takes no settings.
class TutorialManager : public GlobalManager<TutorialManagerSetting> {
 public:
  void OnAppStart(const Ref<ManagerSetting>&) override {}
};
