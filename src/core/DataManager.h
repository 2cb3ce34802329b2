#pragma once
#include "core/ManagerBase.h"

class DataManagerSetting : public ManagerSetting {};

// Owns the data tables and the player's state.
class DataManager : public GlobalManager<DataManagerSetting> {};
