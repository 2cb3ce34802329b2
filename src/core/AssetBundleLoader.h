#pragma once
#include "engine/Event.h"
#include "engine/Storage.h"
#include "engine/Task.h"
#include "engine/assets/Bundle.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Tolvane::Resource {

// The names that a path stands for, such as "resources/pages" and "Login" for "Pages/Login".
namespace Common {
std::string ExtractBundleNames(std::string_view path);
std::string ExtractAssetNames(std::string_view path);
}  // namespace Common

// Where a version of a bundle comes from.
struct AssetInfo {
  std::string url;
  std::string hash;
};

// The downloaded bundles by name, and the assets in them by path. A bundle that was unloaded is loaded again when one
// of its assets is asked for.
class AssetBundleLoader {
 public:
  // What a load gives: none where there is no such asset, or it is damaged.
  using Action = Callback<const Ref<Object>&>;

  explicit AssetBundleLoader(Ref<Component> taskOwner) : taskOwner_(std::move(taskOwner)) {}
  Ref<Component> TaskOwner() const { return taskOwner_; }

  Ref<Object> LoadAsset(std::string_view path);
  // Calls back once, but for an empty path. An asset that was loaded before comes at once, others in a later frame.
  Task LoadAssetAsync(std::string path, Action action);
  // Those of a loaded bundle that are a T, in the order of packing.
  template <class T>
  std::vector<Ref<T>> LoadAllAssets(std::string_view bundleName) {
    std::vector<Ref<T>> assets;
    for (const Ref<Object>& asset : LoadAllAssets(bundleName)) {
      if (const Ref<T> as = AssetAs<T>(asset)) assets.push_back(as);
    }
    return assets;
  }
  std::vector<Ref<Object>> LoadAllAssets(std::string_view bundleName);

  // Its assets stay usable unless they go too.
  void UnLoad(std::string_view bundleName, bool unLoadAllObject);
  void UnLoadAll();  // with all assets

  bool IsLoaded(std::string_view bundleName, std::string_view hash) const;
  bool IsCached(const AssetInfo& info) const { return cache_.Has(info.url, info.hash); }
  // One request serves all that wait for the same version at the same time.
  std::shared_ptr<BundleRequest> Request(const AssetInfo& info);
  // Keeps what a request brought; another version goes, with its assets.
  void Add(std::string_view bundleName, const AssetInfo& info, BundleRequest& request);

 private:
  struct Entry {
    AssetInfo info;
    std::unique_ptr<Bundle> bundle;  // none while it is unloaded
    Bundle::LoadedAssets assets;     // then what was loaded from it
  };

  Entry* Find(std::string_view bundleName);
  static void Open(Entry& entry, std::unique_ptr<Bundle> bundle);
  static Ref<Object> LoadFrom(Entry& entry, std::string_view assetName);

  Ref<Component> taskOwner_;
  const BundleCache cache_{.folder = Files().dataFolder + "/bundles"};
  std::map<std::string, Entry, std::less<>> bundles_;
  std::map<std::string, std::weak_ptr<BundleRequest>> requests_;  // by file in the cache
};

}  // namespace Tolvane::Resource
