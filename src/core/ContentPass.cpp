/*
 * Takes the bundle manager through one pass: it forgets the earlier one, lists three folders for
 * the platform and reads their manifests, then reports the missing kilobytes and downloads.
 */
#include "core/ContentPass.h"

#include "core/AssetBundleManager.h"
#include "core/DataManager.h"
#include "core/Global.h"

Task PrepareContent() {
  AssetBundleManager& bundles = *Global::AssetBundleManager();
  co_await bundles.DownloadFileSizeInfo();
  const std::string platform = AssetBundleUtility::GetAssetBundlePlatformName();
  // DownloadAssetBundle loads the folders in the order given here.
  bundles.SetDownloadData(platform + "_Hotfix");
  bundles.SetDownloadData(platform + "_Table/" + std::string(Global::DataManager()->LanguageFolder()));
  bundles.SetDownloadData(platform);
  co_await bundles.InitializeManifest();
}

Task DownloadContent(Callback<float> askPlayer) {
  AssetBundleManager& bundles = *Global::AssetBundleManager();
  bundles.DeinitializeManifest();
  co_await NextFrame();
  co_await PrepareContent();
  // The download doesn't wait for an answer.
  askPlayer(bundles.GetDownloadFileSize());
  co_await bundles.DownloadAssetBundle();
}
