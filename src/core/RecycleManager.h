#pragma once
#include "core/ManagerBase.h"

class RecycleManagerSetting : public ManagerSetting {};

// Keeps pools of scene objects.
class RecycleManager : public GlobalManager<RecycleManagerSetting> {};
