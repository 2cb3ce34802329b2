#pragma once
#include "engine/Event.h"
#include "engine/Task.h"

// Gets the content for the text language from the address that the bundle manager has, and tells `askPlayer` how many
// kilobytes are missing before it begins. AssetBundleManager::AssetBundleDownloadFail says how it ended.
Task DownloadContent(Callback<float> askPlayer);
