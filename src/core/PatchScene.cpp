/*
 * Downloads new content when the scene is created, reads the tables and hands over to the
 * SceneAfterPatch found at the root object. That one loads the next scene, or gives up with a
 * message if a step failed.
 */
#include "core/PatchScene.h"

#include "core/AssetBundleManager.h"
#include "core/ContentPass.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "core/HotFix.h"
#include "engine/Log.h"
#include "tables/Messages.h"

namespace Tolvane::Scenes {

static constexpr int kFailed = 1000500;  // the text

HOTFIX_SLOT(PatchScene, 0, OnCreated)
void PatchScene::OnCreated() {
  if (slot0OnCreated) return slot0OnCreated.Call<void>(this);
  StartTask(this, StartDownload());
}

Task PatchScene::StartDownload() {
  AssetBundleManager& bundles = *Global::AssetBundleManager();
  co_await DownloadContent({});
  // The old content doesn't fit the servers any more.
  const bool isComplete = !bundles.AssetBundleDownloadFail();
  // The hotfix comes before the tables are read, and a failed download skips both.
  if (isComplete) bundles.InitHotfix();
  const bool canGoOn = isComplete && Global::DataManager()->ReadTables(false);
  const auto next = Global::SceneObject()->GetBelow<SceneAfterPatch>(Engine::Visit::All);
  if (!next) co_return;
  if (!canGoOn) {
    LogError("The new content can't be used, so the player has to sign in again.");
    next->GiveUp(System::Linq::MessageExtentions::LoginTextMessage(kFailed));
    co_return;
  }
  co_await Seconds(0.1);
  // The object may have been destroyed during the wait.
  if (next) next->LoadNextScene();
}

}  // namespace Tolvane::Scenes
