/*
 * Registers the core component types in one call, naming the base as second argument where it
 * matters. Bases stand before what derives from them: ManagerSetting before
 * IngameTestManagerSetting, SoundObject before BgmSound.
 */
#include "core/CoreTypes.h"

#include "core/EventHanlder.h"
#include "core/Global.h"
#include "core/IngameTestManagerSetting.h"
#include "core/PatchScene.h"
#include "core/RecycleObject.h"
#include "core/SoundObject.h"
#include "core/util/DestroyOnStart.h"
#include "core/util/StringTable.h"

void RegisterCoreTypes() {
  RegisterComponent<Global>();
  RegisterComponent<ManagerSetting>();
  RegisterComponent<EventHanlder>();
  RegisterComponent<IngameTestManagerSetting, ManagerSetting>();
  RegisterComponent<DestroyOnStart>();
  RegisterComponent<RecycleObject>();
  RegisterComponent<Tolvane::Scenes::PatchScene>();
  RegisterComponent<SoundObject>();
  RegisterComponent<BgmSound, SoundObject>();
  RegisterComponent<RandomSound>();
  RegisterComponent<StringTable>();
}
