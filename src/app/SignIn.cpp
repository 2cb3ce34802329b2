#include "app/SignIn.h"

#include "core/DataManager.h"
#include "engine/Http.h"
#include "engine/World.h"
#include "engine/device/Device.h"
#include "network/NetworkManager.h"
#include "platform/PluginManager.h"
#include "platform/SdkG3d.h"
#include "protocol/GameServer.h"
#include "protocol/PlayerState.h"

#include <nlohmann/json.hpp>
#include <ranges>

using Code = GameSlice::eErrorCode;
using KqHubSdk::Stage3d::ConstProp;
using KqHubSdk::Stage3d::SdkG3d;

static RequestFailed Report() {
  return {Global::SceneObject(), [](Code code, const std::exception_ptr& failure) {
            LogError(failure ? fmt::format("The game server can't be reached: {}.", NameOf(failure))
                             : fmt::format("The game server refuses: result {}.", static_cast<int>(code)));
          }};
}

// The recommended one, else the first.
template <class Entries>
static const auto& Choose(const Entries& entries) {
  const auto found = std::ranges::find(entries, true, &Entries::value_type::recommand_flag);
  return found == entries.end() ? entries.front() : *found;
}

// Sets the game server's address; an exception says why there is none.
static Task FindServer(std::string versionUrl) {
  const auto failure = [](std::string text) { throw std::runtime_error(text); };
  NetworkManager& network = *Global::NetworkManager();
  const auto version = std::make_shared<std::optional<ClientVersion>>();
  co_await network.CheckClientVersion(Global::DataManager()->GetAppVersion(), versionUrl,
                                      {&network, [version](const auto& found) { *version = found; }});
  if (!*version) failure(versionUrl + " tells nothing about this version of the client.");
  if ((*version)->end_of_game_duration) failure("The game's service has ended.");
  if ((*version)->new_version_download) failure("This version of the client is too old for the server.");
  const auto document = std::make_shared<HttpRequest>(HttpQuery{.url = (*version)->server});
  co_await document;
  const auto servers = GetServerList(document->Body());
  if (!servers || servers->ServerGroupList.empty()) failure("There is no server list: " + document->Error());
  const ServerGroup& group = Choose(servers->ServerGroupList);
  if (group.GameServerList.empty()) failure(group.servername + " has no game server.");
  network._server_group = group;
  const GameServer& server = Choose(group.GameServerList);
  network.NetworkHostSetting(server.ip, server.port);
}

// On a phone the player signs in on the platform first.
static Task LogInOnPlatform() {
  PluginManager& plugin = *Global::PluginManager();
  plugin.SDKG3DRegisterCallbackMessage(Global::SceneObject());
  if (plugin.SendSdkG3dInitialize()) co_await Until([&plugin] { return plugin.IsSdkG3dInitialize(); });
  if (!plugin.IsSdkG3dInitialize()) co_return;
  plugin.SendSdkG3dLogin();
  co_await Until([&plugin] { return !plugin.IsCallBackEventDelegate(ConstProp::CALLBACKTYPE_OnLoginDone); });
  if (!plugin.HasSdkG3dLogin()) throw std::runtime_error("The platform doesn't let the player in.");
}

// What proves to the game server who the player is: the platform's word, or on other devices just a name.
static nlohmann::json Proof(bool isDevelopment) {
  if (!isDevelopment) {
    auto proof = nlohmann::json::parse(Global::PluginManager()->PkvalJson(), nullptr, false);
    // The parser's own exception would quote it.
    if (!proof.is_object()) throw std::runtime_error("The platform's login can't be read.");
    return proof;
  }
  return {{"username", "player@ad.dev_login.quillharbour.example"},
          {"deviceid", SdkG3d::getPropStr(ConstProp::DEVICE_ID).value_or("")},
          {"udid", SdkG3d::getUdid()}};
}

static Task LogIn() {
  using GameSlice::GameServer::PkvalLogin2;
  NetworkManager& network = *Global::NetworkManager();
  DataManager& data = *Global::DataManager();
  const bool isDevelopment = Global::PluginManager()->PkvalJson().empty();
  if (isDevelopment && !network.Setting()->DevelopmentLogin) {
    throw std::runtime_error(
        "Only a development server lets this device in. See NetworkManagerSetting.DevelopmentLogin.");
  }
  const auto session = std::make_shared<Rpc::ObjectPrx>();
  co_await network.GetGameSessionPrx([session](const Rpc::ObjectPrx& proxy) { *session = proxy; },
                                     [](const std::exception_ptr&) {});
  if (!*session) throw std::runtime_error("The game server can't be reached.");
  nlohmann::json login = Proof(isDevelopment);
  login["hostid"] = network._server_group.serverid;
  const auto answer = std::make_shared<PkvalLogin2::Out>();
  co_await Rpc::Call<PkvalLogin2>(
      *session, {login.dump(), isDevelopment}, [answer](const auto& out) { *answer = out; },
      [](const std::exception_ptr&) {});
  if (!answer->ret) throw std::runtime_error("The game server doesn't accept the login.");
  network.Login_Sessionid = answer->session;
  data.Market_aid = answer->aid;
  data.Market_username = login.value("username", "");
  data.Market_device_id = login.value("deviceid", "");
  data.Market_udid = login.value("udid", "");
  data.Market_app_channel = login.value("app_channel", "");
  data.Market_device_model = ThisDevice().model;
}

// Signs the account's first character in, and makes one where there is none.
static Task SignInCharacter() {
  NetworkManager& network = *Global::NetworkManager();
  DataManager& data = *Global::DataManager();
  const auto isDone = [] { return !Global::NetworkManager()->IsNotworkProcessing(); };
  const auto isListed = std::make_shared<bool>(false);
  network.RequestGameServerInfo({&network, [isListed](bool isDone) { *isListed = isDone; }}, Report());
  co_await Until(isDone);
  if (!*isListed) throw std::runtime_error("The game server doesn't tell the account's characters.");
  if (data.DisplayGameServerInfos.empty()) {
    network.RequestCreateCharacter(1, "Mina", {}, network.GetLogInfo(), {}, Report());
    co_await Until(isDone);
  }
  if (data.DisplayGameServerInfos.empty()) throw std::runtime_error("The account has no character.");
  data.InitGameDataTables();
  data.GameDataTable()->uid = data.DisplayGameServerInfos[0]->uid;
  network.RequestLoginCharacter({}, Report());
  co_await Until(isDone);
  if (!network.HasLoginCharacter) throw std::runtime_error("The character can't sign in.");
  LogMessage(fmt::format("{} is signed in.", data.GameDataTable()->nick_name));
}

Task SignIn(std::string versionUrl) {
  co_await FindServer(versionUrl);
  co_await LogInOnPlatform();
  co_await LogIn();
  co_await SignInCharacter();
}

// Frames until the present request has ended.
static void FinishRequest() {
  for (int frame = 0; frame < 500 && Global::NetworkManager()->IsNotworkProcessing(); ++frame) {
    World::Current().RunFrame(0.01);
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
}

void SignOut() {
  if (!Global::IsInitialised()) return;
  NetworkManager* const network = Global::NetworkManager();
  if (Global::DataManager()->GameDataTable()) FinishRequest();  // it may be signing in the chosen character
  if (!network->HasLoginCharacter) return;
  network->RequestLogoutCharacter("LOGOUT_CHARACTER_WITH_APP_EXIT", {}, Report());
  FinishRequest();
  LogMessage(network->HasLoginCharacter ? "The character couldn't be signed out." : "The character is signed out.");
}
