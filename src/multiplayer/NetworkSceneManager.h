#pragma once
#include "core/ManagerBase.h"

class NetworkSceneManagerSetting : public ManagerSetting {};

// Keeps the battles of several players in step.
class NetworkSceneManager : public GlobalManager<NetworkSceneManagerSetting> {};
