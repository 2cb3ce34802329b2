/*
 * Maps asset paths to bundles and serves assets from entries that stay in bundles_ while their
 * bundle is closed. LoadAsset reopens a closed bundle from the cache; LoadAssetAsync first awaits
 * a shared request, lets Add put the result in place and then ends in LoadAsset too. UnLoad moves
 * the loaded assets from the bundle into its entry, and Open hands them to the next bundle.
 */
#include "core/AssetBundleLoader.h"

#include "core/HotFix.h"
#include "engine/Log.h"

namespace Tolvane::Resource {

HOTFIX_SLOT(Common, 0, ExtractBundleNames)
std::string Common::ExtractBundleNames(std::string_view path) {
  if (slot0ExtractBundleNames) return slot0ExtractBundleNames.Call<std::string>(path);
  std::string name(path);
  for (char& letter : name) {
    if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
  }
  // The name is in lower case by now, so "ScriptTable/eng/Item" ends here, whatever folder
  // follows.
  if (name.find("scripttable") != name.npos) return "table-bundle";
  const std::size_t end = name.rfind('/');
  return end == name.npos ? "resources" : "resources/" + name.substr(0, end);
}

HOTFIX_SLOT(Common, 0, ExtractAssetNames)
std::string Common::ExtractAssetNames(std::string_view path) {
  if (slot0ExtractAssetNames) return slot0ExtractAssetNames.Call<std::string>(path);
  // Without a slash rfind gives npos, and npos + 1 wraps to 0, so "Version" is returned whole.
  // Case is kept, unlike in bundle names.
  return std::string(path.substr(path.rfind('/') + 1));
}

AssetBundleLoader::Entry* AssetBundleLoader::Find(std::string_view bundleName) {
  const auto found = bundles_.find(bundleName);
  return found == bundles_.end() ? nullptr : &found->second;
}

Ref<Object> AssetBundleLoader::LoadFrom(Entry& entry, std::string_view assetName) {
  if (!entry.bundle) return nullptr;
  try {
    return entry.bundle->Load(assetName);
  } catch (const std::exception& error) {
    LogError(fmt::format("{}: {}", entry.info.url, error.what()));
    return nullptr;
  }
}

// Never waits for the network.
Ref<Object> AssetBundleLoader::LoadAsset(std::string_view path) {
  Entry* const entry = Find(Common::ExtractBundleNames(path));
  if (!entry) return nullptr;
  // If the cache gives nothing, the entry stays closed and LoadFrom returns null.
  if (!entry->bundle) Open(*entry, cache_.Read(entry->info.url, entry->info.hash));
  return LoadFrom(*entry, Common::ExtractAssetNames(path));
}

Task AssetBundleLoader::LoadAssetAsync(std::string path, Action action) {
  if (path.empty()) co_return;
  const std::string bundleName = Common::ExtractBundleNames(path);
  const Entry* entry = Find(bundleName);
  if (entry && !entry->bundle) {
    // A copy, because Add can give the entry another hash during the wait.
    const AssetInfo info = entry->info;
    const auto request = Request(info);
    co_await request;
    if (!request->Error().empty()) LogError(fmt::format("{}: {}", info.url, request->Error()));
    // A newer version may have come meanwhile.
    entry = Find(bundleName);
    if (entry && !entry->bundle && entry->info.hash == info.hash) Add(bundleName, info, *request);
  } else if (entry && !entry->bundle->Loaded(Common::ExtractAssetNames(path))) {
    co_await NextFrame();
  }
  // Reached after a failed request too, so the action is called with null if the cache can't help
  // either.
  action(LoadAsset(path));
}

std::vector<Ref<Object>> AssetBundleLoader::LoadAllAssets(std::string_view bundleName) {
  std::vector<Ref<Object>> assets;
  Entry* const entry = Find(bundleName);
  if (!entry || !entry->bundle) return assets;
  for (const std::string& name : entry->bundle->Names()) assets.push_back(LoadFrom(*entry, name));
  return assets;
}

HOTFIX_SLOT(AssetBundleLoader, 0, UnLoad)
void AssetBundleLoader::UnLoad(std::string_view bundleName, bool unLoadAllObject) {
  if (slot0UnLoad) return slot0UnLoad.Call<void>(this, bundleName, unLoadAllObject);
  Entry* const entry = Find(bundleName);
  if (!entry) return;
  // The assets must leave before the bundle is destroyed. Those of a closed bundle are in the
  // entry already, so a later call with unLoadAllObject still finds them.
  if (entry->bundle) entry->assets = std::move(entry->bundle->loaded);
  entry->bundle = nullptr;
  if (unLoadAllObject) DestroyAssets(entry->assets);
}

HOTFIX_SLOT(AssetBundleLoader, 0, UnLoadAll)
void AssetBundleLoader::UnLoadAll() {
  if (slot0UnLoadAll) return slot0UnLoadAll.Call<void>(this);
  // UnLoad erases no entry, so the iteration stays valid and LoadAsset can open the bundles again.
  for (const auto& [name, entry] : bundles_) UnLoad(name, true);
}

HOTFIX_SLOT(AssetBundleLoader, 0, IsLoaded)
bool AssetBundleLoader::IsLoaded(std::string_view bundleName, std::string_view hash) const {
  if (slot0IsLoaded) return slot0IsLoaded.Call<bool>(this, bundleName, hash);
  const auto found = bundles_.find(bundleName);
  return found != bundles_.end() && found->second.bundle && found->second.info.hash == hash;
}

std::shared_ptr<BundleRequest> AssetBundleLoader::Request(const AssetInfo& info) {
  auto& shared = requests_[cache_.FileOf(info.url, info.hash)];
  auto request = shared.lock();
  // A finished request isn't shared, even if someone still holds it. The map has weak pointers, so
  // those who wait keep a request alive.
  if (!request || !request->keepWaiting()) {
    request = std::make_shared<BundleRequest>(cache_, info.url, info.hash);
    shared = request;
  }
  return request;
}

void AssetBundleLoader::Add(std::string_view bundleName, const AssetInfo& info, BundleRequest& request) {
  if (IsLoaded(bundleName, info.hash)) return;  // by another who waited
  auto bundle = request.Take();
  if (!bundle) return;
  Entry& entry = bundles_[std::string(bundleName)];
  // Must come before Open, which would hand the old version's assets to the new bundle. With the
  // same hash they are kept for it.
  if (entry.info.hash != info.hash) UnLoad(bundleName, true);
  entry.info = info;
  Open(entry, std::move(bundle));
}

// Nobody can tell whether an asset is still in use. So one that outlived its bundle is used again, or each turn of
// loading and unloading would leave another copy.
void AssetBundleLoader::Open(Entry& entry, std::unique_ptr<Bundle> bundle) {
  // Without a bundle the assets stay in the entry for a later attempt.
  if (bundle) bundle->loaded = std::exchange(entry.assets, {});
  entry.bundle = std::move(bundle);
}

}  // namespace Tolvane::Resource
