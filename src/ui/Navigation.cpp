#include "core/Global.h"
#include "core/ResourceManager.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "network/NetworkManager.h"
#include "network/requests/CharacterRequests.h"
#include "ui/PageManager.h"
#include "ui/ScenePages.h"
#include "ui/ScreenMaker.h"
#include "ui/UIManager.h"

#include <ranges>

// The page manager's ways between scenes, and back.

namespace {

constexpr std::string_view kLoginScene = "LoginScene", kCharacterSelectScene = "CharacterSelectScene";

// Whoever signs out takes no part in a battle's room any more.
void LeaveRoom() {
  if (const auto& room = Global::NetworkManager()->NetworkGameSessionProxy()) room->EndSession();
}

// The scene is there already: its page begins anew.
void InitScenePage(std::string_view tag) {
  const Ref<SceneObject> object = FindObjectByTag(tag);
  if (const auto page = object ? object->Get<ScenePage>() : nullptr) page->Init();
}

}  // namespace

void PageManager::LeaveScene() {
  transition_.Stop();
  ++lastRequest_;
  ReleaseWidgets(true);
  UpdateDeactivePageScheduler(true);
}

void PageManager::LoadOutGameScene(std::string pagepath) {
  Global::UIManager()->OnLoadingProgress(true);
  LeaveScene();
  Transition(std::move(pagepath));
}

void PageManager::LoadNextScene() {
  Global::UIManager()->OnLoadingProgress(true);
  LeaveScene();
  setting_->_needPatch = false;
  TransitionWithData(nextPageName_, nextPageData_);
}

void PageManager::LoadCharacterSelectScene() {
  LeaveRoom();
  Global::UIManager()->OnLoadingProgress(true);
  LeaveScene();
  transition_ = StartTask(setting_, LeadOut(LoadCharacterSelect()));
}

// The character selection hides the loading overlay once it shows a character.
Task PageManager::LoadCharacterSelect() {
  if (World::Current().SceneName() == kCharacterSelectScene) {
    InitScenePage("CharacterSelectPage");
    co_return;
  }
  co_await Global::ResourceManager()->LoadSceneAsync(std::string(kCharacterSelectScene));
  if (Global::UIManager()->Screens.Load("Pages/CharacterSelectPage1", ScreenMaker::MakeRoom("Canvas", nullptr)))
    co_return;
  Global::UIManager()->OnLoadingProgress(false);  // the content is damaged: the next login gets it anew
  Global::UIManager()->ShowError(GameSlice::eErrorCode::FAILURE, {this, &PageManager::LoadLoginScene});
}

void PageManager::LoadLoginScene() {
  LeaveRoom();
  LeaveScene();
  unread_.clear();
  Global::UIManager()->OnLoadingProgress(false);
  if (World::Current().SceneName() == kLoginScene) return InitScenePage("LoginPage");
  World::Current().ChangeScene(std::string(kLoginScene), [] { return ReadScene(kLoginScene); });
}

void PageManager::OnLogout() {
  const auto loggedOut = [this](const std::string&, bool) { LoadCharacterSelectScene(); };
  Requests<CharacterRequests>().RequestLogoutCharacter("LOGOUT_CHARACTER", {this, loggedOut}, ShowFailure());
}

// Closes the last window or message, or undoes what the page did last, or goes back one page.
void PageManager::OnBackButtonAction() {
  const auto end = [](bool* flag) { *flag = false; };
  const std::unique_ptr<bool, decltype(end)> guard(&isBackPage_, end);
  isBackPage_ = true;
  for (const Ref<Widget>& widget : widgetList_ | std::views::reverse) {
    if (widget && widget->IsPopupType && widget->IsActive) return Ref<Widget>(widget)->OnRemoveSelf();
  }
  if (!currentPage_) return;
  while (!currentPage_->BackAction.empty()) {
    const Callback<> action = std::move(currentPage_->BackAction.back());
    currentPage_->BackAction.pop_back();
    if (action) return action();
  }
  OnBackPage();
}
