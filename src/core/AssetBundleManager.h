#pragma once
#include "core/ManagerBase.h"

class AssetBundleManagerSetting : public ManagerSetting {};

// Downloads the content and serves assets from it.
class AssetBundleManager : public GlobalManager<AssetBundleManagerSetting> {};
