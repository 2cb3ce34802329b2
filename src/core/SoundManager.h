#pragma once
#include "core/ManagerBase.h"

class SoundManagerSetting : public ManagerSetting {};

// Plays music and sounds by the player's volumes.
class SoundManager : public GlobalManager<SoundManagerSetting> {};
