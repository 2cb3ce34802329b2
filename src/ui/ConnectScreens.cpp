/*
 * Gives the network manager, the data manager and the ingame settings the callbacks through which
 * they reach popups, the loading display and pages. The callbacks look up the UI and page managers
 * when they are called. The network and data managers must exist before this runs, as a missing
 * one is skipped.
 */
#include "ui/ConnectScreens.h"

#include "battle/level/IngameSetting.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

void ConnectScreens() {
  const Ref<SceneObject> owner = Global::SceneObject();
  const auto showMessage = [owner](const std::string& text, const std::function<void()>& confirmed) {
    // An empty function becomes an empty Callback; wrapped, it would throw when called.
    Global::UIManager()->OnPopUp(ePopup::OneBtn, text, confirmed ? Callback<>(owner, confirmed) : Callback<>());
  };
  if (NetworkManager* network = Global::NetworkManager()) {
    network->ShowMessage = {owner, showMessage};
    network->ShowLoading = {owner, [](bool isOn) { Global::UIManager()->OnNetworkCommunicationProgress(isOn); }};
    network->LoadLoginScene = {owner, [] { Global::PageManager()->LoadLoginScene(); }};
    network->BackPage = {owner, [] { Global::PageManager()->OnBackPage(); }};
    network->CurrentPageName = [] { return Global::PageManager()->CurrentPageResourcePath(); };
  }
  if (DataManager* data = Global::DataManager()) {
    data->ShowError = {owner, [showMessage](const std::string& text) { showMessage(text, {}); }};
  }
  CurrentIngameSetting().GoToBattlePage = {
      owner, [](const auto& field) { Global::PageManager()->TransitionWithData("IngameBattlePage", field); }};
}
