#pragma once
#include "core/ManagerBase.h"

class ContentsManagerSetting : public ManagerSetting {};

// Knows which contents are open to the player.
class ContentsManager : public GlobalManager<ContentsManagerSetting> {};
