/*
 * Carries a request for a page from the call to the page on screen, and finds the way back. Both
 * Transition methods end in Begin, which numbers the request and starts Change inside LeadOut,
 * where failures are caught. Change leaves the old page, loads another scene if the data needs
 * one, takes the new page from the cache or builds it, and enters it. The number in lastRequest_
 * shows a running change that a newer one has overtaken. The rows in pageFlow_ record the pages
 * passed on the way down, from which OnBackPage picks its target.
 */
#include "ui/PageManager.h"

#include "core/DataManager.h"
#include "core/EventHub.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/ResourceManager.h"
#include "engine/World.h"
#include "multiplayer/ChatManager.h"
#include "platform/PluginManager.h"
#include "player/NotificationManager.h"
#include "tables/HuntTable.h"
#include "tables/Lookups.h"
#include "tables/PageFlowTable.h"
#include "ui/ScreenPaths.h"
#include "ui/UIManager.h"

#include <algorithm>

using FieldInfo = TBL::HuntTable::FieldInfo;

namespace {

constexpr std::string_view kOutGameScene = "Outgame", kPatchScene = "PatchScene", kPatchPage = "PatchPage",
                           kTopPage = "LobbyPage";

void AddLog(LOG_TYPE type, std::string_view line) { Global::LogManager()->AddLog(type, line); }

// The battle that a page is entered for; none for all other data.
FieldInfo::Handle FieldOf(const Value& data) {
  const auto* const field = data.Get<FieldInfo::Handle>();
  return field ? *field : nullptr;
}

std::string GetSceneName(const Value& data) {
  // Example: a battle with Level_Path "Forest" gives "Forest", or "Forest_LOD" at graphic quality
  // 0 if its row has Lod. Data of other types gives "Outgame".
  const FieldInfo::Handle field = FieldOf(data);
  if (!field) return std::string(kOutGameScene);
  const bool isReduced = Global::GameManager()->GraphicQuality() == 0 && field->Lod;
  return field->Level_Path + (isReduced ? "_LOD" : "");
}

}  // namespace

ComponentParts PageManagerSetting::Parts() {
  static constexpr Member fields[] = MEMBERS(PageManagerSetting, _pageDestryDelaySeconds, _needPatch);
  return {fields, {}};
}

void PageManagerSetting::LoadNextScene() { Global::PageManager()->LoadNextScene(); }

void PageManagerSetting::GiveUp(const std::string& message) {
  const auto signInAgain = [this] {
    _needPatch = false;  // the login downloads all content
    Global::PageManager()->LoadLoginScene();
  };
  Global::UIManager()->OnLoadingProgress(false);
  Global::UIManager()->OnPopUp(ePopup::OneBtn, message, {this, signInAgain});
}

void PageManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  CreateRootObject("PageManager");
  ScreenMaker::FillWithRoom(RootObject());
  if (Global::UIManager()) Global::SetScreens(this);
  if (Global::ChatManager()) {
    // This only raises the flag. Change reads it once a page needs another scene, so pages within
    // the present scene still open at once.
    Global::ChatManager()->OnBundlePatch = {setting_, [this] { setting_->_needPatch = true; }};
  }
}

void PageManager::OnAppEnd() {
  Global::SetScreens(nullptr);
  DestroyRootObject();
}

// ---- Changing the page

void PageManager::Transition(std::string targetPageResourcePath, bool ShowLoadingWidget, Callback<> Action,
                             bool isResourceLoad) {
  // The short -1 marks a plain change, whose data Begin doesn't check. The closing 0 is a
  // placeholder, as Begin gives the number.
  Begin({std::move(targetPageResourcePath), short{-1}, ShowLoadingWidget, std::move(Action), isResourceLoad, 0});
}

void PageManager::TransitionWithData(std::string targetPageResourcePath, Value TransitionData, bool ShowLoadingWidget,
                                     Callback<> Action) {
  Begin({std::move(targetPageResourcePath), std::move(TransitionData), ShowLoadingWidget, std::move(Action), false, 0});
}

void PageManager::Begin(Request request) {
  // Refused before any state is touched, so a change that is under way goes on.
  if (request.path.empty() || !IsScreenBuilt(request.path)) return;
  if (!request.data.Is<short>()) CheckScreenData(request.path, request.data);
  targetPageResourcePath_ = request.path;
  if (transition_.IsRunning()) {
    AddLog(LOG_TYPE::PAGE, "[Page Transition Stop] - Stop Previous OnTranstionCoroutine.\n");
    transition_.Stop();
  }
  const int number = request.number = ++lastRequest_;
  const Task started = StartTask(setting_, LeadOut(Change(std::move(request))));
  // The old page may have asked for another one while it was left.
  if (number == lastRequest_) {
    transition_ = started;
  } else {
    // Example: request 5 leaves the old page, which asks for request 6. At that moment transition_
    // doesn't hold 5 yet, so the inner Begin can't stop it. Back here lastRequest_ is 6:
    // transition_ already belongs to 6 and must be kept, and 5 is stopped.
    started.Stop();
  }
}

// A change that fails must not leave the player under the loading overlay.
Task PageManager::LeadOut(Task change) {
  try {
    co_await change;
    co_return;
  } catch (const std::exception& failure) {
    LogError(fmt::format("{} can't be opened: {}", targetPageResourcePath_, failure.what()));
  }
  Global::UIManager()->OnLoadingProgress(false);
  Global::UIManager()->ShowError(GameSlice::eErrorCode::FAILURE, {this, &PageManager::LoadLoginScene});
}

// It may be stopped at every wait. Where it goes back itself, it ends there.
Task PageManager::Change(Request request) {
  changeFrame_ = Time().frame;
  // Must come before the overlay is shown, as WantsLoadingImage reads the row that this puts in
  // place.
  FollowPageFlow(request.path);
  if (request.showsLoading) {
    Global::UIManager()->OnLoadingProgress(true, WantsLoadingImage(), FieldOf(request.data));
  }
  if (currentPage_) currentPage_->OnFinalizePage();
  // The number is tested again after each step that runs code of the old page, since that code may
  // have asked for another page.
  if (currentPage_ && request.number == lastRequest_) {
    if (currentPageResourcePath_ == request.path) {
      // The same page is entered again without being hidden, so what OnExitPage would drop is
      // dropped here.
      StopTasks(currentPage_);
      currentPage_->BackAction.clear();
    } else {
      currentPage_->OnExitPage();
    }
  }
  if (request.number != lastRequest_) co_return;

  std::string scene = GetSceneName(request.data);
  const bool isOtherScene = !scene.empty() && scene != World::Current().SceneName();
  if (isOtherScene) {
    if (setting_->_needPatch) {
      // The wanted page and its data are put aside and the patch page takes their place.
      // LoadNextScene later picks them up, and clears _needPatch first, or it would end up here
      // again.
      nextPageName_ = std::exchange(request.path, kPatchPage);
      nextPageData_ = request.data;
      targetPageResourcePath_ = request.path;
      scene = kPatchScene;
    }
    AddLog(LOG_TYPE::PAGE, fmt::format("[Page Transition] LoadSceneAsync( \"{}\" )", scene));
    co_await Global::ResourceManager()->LoadSceneAsync(scene);
  }
  // Widgets go before OnInitializePage, which opens those of the new page. With another scene
  // every cached page goes too, so MakeCurrent then builds the page anew.
  ReleaseWidgets(true);
  UpdateDeactivePageScheduler(isOtherScene);
  co_await NextFrame();  // what was destroyed has left the memory

  // Set before the page exists, because leadBack compares it: a lobby that fails signs out, while
  // another page goes back.
  currentPageResourcePath_ = request.path;
  co_await MakeCurrent(request.path, request.isResourceLoad);
  // Where not even the lobby can be shown, the player signs out.
  const auto leadBack = [this] { currentPageResourcePath_ == kTopPage ? OnLogout() : OnBackPage(); };
  if (!currentPage_) {
    leadBack();
    co_return;
  }
  // The device's back button is ours while the page exists.
  Global::PluginManager()->OnBackButtonAction = {currentPage_, [this] { OnBackButtonAction(); }};
  currentPage_->OnInitializePage();
  co_await currentPage_->OnEnterPage(request.data);
  // The page may have been destroyed while its entry was awaited, so the reference is tested
  // again.
  if (!currentPage_ || !currentPage_->OnEnterPageExit()) {
    leadBack();
    co_return;
  }
  if (currentPage_->DeactiveLoadingImage) Global::UIManager()->OnLoadingProgress(false);
  // If the handle still held this task, a Begin called from the action would stop the very change
  // that is calling it.
  transition_ = {};  // complete: what follows may ask for the next page
  request.action();
  if (IsRunningTutorial()) {
    AddLog(LOG_TYPE::PAGE, "PageManager.OnTransionEvent()");
    OnTransionEvent();
  }
  Global::NotificationManager()->NotifyToEventHandler("OnPageTransitionNotify", {currentPageResourcePath_});
  PostAgain();
  Global::NotificationManager()->EventNotifyRefresh();
}

Task PageManager::MakeCurrent(std::string path, bool isResourceLoad) {
  const auto cached =
      std::ranges::find_if(pageList_, [&path](const Ref<Page>& page) { return page && page->ResourcePath == path; });
  currentPage_ = cached == pageList_.end() ? nullptr : *cached;
  if (currentPage_) co_return;
  AddLog(LOG_TYPE::PAGE, fmt::format("[Page Transition] LoadAssetAsync( \"{}\" )", path));
  const std::string assetPath = "Pages/" + path;
  const Ref<Object> asset = co_await ::Load<Object>(assetPath, setting_, isResourceLoad);
  const Ref<SceneObject> screen = Global::UIManager()->Screens.Make(assetPath, asset, RootObject());
  currentPage_ = screen ? screen->Get<Page>() : nullptr;
  if (!currentPage_) {
    AddLog(LOG_TYPE::RESOURCE, "pageObject == null");
    Destroy(screen);
    co_return;
  }
  const unsigned traits = FindScreenPath(path)->traits;
  // Added only when the page is built. A cached page keeps its list, so entering it again adds no
  // duplicates.
  if (traits & kTopBar) currentPage_->widgetInfos.emplace_back("Widgets/HudWidget");
  if (traits & kChat) currentPage_->widgetInfos.emplace_back("Widgets/ChatWidget");
  currentPage_->_eventTriggering |= (traits & kTellsOfEvents) != 0;
  // The key by which the search above finds the page in the cache next time.
  currentPage_->ResourcePath = path;
  screen->GetOrAdd<Canvas>()->sortingOrder = 1;
  SetActive(screen, true);
  pageList_.push_back(currentPage_);
}

// ---- Pages that were left

void PageManager::Drop(const Ref<Page>& page) {
  // Disconnects the page from events before its object is gone.
  page->OnFinalizePage();
  Destroy(page->Host());
}

void PageManager::ClearPage(const Ref<Page>& page) {
  if (page) Drop(page);
  std::erase(pageList_, nullptr);
}

void PageManager::UpdateDeactivePageScheduler(bool allDestroy) {
  const DateTime now = DateTime::Now();
  const auto isOver = [&](const Page& page) {
    if (allDestroy) return true;
    if (page._ignoreRemovePageScheduler || page.GetActive()) return false;
    // Example: with a delay of 60, a page left 59 seconds ago stays and one left 60 seconds ago
    // goes.
    return (now - page.DeactiveTime).TotalSeconds() >= setting_->_pageDestryDelaySeconds;
  };
  // Goes over a copy, so that pageList_ may change while pages are being dropped. The emptied
  // entries are swept out afterwards.
  const std::vector<Ref<Page>> pages = pageList_;
  for (const Ref<Page>& page : pages | std::views::reverse) {
    if (page && isOver(*page)) Drop(page);
  }
  std::erase(pageList_, nullptr);
}

// ---- The pages between the top one and the present one

void PageManager::Init_PageLinearPath() {
  // One place for each level: PageLevel 1 is index 0, and the deepest level is the last index.
  int deepest = 0;
  for (const auto& row : TBL::PageFlowTable::PageFlow::Rows()) deepest = std::max(deepest, row.PageLevel);
  if (deepest > 0) pageFlow_.assign(static_cast<std::size_t>(deepest), nullptr);
}

void PageManager::FollowPageFlow(std::string_view path) {
  const auto row = FindPageByPath(path);
  // A path without a row, or with a level outside the list, leaves the recorded way and the depth
  // unchanged.
  if (!row || row->PageLevel < 1 || row->PageLevel > std::ssize(pageFlow_)) return;
  currentPageDepth_ = row->PageLevel - 1;
  const auto place = pageFlow_.begin() + currentPageDepth_;
  *place = row;
  // Deeper pages belong to a way that has been left. Going from level 3 to a page of level 2
  // writes index 1 and empties index 2.
  std::fill(place + 1, pageFlow_.end(), nullptr);
}

bool PageManager::WantsLoadingImage() const {
  if (pageFlow_.empty()) return false;
  const auto& row = pageFlow_[static_cast<std::size_t>(currentPageDepth_)];
  return row && !row->Path.empty() && row->LoadingImage == 1;
}

void PageManager::BackCurrentPage() {
  if (currentPage_) currentPage_->BackPage();
}

void PageManager::OnBackPage(Value data) {
  // Example: at depth 2, index 2 is emptied and index 1 is opened if it holds a page. Gaps are
  // skipped on the way up. Index 0 isn't visited, so from depth 1 the lobby below is what remains.
  for (int depth = static_cast<int>(pageFlow_.size()) - 1; depth > 0; --depth) {
    auto& row = pageFlow_[static_cast<std::size_t>(depth)];
    if (depth >= currentPageDepth_) {
      row = nullptr;
    } else if (row && !row->Path.empty()) {
      currentPageDepth_ = depth;
      return TransitionWithData(row->Path, std::move(data));
    }
  }
  // The lobby is entered as a plain change; the data given to this call isn't passed on.
  if (currentPageResourcePath_ != kTopPage) return Transition(std::string(kTopPage));
  // Pages also go back where an answer comes late, and the player is here already. Only his own back button signs out.
  if (isBackPage_) OnLogout();
}
