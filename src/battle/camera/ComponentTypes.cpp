#include "battle/BattleTypes.h"
#include "battle/camera/PlayerCamera.h"

void RegisterCameraTypes() { RegisterComponent<PlayerCamera>(); }
