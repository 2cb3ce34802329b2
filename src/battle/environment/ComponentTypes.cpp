/*
 * Registers the component types of the battle environment, from weather and water to image effects
 * and markers, with one call for each type. It keeps no state, so a new component of this kind
 * just needs its own line in the function.
 */
#include "battle/BattleTypes.h"
#include "battle/environment/ColorCorrectLUT.h"
#include "battle/environment/LightmapUVGenerator.h"
#include "battle/environment/QHFrameBufferClear.h"
#include "battle/environment/RuntimeMeshBatcher.h"
#include "battle/environment/SceneMarkers.h"
#include "battle/environment/UpdateEnvironment.h"
#include "battle/environment/WaterUpdate.h"

void RegisterEnvironmentTypes() {
  RegisterComponent<UpdateEnvironment>();
  RegisterComponent<ProbeEnvironment>();
  RegisterComponent<DynamicWeatherSystem::DynamicWeather>();
  RegisterComponent<WaterUpdate>();
  RegisterComponent<HDROutput, ImageEffect>();
  // The second argument names the base class: both colour corrections derive from ImageEffect, and
  // the pair states that link.
  RegisterComponent<ColorCorrectLUT, ImageEffect>();
  RegisterComponent<ColorCorrectLUT3D, ImageEffect>();
  RegisterComponent<QHFrameBufferClear>();
  RegisterComponent<RuntimeMeshBatcherController>();
  RegisterComponent<MergedMeshRenderer, MeshRenderer>();
  RegisterComponent<LightmapUVInfo>();
  RegisterComponent<LightmapUVGenerator>();
  RegisterComponent<HideIngameCharacters>();
  RegisterComponent<HideObjectInGame>();
  RegisterComponent<TrapAnchor>();
  RegisterComponent<DisableRendererWhenStart>();
  RegisterComponent<MultithreadedRendererCamera>();
}
