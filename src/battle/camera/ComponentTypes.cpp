/*
 * Registers the battle camera, its shakes and its two picture filters as components, the filters
 * also as `ImageEffect`.
 */
#include "battle/BattleTypes.h"
#include "battle/camera/CameraFilter.h"
#include "battle/camera/CameraShake.h"
#include "battle/camera/PlayerCamera.h"

void RegisterCameraTypes() {
  RegisterComponent<PlayerCamera>();
  RegisterComponent<CameraShaker>();
  RegisterComponent<CameraShakeEffect>();
  RegisterComponent<GrayScale, ImageEffect>();
  RegisterComponent<MotionBlur, ImageEffect>();
}
