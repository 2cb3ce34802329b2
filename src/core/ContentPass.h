#pragma once
#include "engine/Event.h"
#include "engine/Task.h"

// Finds out what the text language needs of the content, and what of it is missing on the device. What the bundle
// manager knew of an earlier pass must be forgotten.
Task PrepareContent();

// Gets the content for the text language from the address that the bundle manager has, and tells `askPlayer` how many
// kilobytes are missing before it begins. AssetBundleManager::AssetBundleDownloadFail says how it ended.
Task DownloadContent(Callback<float> askPlayer);
