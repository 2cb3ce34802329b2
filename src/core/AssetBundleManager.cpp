/*
 * Runs the download pass and passes asset loads on to the loader. The manifests of the listed
 * folders come first and give the names and hashes of the bundles; DownloadAssetBundle then works
 * through all of them as one queue, handing the front one to the loader while Fetch asks for those
 * behind it. Once a frame CountProgress turns the progress of the requests into samples for the
 * average speed. A failure in either step sets downloadFailed_, which holds back DownloadDone
 * until DeinitializeManifest clears it.
 */
#include "core/AssetBundleManager.h"

#include "base/Numbers.h"
#include "core/Global.h"
#include "core/HotFix.h"
#include "core/LogManager.h"
#include "engine/device/Device.h"

#include <algorithm>
#include <ranges>

using Tolvane::Resource::AssetInfo;

namespace {

constexpr int kRetries = 5;
constexpr double kSecondsBetweenRetries = 2;
constexpr std::size_t kSpeedSamples = 30;
constexpr float kSecondsBetweenAverages = 1;
constexpr std::size_t kBundlesAtOnce = 8;

void AddLog(const std::string& text) {
  if (Global::LogManager()) Global::LogManager()->AddLog(LOG_TYPE::RESOURCE, text);
}

std::string_view LastSegment(std::string_view path) { return path.substr(path.rfind('/') + 1); }

// What the player sees of a bundle's name.
std::string GetBundleName(std::string_view source) {
  // "resources/pages" is shown as "pages", while a name without a slash, such as "hotfix", is
  // shown as nothing.
  return std::string(source.find('/') == source.npos ? "" : LastSegment(source));
}

}  // namespace

std::string AssetBundleUtility::GetAssetBundlePlatformName() {
  return ThisDevice().platform == Platform::IPhone ? "iOS" : "Android";
}

void AssetBundleManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  // The loader must exist before the content source is set, since Loader() dereferences it. The
  // source captures this object, so OnAppEnd takes it away again.
  assetBundleLoader_ = std::make_unique<Tolvane::Resource::AssetBundleLoader>(TaskOwner());
  SetContentSource([this](std::string_view path) { return Loader().LoadAsset(path); });
}

HOTFIX_SLOT(AssetBundleManager, 0, UnLoadBundleByPath)
void AssetBundleManager::UnLoadBundleByPath(std::string_view path) {
  if (slot0UnLoadBundleByPath) return slot0UnLoadBundleByPath.Call<void>(this, path);
  UnLoadBundle(Tolvane::Resource::Common::ExtractBundleNames(path));
}

HOTFIX_SLOT(AssetBundleManager, 0, UnloadAll)
void AssetBundleManager::UnloadAll() {
  if (slot0UnloadAll) return slot0UnloadAll.Call<void>(this);
  AddLog("ABM.UnloadAll()");
  Loader().UnLoadAll();
  DeinitializeManifest();
  bundlesizeInfo_.clear();
  serverURL_.clear();
  Update_Slider_Loading = nullptr;
  Update_Slider_Counting = nullptr;
  Update_DownLoadSpeedInfo = nullptr;
}

// ---- What there is to download

HOTFIX_SLOT(AssetBundleManager, 0, SetDownloadData)
void AssetBundleManager::SetDownloadData(std::string_view url) {
  if (slot0SetDownloadData) return slot0SetDownloadData.Call<void>(this, url);
  // The address is built in here, so SetUrl must come first; a later SetUrl doesn't reach folders
  // that are already listed.
  listDownloadBundleDatas_.push_back(
      std::make_shared<DownloadBundleData>(DownloadBundleData{fmt::format("{}/{}", serverURL_, url), {}, {}}));
}

HOTFIX_SLOT(AssetBundleManager, 0, DeinitializeManifest)
void AssetBundleManager::DeinitializeManifest() {
  if (slot0DeinitializeManifest) return slot0DeinitializeManifest.Call<void>(this);
  listDownloadBundleDatas_.clear();
  // Without this a failure of an earlier pass would keep DownloadDone from being called in the
  // next one.
  downloadFailed_ = false;
  ResetDownloadSpeed();
}

// The list is only for the player's information: without it everything counts as nothing.
Task AssetBundleManager::DownloadFileSizeInfo() {
  const auto request = std::make_shared<HttpRequest>(HttpQuery{
      .url = fmt::format("{}/{}/bundlesizeinfo", serverURL_, AssetBundleUtility::GetAssetBundlePlatformName())});
  co_await request;
  if (!request->Error().empty()) co_return;
  std::string_view text = request->Body();
  while (!text.empty()) {
    const std::string_view line = text.substr(0, text.find('\n'));
    // The last line may lack its line break: for a rest of "ab" the line has 2 characters, and
    // min(3, 2) removes just those.
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    const std::size_t tab = line.find('\t');
    if (tab == line.npos) continue;
    std::string name(line.substr(0, tab));
    std::ranges::replace(name, '\\', '/');
    const std::string_view size = line.substr(tab + 1);
    // What follows a second tab is ignored, and a size that can't be read leaves the bundle out. A
    // line with "resources\pages" and 2048 stores 2 under "resources/pages".
    if (const auto bytes = Numbers::Read<float>(size.substr(0, size.find('\t')))) bundlesizeInfo_[name] = *bytes / 1024;
  }
}

Task AssetBundleManager::InitializeManifest() {
  // Goes through a copy, because the list can be cleared or extended while a manifest is awaited.
  for (const auto& data : std::vector(listDownloadBundleDatas_)) co_await InitailizeManifest(data);
}

Task AssetBundleManager::InitailizeManifest(std::shared_ptr<DownloadBundleData> data) {
  // A second call must not list the missing bundles twice.
  if (data->Manifest) co_return;
  const std::string name(LastSegment(data->url));
  // A folder that ends in "Android_Table/eng" has its manifest at "Android_Table/eng/eng".
  const AssetInfo info{fmt::format("{}/{}", data->url, name), ""};
  AddLog(fmt::format("ABM.InitailizeManifest() - URL: \"{}\"", info.url));
  const auto request = Loader().Request(info);
  co_await request;
  std::string error = request->Error();
  try {
    const auto bundle = request->Take();
    const auto manifest = AssetAs<TextAsset>(bundle ? bundle->Load("ContentManifest") : nullptr);
    if (manifest) data->Manifest = BundleManifest::Parse(manifest->text);
    // This bundle is never given to the loader, so nobody else would destroy its assets. The
    // parsed manifest is all that is kept.
    if (bundle) DestroyAssets(bundle->loaded);
  } catch (const DataError& damage) {
    error = damage.what();
  }
  // The manifest decides, not the error text: a request can succeed and still bring a bundle
  // without a ContentManifest.
  if (!data->Manifest) {
    downloadFailed_ = true;
    AddLog("ABM.InitailizeManifest() - There is No Manifest.");
    ManifestDownloadError(fmt::format("download error {}\n{}", name, error));
    co_return;
  }
  AddLog("ABM.InitailizeManifest() - Manifest has loaded.");
  for (const auto& [bundleName, hash] : data->Manifest->bundles) {
    // The list serves the size and the question of what is missing. DownloadAssetBundle goes
    // through the whole manifest, as cached bundles have to be opened too.
    if (!Loader().IsCached({fmt::format("{}/{}", data->url, bundleName), hash})) {
      data->downloadFileNames.push_back(bundleName);
    }
  }
}

HOTFIX_SLOT(AssetBundleManager, 0, InitHotfix)
void AssetBundleManager::InitHotfix() {
  if (slot0InitHotfix) return slot0InitHotfix.Call<void>(this);
  std::vector<Tolvane::HotFix::Script> scripts;
  // Gives scripts only while the "hotfix" bundle is open, so the download must have got past it.
  // Otherwise Init receives an empty list.
  for (const auto& asset : Loader().LoadAllAssets<Engine::TextAsset>("hotfix")) {
    scripts.push_back({asset->Name(), asset->text});
  }
  hotfixManager_.Init(scripts);
}

HOTFIX_SLOT(AssetBundleManager, 0, GetDownloadFileSize)
float AssetBundleManager::GetDownloadFileSize() const {
  if (slot0GetDownloadFileSize) return slot0GetDownloadFileSize.Call<float>(this);
  float size = 0;
  for (const auto& data : listDownloadBundleDatas_) {
    // A bundle that the server's list doesn't name adds 0, so the sum can be 0 although something
    // is missing.
    for (const std::string& name : data->downloadFileNames) size += GetDownloadFileSize(name);
  }
  return size;
}

HOTFIX_SLOT(AssetBundleManager, 1, GetDownloadFileSize)
float AssetBundleManager::GetDownloadFileSize(std::string_view bundleName) const {
  if (slot1GetDownloadFileSize) return slot1GetDownloadFileSize.Call<float>(this, bundleName);
  const auto found = bundlesizeInfo_.find(bundleName);
  return found == bundlesizeInfo_.end() ? 0 : found->second;
}

bool AssetBundleManager::IsAnythingMissing() const {
  // A folder whose manifest didn't load has no names and counts as complete here;
  // AssetBundleDownloadFail tells the difference.
  return !std::ranges::all_of(listDownloadBundleDatas_,
                              [](const auto& data) { return data->downloadFileNames.empty(); });
}

// ---- The download

// A bundle of a pass, until it is loaded.
struct AssetBundleManager::Download {
  std::string name;
  AssetInfo info;
  std::shared_ptr<Engine::BundleRequest> request = {};
  int failures = 0;     // since it last got further
  float reached = 0;    // before a failure, from 0 to 1
  double start = 0;     // of its request; after a failure, of the next one
  float kilobytes = 0;  // that have to come; 0 also where the server doesn't tell
  float counted = 0;    // the share of them that the speed knows of
};

// Folders without a manifest are left out, and the pass has failed then. Several bundles are asked for at a time, or
// each would cost a way to the server and back, or a frame where it is on the device. They are loaded in their order.
Task AssetBundleManager::DownloadAssetBundle() {
  std::deque<Download> bundles;
  for (const auto& data : listDownloadBundleDatas_) {
    if (!data->Manifest) continue;
    for (const auto& [name, hash] : data->Manifest->bundles) {
      bundles.push_back({name, {fmt::format("{}/{}", data->url, name), hash}});
    }
  }
  ResetDownloadSpeed();
  float handled = 0;
  const float all = static_cast<float>(bundles.size());
  Update_Slider_Counting(handled, all);
  while (!bundles.empty()) {
    Download& present = bundles.front();
    const std::string shownName = GetBundleName(present.name);
    if (Fetch(present)) {
      Update_Slider_Loading(shownName, 1);
      // There is no request if the loader had this version open before the pass asked for it.
      if (present.request) {
        Loader().Add(present.name, present.info, *present.request);
        AddLog(fmt::format("ABM.DownloadAssetBundle(\"{}\") -> {:.1f} sec, URL: \"{}\"", present.name,
                           Time().sinceStart - present.start, present.info.url));
      }
      // Must come before pop_front, which destroys the name that `present` refers to.
      for (const auto& data : listDownloadBundleDatas_) std::erase(data->downloadFileNames, present.name);
      bundles.pop_front();
      Update_Slider_Counting(++handled, all);
      // Goes on without waiting for a frame, so bundles that arrived ahead of their turn are all
      // handled in one go.
      continue;
    }
    // The first attempt and five more may fail without getting further; the sixth failure in a row
    // ends the pass. Only the front bundle can end it, so one further back that has given up waits
    // until its turn. What was loaded so far stays loaded.
    if (present.failures > kRetries) {
      downloadFailed_ = true;
      co_return;
    }
    // These are the second to the eighth bundle. The result isn't needed: a finished one keeps its
    // request until it is at the front.
    for (Download& next : bundles | std::views::take(kBundlesAtOnce) | std::views::drop(1)) Fetch(next);
    Update_DownLoadSpeedInfo(averageDownloadSpeed_);
    if (present.request) Update_Slider_Loading(shownName, present.request->Progress());
    co_await EndOfFrame();
    // Must run before the next Fetch, which drops a failed request, and before a finished bundle
    // leaves the queue. Their last progress would be lost to the speed otherwise.
    CountProgress(bundles);
  }
  // A manifest that failed earlier counts here too, even if all bundles of the other folders have
  // arrived.
  if (!downloadFailed_) DownloadDone(*this);
}

// Whether the bundle is here. Until then it is asked for, and again some time after each failure.
bool AssetBundleManager::Fetch(Download& bundle) {
  // Asked first, since LoadAssetAsync may have brought the same version in the meantime.
  if (Loader().IsLoaded(bundle.name, bundle.info.hash)) return true;
  const double now = Time().sinceStart;
  if (!bundle.request) {
    if (bundle.failures > kRetries || now < bundle.start) return false;
    bundle.start = now;
    // A cached bundle counts as 0, or reading from the device would pass for download speed.
    bundle.kilobytes = Loader().IsCached(bundle.info) ? 0 : GetDownloadFileSize(bundle.name);
    bundle.request = Loader().Request(bundle.info);
  }
  if (bundle.request->keepWaiting()) return false;
  if (bundle.request->Error().empty()) return true;
  AddLog(fmt::format("{}  ABM.DownloadAssetBundle Error (\"{}\") -> URL: \"{}\"", bundle.request->Error(), bundle.name,
                     bundle.info.url));
  // A bad connection breaks many times while several bundles share it. One that gets further each time will arrive.
  const float reached = bundle.request->Progress();
  // Failing at 0.3, then at 0.5, leaves the count at 1 each time; failing at 0.5 once more makes
  // it 2.
  bundle.failures = reached > bundle.reached ? 1 : bundle.failures + 1;
  bundle.reached = std::max(bundle.reached, reached);
  bundle.request = nullptr;
  bundle.start = now + kSecondsBetweenRetries;
  return false;
}

// Adds up what came of all bundles in this frame.
void AssetBundleManager::CountProgress(std::deque<Download>& bundles) {
  float kilobytes = 0;
  bool isAnyOnItsWay = false;
  for (Download& bundle : bundles | std::views::take(kBundlesAtOnce)) {
    if (!bundle.request || bundle.kilobytes == 0) continue;
    isAnyOnItsWay = isAnyOnItsWay || bundle.request->keepWaiting();
    // It is 0 until the server answers. What is left of a cut download counts once.
    const float progress = bundle.request->Progress();
    if (progress == 0) continue;
    // With 1000 kilobytes, going from 0.4 to 0.5 adds 100. Falling from 0.4 to 0.1 adds nothing,
    // and the count goes on from 0.1, because those kilobytes then travel again.
    kilobytes += bundle.kilobytes * std::max(progress - bundle.counted, 0.f);
    bundle.counted = progress;
  }
  // A frame in which nothing came still counts while a request is waiting, so a stalled connection
  // lowers the average. Frames without any download are left out.
  if (isAnyOnItsWay || kilobytes > 0) UpdateDownloadSpeed(Time().unscaledDelta, kilobytes);
}

void AssetBundleManager::ResetDownloadSpeed() {
  downloadTimeAndSizeList_.clear();
  averageDownloadSpeed_ = -1;
}

void AssetBundleManager::UpdateDownloadSpeed(float elapsedTime, float downloadedsize) {
  downloadTimeAndSizeList_.push_back({elapsedTime, downloadedsize});
  if (downloadTimeAndSizeList_.size() > kSpeedSamples) downloadTimeAndSizeList_.pop_front();
  // The countdown starts at 0, so the first sample sets it to 1 second. At 0.05 seconds a frame it
  // runs out after some 20 samples, too few for an average; the next time, about a second later,
  // there are 30.
  averageDownloadSpeedUpdateRemainTime_ -= elapsedTime;
  if (averageDownloadSpeedUpdateRemainTime_ >= 0) return;
  averageDownloadSpeedUpdateRemainTime_ = kSecondsBetweenAverages;
  averageDownloadSpeed_ = CalculateAverageDownloadSpeed();
}

float AssetBundleManager::CalculateAverageDownloadSpeed() const {
  if (downloadTimeAndSizeList_.size() < kSpeedSamples) return -1;
  Sample sum{};
  for (const Sample& sample : downloadTimeAndSizeList_) {
    sum.seconds += sample.seconds;
    sum.kilobytes += sample.kilobytes;
  }
  // Divides the sums, so that long frames weigh more: 100 kilobytes in 0.1 seconds and none in 0.3
  // make 250 per second, not the 500 that averaging both rates would give.
  return sum.seconds > 0 ? sum.kilobytes / sum.seconds : -1;
}
