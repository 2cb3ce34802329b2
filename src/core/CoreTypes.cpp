#include "core/CoreTypes.h"

#include "core/Global.h"
#include "core/IngameTestManagerSetting.h"
#include "core/RecycleObject.h"
#include "core/util/AndroidKeyboard.h"
#include "core/util/DestroyOnStart.h"
#include "core/util/StringTable.h"

void RegisterCoreTypes() {
  RegisterComponent<Global>();
  RegisterComponent<ManagerSetting>();
  RegisterComponent<IngameTestManagerSetting, ManagerSetting>();
  RegisterComponent<AndroidKeyboard>();
  RegisterComponent<DestroyOnStart>();
  RegisterComponent<RecycleObject>();
  RegisterComponent<StringTable>();
}
