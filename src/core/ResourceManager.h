#pragma once
#include "core/ManagerBase.h"

class ResourceManagerSetting : public ManagerSetting {};

// Loads assets and scenes by path.
class ResourceManager : public GlobalManager<ResourceManagerSetting> {};
