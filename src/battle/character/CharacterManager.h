#pragma once
#include "core/ManagerBase.h"

class CharacterManagerSetting : public ManagerSetting {};

// Owns the characters and their cache.
class CharacterManager : public GlobalManager<CharacterManagerSetting> {};
