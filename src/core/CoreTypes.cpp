#include "core/CoreTypes.h"

#include "core/AssetBundleManager.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/IngameTestManagerSetting.h"
#include "core/LogManager.h"
#include "core/RecycleManager.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "core/util/AndroidKeyboard.h"
#include "core/util/DestroyOnStart.h"
#include "core/util/StringTable.h"

void RegisterCoreTypes() {
  RegisterComponent<Global>();
  RegisterComponent<ManagerSetting>();
  RegisterComponent<GameManagerSetting, ManagerSetting>();
  RegisterComponent<LogManagerSetting, ManagerSetting>();
  RegisterComponent<AssetBundleManagerSetting, ManagerSetting>();
  RegisterComponent<RecycleManagerSetting, ManagerSetting>();
  RegisterComponent<ResourceManagerSetting, ManagerSetting>();
  RegisterComponent<SoundManagerSetting, ManagerSetting>();
  RegisterComponent<DataManagerSetting, ManagerSetting>();
  RegisterComponent<IngameTestManagerSetting, ManagerSetting>();
  RegisterComponent<AndroidKeyboard>();
  RegisterComponent<DestroyOnStart>();
  RegisterComponent<StringTable>();
}
