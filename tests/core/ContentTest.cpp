/*
 * Exercises the download, storage and loading of content against a local server. The fixture
 * writes a small content tree, packs it into bundles and boots a client with all its managers.
 * Tests change files and call Pack() to publish another version, or tell the server to fail, cut
 * off or stay silent; then they run a pass and compare what was requested and what can be loaded
 * afterwards. Simulated time moves with the frames, while the server answers in real time.
 */
#include "app/Managers.h"
#include "core/AssetBundleManager.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "core/PatchScene.h"
#include "core/RecycleObject.h"
#include "core/ResourceManager.h"
#include "engine/World.h"
#include "network/NetworkManager.h"
#include "server/ContentFiles.h"
#include "server/ContentServer.h"
#include "ui/PageManager.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

using Lines = std::vector<std::string>;

// A client with all its managers, and a server with a little content.
class ContentTest : public testing::Test {
 protected:
  ContentTest() {
    Write("content/resources/Pages/Login.json", R"({"name": "Login", "components": ["RecycleObject"]})");
    Write("content/resources/Pages/Notes.txt", "notes");
    Write("content/resources/Top.txt", "top");
    Write("content/hotfix/b.lua", "second");
    Write("content/hotfix/a.lua", "first");
    Write("content/builtin/Widgets/Popup.json", R"({"name": "Popup"})");
    Write("content/scenes/Lobby.json", R"([{"name": "Lobby"}])");
    Write("tables/eng/ItemTable", "items");
    Write("tables/eng/LoginMessageTable", "hello");
    Write("tables/kor/ItemTable", "other items");
    // Packing has to come first, as the built-in bundle is read from the packed folder a few lines
    // below.
    Pack();
    world_.files.dataFolder = (folder_ / "device").string();
    world_.files.contentFolder = (folder_ / "content").string();
    world_.builtIn = std::make_unique<Bundle>(*Storage{folder_.string(), ""}.ReadContent("packed/builtin"));
    RegisterAllTypes();
    SetUpdateOrder();
    Global::ManagerMakers = AllManagers();
    owner_ = SceneObject::Create("Global");
    owner_->Add<Global>();
    bundles().DownloadDone = {owner_, [this](AssetBundleManager&) { ++passes_; }};
    bundles().ManifestDownloadError = {owner_, [this](const std::string& text) { errors_.push_back(text); }};
  }
  ~ContentTest() override { fs::remove_all(folder_); }

  static AssetBundleManager& bundles() { return *Global::AssetBundleManager(); }
  static ResourceManager& resources() { return *Global::ResourceManager(); }

  void Write(const std::string& name, std::string_view text) const {
    fs::create_directories((folder_ / name).parent_path());
    std::ofstream(folder_ / name) << text;
  }
  void Pack() const { PackContent(folder_ / "content", folder_ / "tables", folder_ / "packed"); }

  // Runs frames until the task has ended.
  void Run(Task routine, double frameSeconds = 0.5) {
    const Task task = Global::StartCoroutine(std::move(routine));
    // Each frame moves the simulated clock by frameSeconds but sleeps one real millisecond, which
    // gives the server time to answer. The limit on frames turns a routine that never ends into a
    // failed check instead of a hanging test.
    for (int frame = 0; task.IsRunning() && frame < 10'000; ++frame) {
      world_.RunFrame(frameSeconds);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_FALSE(task.IsRunning());
  }

  // The order matters: the folders are named before their manifests are fetched, and the missing
  // size is read between manifests and download, because afterwards it is 0.
  static Task Pass(ContentTest* self) {
    AssetBundleManager& manager = bundles();
    manager.SetUrl(self->server_.Url());
    manager.DeinitializeManifest();
    manager.Update_Slider_Counting = {self->owner_, [self](float done, float all) { self->count_ = {done, all}; }};
    co_await manager.DownloadFileSizeInfo();
    for (const char* folder : {"Android_Hotfix", "Android_Table/eng", "Android"}) manager.SetDownloadData(folder);
    co_await manager.InitializeManifest();
    self->missing_ = manager.GetDownloadFileSize();
    co_await manager.DownloadAssetBundle();
  }
  // A whole pass; gives what the server was asked for, sorted, as several bundles are on their way at a time.
  Lines Download(double frameSeconds = 0.5) {
    Run(Pass(this), frameSeconds);
    Lines asked = server_.TakeRequests();
    // Manifests and the size list are fetched whether or not content has changed, so they would
    // blur the comparison. A path is dropped when it occurs anywhere in kAlways.
    std::erase_if(asked, [](const std::string& path) { return kAlways.find(path) != std::string_view::npos; });
    std::ranges::sort(asked);
    return asked;
  }
  static constexpr std::string_view kAlways =
      "/Android/bundlesizeinfo /Android_Hotfix/Android_Hotfix /Android_Table/eng/eng /Android/Android";

  // Gives "none" for a missing asset and also for one that is not a text. The false asks for
  // downloaded content, not for the built-in bundle.
  std::string Text(std::string_view path) const {
    const auto asset = resources().LoadAsset<TextAsset>(path, false);
    return asset ? asset->text : "none";
  }

  // server_ is built from folder_, so folder_ has to be declared above it. The process id keeps
  // test processes that run side by side apart.
  const fs::path folder_ = fs::temp_directory_path() / ("content-test-" + std::to_string(getpid()));
  World world_;
  ContentServer server_{(folder_ / "packed/server").string()};
  Ref<SceneObject> owner_;
  int passes_ = 0;
  Lines errors_;
  std::pair<float, float> count_;
  float missing_ = 0;
};

// Kept in the order in which Download() sorts: '/' comes before '_', so the Android folder leads.
const Lines kAll = {"/Android/resources", "/Android/resources/pages", "/Android_Hotfix/hotfix",
                    "/Android_Table/eng/table-bundle"};

TEST_F(ContentTest, ASecondPassDownloadsOnlyWhatHasChanged) {
  EXPECT_EQ(Download(), kAll);
  EXPECT_GT(missing_, 0);
  EXPECT_EQ(bundles().GetDownloadFileSize(), 0);  // none any more
  EXPECT_EQ(count_, std::pair(4.f, 4.f));
  EXPECT_EQ(passes_, 1);
  const auto scripts = bundles().Loader().LoadAllAssets<TextAsset>("hotfix");
  ASSERT_EQ(scripts.size(), 2u);
  // The assets come in the order of their names, although b.lua was written first.
  EXPECT_EQ(scripts[0]->text + scripts[1]->text, "firstsecond");
  const auto login = resources().LoadAsset<SceneObject>("Pages/Login", false);

  EXPECT_EQ(Download(), Lines{});
  EXPECT_EQ(missing_, 0);
  EXPECT_TRUE(login);

  bundles().UnloadAll();          // as at the next start
  EXPECT_EQ(Text("Top"), "top");  // still on the device
  EXPECT_EQ(Download(), Lines{});
  // A pass with nothing to download still reports that it is done, so three passes are counted
  // here.
  EXPECT_EQ(passes_, 3);

  EXPECT_EQ(Text("pages/Notes"), "notes");
  Write("content/resources/Pages/Notes.txt", "new notes");
  Pack();
  EXPECT_EQ(Download(), Lines{"/Android/resources/pages"});
  EXPECT_EQ(Text("pages/Notes"), "new notes");
  bundles().UnLoadBundleByPath("pages/Notes");
  EXPECT_EQ(Text("pages/Notes"), "new notes");
}

TEST_F(ContentTest, LoadingAndUnloadingLeavesNoCopies) {
  Download();
  const auto notes = resources().LoadAsset<TextAsset>("Pages/Notes", false);
  // Unloading the bundle leaves an asset that was loaded from it alive, and the next load has to
  // find that same object instead of making a second one.
  bundles().UnLoadBundleByPath("Pages/Notes");
  EXPECT_TRUE(notes);
  EXPECT_EQ(resources().LoadAsset<TextAsset>("Pages/Notes", false), notes);

  // With another version the old one's assets go, also those of an unloaded bundle.
  bundles().UnLoadBundleByPath("Pages/Notes");
  Write("content/resources/Pages/Notes.txt", "new notes");
  Pack();
  Download();
  EXPECT_FALSE(notes);
  EXPECT_EQ(Text("Pages/Notes"), "new notes");
}

TEST_F(ContentTest, AFailureIsTriedAgainAndNeverCountsAsSuccess) {
  server_.Fail("/Android/bundlesizeinfo", {.status = 500});
  server_.Fail("/Android_Hotfix/hotfix", {.status = 500, .times = 2});
  server_.Fail("/Android/resources", {.cutAfter = 10});
  // Eight cuts are more than the six failures that end a pass further down. The bundle still
  // arrives, so a try that made progress must not use up the allowance.
  server_.Fail("/Android/resources/pages", {.cutAfter = 10, .times = 8});  // gets further each time
  Download();
  EXPECT_EQ(missing_, 0);  // unknown
  EXPECT_EQ(passes_, 1);
  EXPECT_EQ(count_, std::pair(4.f, 4.f));

  Write("content/resources/Top.txt", "new top");
  Pack();
  // Six failures use up the tries of one pass: six requests are seen and passes_ stays at 1. The
  // server then answers normally, so the next pass needs a single request.
  server_.Fail("/Android/resources", {.status = 404, .times = 6});
  EXPECT_EQ(Download().size(), 6u);
  EXPECT_TRUE(bundles().AssetBundleDownloadFail());
  EXPECT_EQ(passes_, 1);
  EXPECT_EQ(Text("Top"), "top");  // the old version goes on
  EXPECT_EQ(Download(), Lines{"/Android/resources"});
  EXPECT_FALSE(bundles().AssetBundleDownloadFail());
  EXPECT_EQ(Text("Top"), "new top");
}

TEST_F(ContentTest, ABundleThatHangsHoldsUpOnlyTheLoadingOfOthers) {
  // Each line holds a bundle's name, a tab and its size in bytes; 614400 / 1024 is 600 KB. With
  // frames of 2 seconds the speed below is 3 * 600 / (30 * 2) = 30 KB per second.
  server_.Serve("/Android/bundlesizeinfo",
                "hotfix\t614400\ntable-bundle\t614400\nresources\t614400\nresources/pages\t614400\n");
  server_.Fail("/Android_Hotfix/hotfix", {.isSilent = true});
  float speed = -1;
  bundles().Update_DownLoadSpeedInfo = {owner_, [&](float now) { speed = now; }};
  const Task pass = Global::StartCoroutine(Pass(this));
  for (int frame = 0; speed <= 0 && frame < 200; ++frame) {
    world_.RunFrame(2);
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  EXPECT_EQ(speed, 30);  // three bundles of 600 KB within 30 frames
  // Three bundles have arrived, but none is counted or loaded while the hotfix bundle hangs. The
  // next pass shows that they were kept, as it asks for that one alone.
  EXPECT_EQ(count_, std::pair(0.f, 4.f));
  EXPECT_EQ(Text("Top"), "none");
  pass.Stop();
  server_.TakeRequests();
  EXPECT_EQ(Download(), Lines{"/Android_Hotfix/hotfix"});
  EXPECT_EQ(Text("Top"), "top");
}

TEST_F(ContentTest, ABrokenConnectionCostsOneWaitForAllBundles) {
  for (const std::string& path : kAll) server_.Fail(path, {.cutAfter = 10});
  const double start = Time().sinceStart;
  // Four bundles, each cut off once, make 4 * 2 = 8 requests. The time step is small so that the
  // waiting can be measured: the waits have to overlap to stay below the limit.
  EXPECT_EQ(Download(0.02).size(), 8u);
  EXPECT_EQ(passes_, 1);
  EXPECT_LT(Time().sinceStart - start, 4);
}

TEST_F(ContentTest, WithoutAManifestAPassHasFailed) {
  server_.Fail("/Android_Table/eng/eng", {.status = 404});
  EXPECT_EQ(Download().size(), 3u);  // the other folders still come
  ASSERT_EQ(errors_.size(), 1u);
  EXPECT_TRUE(errors_[0].starts_with("download error eng\n")) << errors_[0];
  // This time the request succeeds, but the bundle is empty and holds no manifest, which has to
  // count as an error as well.
  server_.Serve("/Android_Table/eng/eng", Bundle::Pack({}));
  Download();
  EXPECT_EQ(errors_.size(), 2u);
  EXPECT_TRUE(bundles().AssetBundleDownloadFail());
  EXPECT_EQ(passes_, 0);
}

TEST_F(ContentTest, AssetsAreLoadedByPath) {
  Download();
  EXPECT_EQ(Text("ScriptTable/eng/ItemTable"), "items");
  // Four ways to find nothing: an unknown asset in a known bundle, an unknown folder, an empty
  // path, and an asset that exists but is an object and not a text.
  EXPECT_EQ(Text("Pages/None") + Text("None/None") + Text("") + Text("Pages/Login"), "nonenonenonenone");
  EXPECT_EQ(resources().LoadAsset<TextAsset>("ScriptTable/eng/LoginMessageTable", true)->text, "hello");
  EXPECT_FALSE(resources().LoadAsset("Pages/Login", true));

  Lines heard;
  const auto load = [&](const char* path, bool isResourceLoad) {
    return resources().LoadAssetAsync<SceneObject>(
        path, {owner_, [&](const Ref<SceneObject>& asset) { heard.push_back(asset ? asset->Name() : "none"); }},
        isResourceLoad);
  };
  bundles().UnLoadBundle("resources/pages");
  // Two loads wait for the same unloaded bundle. Stopping the one that began first must not strand
  // the second, which delivers the single "Login" in the list below. Of the three later loads that
  // find no object, two report "none".
  const Task stopped = Global::StartCoroutine(load("Pages/Login", false));
  const Task second = Global::StartCoroutine(load("Pages/Login", false));
  stopped.Stop();
  Run(load("Pages/Notes", false));
  EXPECT_FALSE(second.IsRunning());
  Run(load("", false));
  Run(load("None", false));
  Run(load("Widgets/Popup", true));
  EXPECT_EQ(heard, (Lines{"Login", "none", "none", "Popup"}));

  Ref<RecycleObject> made;
  const Callback<const Ref<RecycleObject>&> keep{owner_, [&](const Ref<RecycleObject>& page) { made = page; }};
  for (const bool useRecycleManager : {false, true}) {
    Run(resources().InstantiateAsync<RecycleObject>("Pages/Login", keep, useRecycleManager));
    ASSERT_TRUE(made);
    EXPECT_FALSE(made->Host()->IsActiveSelf());
  }
  // The variable still holds a page from the loop, so it turns empty here because the callback is
  // given nothing.
  resources().Instantiate<RecycleObject>("Pages/Login", keep, false);  // is no built-in one
  EXPECT_FALSE(made);
}

TEST_F(ContentTest, ASceneTellsWhenItHasTakenOver) {
  Lines heard;
  resources().OnSceneLoadingCompleteCallBack.Add({owner_, [&] { heard.push_back("complete"); }});
  // Notes the name of the current scene at the moment of the report, which proves that Lobby had
  // already taken over before "complete" was heard.
  resources().OnLoadingProgressCallBack.Add({owner_, [&](float) { heard.push_back(world_.SceneName()); }});
  Run(resources().LoadSceneAsync("Nowhere"));
  EXPECT_EQ(heard, Lines{});
  const Task stopped = Global::StartCoroutine(resources().LoadSceneAsync("Lobby"));
  stopped.Stop();
  // Lets 20 seconds pass, so that a stopped load that went on by itself would have shown its scene
  // by now.
  Run([]() -> Task { co_await RealSeconds(20); }());
  EXPECT_FALSE(FindObject("Lobby"));
  Run(resources().LoadSceneAsync("Lobby"));
  EXPECT_TRUE(FindObject("Lobby"));
  EXPECT_EQ(heard, (Lines{"Lobby", "complete"}));
}

TEST_F(ContentTest, TheVersionDocumentLeadsToTheContentAndTheServers) {
  server_.ServeVersion(4061);
  std::optional<ClientVersion> version;
  const auto check = [&](const char* path) {
    Run(Global::NetworkManager()->CheckClientVersion(
        "1.0", server_.Url() + path, {owner_, [&](const std::optional<ClientVersion>& found) { version = found; }}));
  };
  check("/version");
  ASSERT_TRUE(version);
  EXPECT_EQ(version->bundle_url, server_.Url());
  HttpRequest list({.url = version->server});
  while (list.keepWaiting()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  const auto info = GetServerList(list.Body());
  EXPECT_EQ(info->ServerGroupList.at(0).GameServerList.at(0).port, 4061);
  // A failed check still calls back, with an empty value that replaces the version found before.
  check("/none");
  EXPECT_FALSE(version);
}

TEST_F(ContentTest, AnnouncedContentIsTakenInBetweenTwoScenes) {
  Download();
  Write("content/resources/Top.txt", "new top");
  Pack();
  server_.Fail("/Android/resources", {.status = 500, .times = 6});  // a whole pass
  Global::DataManager()->SetLanguage(GameSlice::eLangs::ENG);
  Global::PageManager()->Setting()->_needPatch = true;
  Global::DataManager()->TablesRead.RemoveAll();  // this content has no combat
  const auto isPending = [] { return Global::PageManager()->Setting()->_needPatch; };
  const auto patch = [&] {
    SceneObject::Create("Patch")->Add<Tolvane::Scenes::PatchScene>();
    // The predicate is passed as a parameter and not captured: the temporary lambda dies at the
    // end of the statement, while the coroutine keeps its own copy of a parameter. The wait gives
    // up after 300 simulated seconds, so a patch that stays pending still ends.
    Run([](auto isPending) -> Task {
      const double end = Time().sinceStart + 300;
      co_await Until([=] { return !isPending() || Time().sinceStart > end; });
    }(isPending));
    return std::ranges::count(server_.TakeRequests(), "/Android/resources");
  };
  // Where the content is incomplete or damaged the player has to sign in again: nothing goes on behind a picture for
  // ever, and nobody plays without tables.
  EXPECT_EQ(patch(), 6);
  EXPECT_TRUE(isPending());
  // The bundle now arrives with its first request, but the tables are read as well, and "items" is
  // not a valid one, so the patch stays pending.
  EXPECT_EQ(patch(), 1);
  EXPECT_TRUE(isPending());
  fs::remove(folder_ / "tables/eng/ItemTable");  // is no data file
  Pack();
  // Removing the table changes another bundle; the resources are already on the device and are not
  // requested again.
  EXPECT_EQ(patch(), 0);
  EXPECT_FALSE(isPending());
  EXPECT_EQ(Text("Top"), "new top");
}

}  // namespace
