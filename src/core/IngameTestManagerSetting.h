#pragma once
#include "core/ManagerBase.h"

// Settings of the developer's battle tests. The root object carries them; no manager goes with them.
class IngameTestManagerSetting : public ManagerSetting {};
