#pragma once
#include "core/ManagerBase.h"

class PluginManagerSetting : public ManagerSetting {};

// Speaks with the platform's SDK.
class PluginManager : public GlobalManager<PluginManagerSetting> {};
