/*
 * Opens the platform's account manager and shows a mark when there is news in it. While connected
 * and without a mark, Update counts the time and has AskForNews put the question every `duration`
 * seconds; answers and notifications both end in TakeNews. Questions, answers and a tap on the
 * button each set currentTime_ back to 0, so the next question comes a full interval later. A
 * changed account or a logout in the manager goes through LogOut, which tells the game server
 * before the login scene is loaded.
 */
#include "screens/lobby/UserCenterButton.h"

#include "core/EventHub.h"
#include "core/Global.h"
#include "engine/World.h"
#include "network/requests/CharacterRequests.h"
#include "platform/PluginManager.h"
#include "platform/SdkG3d.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

#include <algorithm>

using KqHubSdk::Stage3d::ConstProp;
using KqHubSdk::Stage3d::SdkG3d;

namespace {

// Only the code: what the platform tells may hold an account.
void Log(std::string_view event, int code) {
  Global::PluginManager()->Log(fmt::format("UserCenterButton.{}(code = {})", event, code));
}

}  // namespace

ComponentParts UserCenterButton::Parts() {
  static constexpr Member fields[] = MEMBERS(UserCenterButton, UserCenterNotifyImage, duration);
  static constexpr NamedOperation operations[] = {OPERATION(UserCenterButton, OnUserCenter)};
  return {fields, operations};
}

void UserCenterButton::OnStarted() {
  const bool isPhone = ThisDevice().platform == Platform::Android || ThisDevice().platform == Platform::IPhone;
  // The platform is asked for the feature only on a phone; elsewhere the whole object is switched
  // off.
  SetActive(Host(), isPhone && SdkG3d::hasFeature(ConstProp::MODE_HAS_MANAGER));
}

void UserCenterButton::OnUserCenter() {
  currentTime_ = 0;
  Global::PluginManager()->SendSdkG3dUserCenter();
}

// ---- News

void UserCenterButton::OnConnectHandler() {
  EventHub::Current()->Log("UserCenterButton.OnConnectHandler()");
  hasConnected_ = true;
  AskForNews();
}

void UserCenterButton::OnDisconnectHandler() {
  EventHub::Current()->Log("UserCenterButton.OnDisconnectHandler()");
  hasConnected_ = false;
  currentTime_ = 0;
  SetActive(UserCenterNotifyImage, false);
}

void UserCenterButton::AskForNews() {
  // Set back even if no question can be sent. Otherwise, without a login, Update would try again
  // in every frame instead of after the next interval.
  currentTime_ = 0;
  PluginManager* const plugin = Global::PluginManager();
  if (plugin && plugin->HasSdkG3dLogin()) plugin->SendSdkG3dIsVorelUpdated();
}

void UserCenterButton::Update() {
  // A mark that is shown stops the questions, as another answer couldn't change anything.
  if (!hasConnected_ || !UserCenterNotifyImage || UserCenterNotifyImage->IsActiveSelf()) return;
  currentTime_ += Time().delta;
  if (currentTime_ >= duration) AskForNews();
}

void UserCenterButton::TakeNews(const std::string& data) {
  constexpr std::string_view kTrue = "true";
  currentTime_ = 0;
  // Only the letter from the data is lowered, so the word searched for must be in small letters.
  // "True" and "TRUE" are found as well, anywhere in the text. Data without the word leaves the
  // mark as it is and doesn't hide it.
  const auto isSame = [](char a, char b) { return std::tolower(static_cast<unsigned char>(a)) == b; };
  if (!std::ranges::search(data, kTrue, isSame).empty()) SetActive(UserCenterNotifyImage, true);
}

void UserCenterButton::OnSdkG3dIsVorelUpdated(int code, const std::string& data) {
  Log("OnSdkG3dIsVorelUpdated", code);
  TakeNews(data);
}
void UserCenterButton::OnSdkG3dNotification(int code, const std::string& data) {
  Log("OnSdkG3dNotification", code);
  TakeNews(data);
}

// ---- Another account

void UserCenterButton::OnSdkG3dUserCenterLogin(int code, const std::string&, bool changeUID) {
  Log("OnSdkG3dUserCenterLogin", code);
  if (changeUID) LogOut();
}
void UserCenterButton::OnSdkG3dUserCenterLogout(int code, const std::string&) {
  Log("OnSdkG3dUserCenterLogout", code);
  LogOut();
}

// The login page looks after itself.
void UserCenterButton::LogOut() {
  if (World::Current().SceneName() == "LoginScene") return;
  // The result is only logged: even if the server answers false, the login scene is loaded.
  const auto done = [](const std::string& command, bool result) {
    Global::PluginManager()->Log(
        fmt::format("UserCenterButton.ReceivedGameServerLogoutCharacter(command = {}, result = {})", command, result));
    Global::PageManager()->LoadLoginScene();
  };
  Requests<CharacterRequests>().RequestLogoutCharacter("LOGOUT_CHARACTER", {this, done}, ShowFailure());
}
