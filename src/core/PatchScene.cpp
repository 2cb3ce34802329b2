#include "core/PatchScene.h"

#include "core/AssetBundleManager.h"
#include "core/ContentPass.h"
#include "core/DataManager.h"
#include "core/Global.h"

namespace Tolvane::Scenes {

void PatchScene::OnCreated() { StartTask(this, StartDownload()); }

Task PatchScene::StartDownload() {
  AssetBundleManager& bundles = *Global::AssetBundleManager();
  while (true) {
    co_await DownloadContent({});
    if (!bundles.AssetBundleDownloadFail()) break;
    co_await RealSeconds(5);  // the old content doesn't fit the servers any more
  }
  bundles.InitHotfix();
  Global::DataManager()->ReadTables(false);
  co_await Seconds(0.1);
  const auto next = Global::SceneObject()->GetBelow<SceneAfterPatch>(Engine::Visit::All);
  if (next) next->LoadNextScene();
}

}  // namespace Tolvane::Scenes
