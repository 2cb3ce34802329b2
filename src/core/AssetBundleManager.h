#pragma once
#include "core/AssetBundleLoader.h"
#include "core/HotFix.h"
#include "core/ManagerBase.h"

#include <deque>
#include <optional>

class AssetBundleManagerSetting : public ManagerSetting {};

namespace AssetBundleUtility {
// The content server's folder for this device.
std::string GetAssetBundlePlatformName();
}  // namespace AssetBundleUtility

// One folder of the content server in a download pass. Its manifest is the bundle that is named after the folder.
struct DownloadBundleData {
  std::string url;
  std::optional<BundleManifest> Manifest;      // none until it is loaded
  std::vector<std::string> downloadFileNames;  // the bundles that aren't on the device yet
};

// Downloads the content and serves assets from it. A download pass, which a task drives:
//
//   manager.SetUrl(address);
//   manager.DeinitializeManifest();
//   co_await manager.DownloadFileSizeInfo();
//   manager.SetDownloadData(folder);            // for each folder
//   co_await manager.InitializeManifest();      // now GetDownloadFileSize() tells what is missing
//   co_await manager.DownloadAssetBundle();     // then AssetBundleDownloadFail() tells whether all of it is here
class AssetBundleManager : public GlobalManager<AssetBundleManagerSetting> {
 public:
  using UpdateSliderLoading = Callback<const std::string&, float>;
  using UpdateSliderCounting = Callback<float, float>;
  using UpdateDownLoadSpeedInfo = Callback<float>;

  // How a pass goes on.
  UpdateSliderLoading Update_Slider_Loading;           // the present bundle, and its progress from 0 to 1
  UpdateSliderCounting Update_Slider_Counting;         // bundles handled, and all of them
  UpdateDownLoadSpeedInfo Update_DownLoadSpeedInfo;    // kilobytes per second; -1 while it isn't known
  Callback<AssetBundleManager&> DownloadDone;          // after the last bundle, unless something failed
  Callback<const std::string&> ManifestDownloadError;  // the text for the player; the game can't go on without it

  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void OnAppEnd() override {
    SetContentSource(nullptr);
    if (assetBundleLoader_) UnloadAll();
  }

  void SetUrl(std::string url) { serverURL_ = std::move(url); }
  void SetDownloadData(std::string_view url);
  Task DownloadFileSizeInfo();
  Task InitializeManifest();
  void DeinitializeManifest();
  Task DownloadAssetBundle();
  bool AssetBundleDownloadFail() const { return downloadFailed_; }

  // Runs the scripts that came with the content.
  void InitHotfix();

  // In kilobytes, by the server's list: all that is missing on the device, or one bundle.
  float GetDownloadFileSize() const;
  float GetDownloadFileSize(std::string_view bundleName) const;
  bool IsAnythingMissing() const;  // also where the server doesn't tell the sizes

  Tolvane::Resource::AssetBundleLoader& Loader() { return *assetBundleLoader_; }
  Ref<Object> LoadAsset(std::string_view path) { return Loader().LoadAsset(path); }
  Task LoadAssetAsync(std::string path, Tolvane::Resource::AssetBundleLoader::Action action) {
    return Loader().LoadAssetAsync(std::move(path), std::move(action));
  }
  // What was loaded from it stays.
  void UnLoadBundle(std::string_view bundleName) { Loader().UnLoad(bundleName, false); }
  void UnLoadBundleByPath(std::string_view path);
  // Forgets everything but DownloadDone, the address of the server too.
  void UnloadAll();

 private:
  struct Sample {
    float seconds;
    float kilobytes;
  };

  struct Download;

  Task InitailizeManifest(std::shared_ptr<DownloadBundleData> data);
  bool Fetch(Download& bundle);
  void CountProgress(std::deque<Download>& bundles);
  void ResetDownloadSpeed();
  void UpdateDownloadSpeed(float elapsedTime, float downloadedsize);
  float CalculateAverageDownloadSpeed() const;

  std::unique_ptr<Tolvane::Resource::AssetBundleLoader> assetBundleLoader_;
  Tolvane::HotFix::HotFixManager hotfixManager_;
  std::string serverURL_;
  std::map<std::string, float, std::less<>> bundlesizeInfo_;  // kilobytes
  std::vector<std::shared_ptr<DownloadBundleData>> listDownloadBundleDatas_;
  bool downloadFailed_ = false;  // since the last DeinitializeManifest
  std::deque<Sample> downloadTimeAndSizeList_;
  float averageDownloadSpeed_ = -1;
  float averageDownloadSpeedUpdateRemainTime_ = 0;
};
