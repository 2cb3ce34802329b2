#include "app/ConnectPlatform.h"

#include "core/Global.h"
#include "network/NetworkManager.h"
#include "platform/PluginManager.h"
#include "player/NotificationManager.h"
#include "protocol/ResultCodes.h"
#include "tables/Messages.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

static void Notify(const PluginManager::SdkEvent& event) {
  std::vector<NotificationManager::Argument> arguments = {event.code, event.data};
  if (event.changeUID) arguments.emplace_back(*event.changeUID);
  Global::NotificationManager()->NotifyToEventHandler(event.name, arguments);
}

static void LogOut(const std::string& command) {
  const RequestFailed showError = {Global::SceneObject(), [](GameSlice::eErrorCode code, const std::exception_ptr&) {
                                     Global::NetworkManager()->ShowMessage(
                                         System::Linq::EnumExtensions::GetErrorMessage(code), {});
                                   }};
  Global::NetworkManager()->RequestLogoutCharacter(
      command, {Global::PluginManager(), &PluginManager::ReceivedLogoutCharacter}, showError);
}

static void AddServer(UserInfo& info) {
  info.serverId = Global::NetworkManager()->_server_group.serverid;
  info.serverName = Global::NetworkManager()->_server_group.servername;
}

void ConnectPlatform(PluginManager& plugin) {
  const Ref<SceneObject> owner = Global::SceneObject();
  plugin.NotifyToEventHandler = {owner, Notify};
  plugin.RequestLogoutCharacter = {owner, LogOut};
  plugin.CompleteUserInfo.Add({owner, AddServer});
  plugin.ShowWaiting = {owner, [](bool isOn) { Global::UIManager()->OnNetworkCommunicationProgress(isOn); }};
  plugin.LoadLoginScene = {owner, [] { Global::PageManager()->LoadLoginScene(); }};
}
