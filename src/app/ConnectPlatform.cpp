/*
 * Hands the platform layer functions for events, logout and server data, so that it needn't know
 * the notification, request and network code behind them. ConnectPlatform ties each to the global
 * scene object; they run later, when the plugin calls them.
 */
#include "app/ConnectPlatform.h"

#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/CharacterRequests.h"
#include "platform/PluginManager.h"
#include "player/NotificationManager.h"

static void Notify(const PluginManager::SdkEvent& event) {
  std::vector<NotificationManager::Argument> arguments = {event.code, event.data};
  // Handlers get two arguments, or three when the event carries a changed UID, so they must look
  // at the count.
  if (event.changeUID) arguments.emplace_back(*event.changeUID);
  Global::NotificationManager()->NotifyToEventHandler(event.name, arguments);
}

static void LogOut(const std::string& command) {
  // Success goes back to the plugin itself, while a failure is shown to the player.
  Requests<CharacterRequests>().RequestLogoutCharacter(
      command, {Global::PluginManager(), &PluginManager::ReceivedLogoutCharacter}, ShowFailure());
}

static void AddServer(UserInfo& info) {
  // Read when the user info is completed, not when the platform is connected, so a server chosen
  // in between counts.
  info.serverId = Global::NetworkManager()->_server_group.serverid;
  info.serverName = Global::NetworkManager()->_server_group.servername;
}

void ConnectPlatform(PluginManager& plugin) {
  const Ref<SceneObject> owner = Global::SceneObject();
  plugin.NotifyToEventHandler = {owner, Notify};
  plugin.RequestLogoutCharacter = {owner, LogOut};
  plugin.CompleteUserInfo.Add({owner, AddServer});
}
