#pragma once
#include "ui/UIManager.h"

// Pages that belong to a scene, not to the page manager: those of the login and the character selection.
struct ScenePage {
  virtual ~ScenePage() = default;
  virtual void Init() = 0;  // begins anew, without loading the scene again
};

// The login page shows messages itself, since it comes before the first download.
struct PopupPage {
  virtual ~PopupPage() = default;
  virtual void SetPopup(const PopupData& popup) = 0;
};
