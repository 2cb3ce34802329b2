#pragma once
#include "core/ManagerBase.h"

class UIManagerSetting : public ManagerSetting {};

// Shows popups, toasts and overlays.
class UIManager : public GlobalManager<UIManagerSetting> {};
