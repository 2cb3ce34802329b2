#pragma once
#ifndef NDEBUG
#include "ui/Page.h"

// For a developer's test scene: makes a battlefield that was opened on its own a battle, as soon as there is a root
// object. Release builds don't have it.
class IngameTesterPage : public Page {
 public:
  Task InitializeIngameTester();
  void OnStarted() override { StartTask(this, InitializeIngameTester()); }
};
#endif
