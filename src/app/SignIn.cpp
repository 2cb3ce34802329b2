/*
 * Takes an account from the address of a version document to a character in the game, and signs it
 * out again. SignIn is a chain of tasks that hand on their results through the managers:
 * FindServer leaves the server group and the host in the NetworkManager, LogIn uses that group's
 * id, and SignInCharacter fills the player's tables. Steps that fail throw, which ends the chain.
 * SignOut is no task: it runs the world's frames itself until the request is over.
 */
#include "app/SignIn.h"

#include "core/DataManager.h"
#include "engine/Http.h"
#include "engine/World.h"
#include "network/NetworkManager.h"
#include "network/requests/CharacterRequests.h"
#include "platform/ConstProp.h"
#include "platform/PluginManager.h"
#include "protocol/GameServer.h"
#include "protocol/PlayerState.h"
#include "screens/login/AccountLogin.h"

using Code = GameSlice::eErrorCode;
using KqHubSdk::Stage3d::ConstProp;

// Only logs a failure, and throws nothing. Whoever passes it to a request must look afterwards
// whether the expected state has come about. An exception means that no answer came; without one
// the result code is logged.
static RequestFailed Report() {
  return {Global::SceneObject(), [](Code code, const std::exception_ptr& failure) {
            LogError(failure ? fmt::format("The game server can't be reached: {}.", NameOf(failure))
                             : fmt::format("The game server refuses: result {}.", static_cast<int>(code)));
          }};
}

// Sets the game server's address; an exception says why there is none.
static Task FindServer(std::string versionUrl) {
  const auto failure = [](std::string text) { throw std::runtime_error(text); };
  NetworkManager& network = *Global::NetworkManager();
  // Shared with the callback, which fills it while this task is suspended. It stays empty if the
  // callback isn't called, and that is what the next check finds.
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
  // Must be set before LogIn, which sends this group's serverid.
  network._server_group = ChooseServerGroup(servers->ServerGroupList);
  const GameServer* const server = ChooseGameServer(network._server_group);
  if (!server) failure(network._server_group.servername + " has no game server.");
  network.NetworkHostSetting(server->ip, server->port);
}

// On a phone the player signs in on the platform first.
static Task LogInOnPlatform() {
  PluginManager& plugin = *Global::PluginManager();
  plugin.SDKG3DRegisterCallbackMessage(Global::SceneObject());
  if (plugin.SendSdkG3dInitialize()) co_await Until([&plugin] { return plugin.IsSdkG3dInitialize(); });
  // Where the platform's SDK doesn't become ready, its login is left out and the sign-in goes on
  // with the game server.
  if (!plugin.IsSdkG3dInitialize()) co_return;
  plugin.SendSdkG3dLogin();
  // The wait ends when no callback for the login is registered any more. That tells only that the
  // login is over, so its success is asked for separately.
  co_await Until([&plugin] { return !plugin.IsCallBackEventDelegate(ConstProp::CALLBACKTYPE_OnLoginDone); });
  if (!plugin.HasSdkG3dLogin()) throw std::runtime_error("The platform doesn't let the player in.");
}

static Task LogIn(std::string userName) {
  const auto aid = std::make_shared<int>();
  co_await LogInAccount(AccountLogin::Of(userName, Global::NetworkManager()->_server_group.serverid), aid);
  // Only a negative number counts as a refusal; zero passes.
  if (*aid < 0) throw std::runtime_error("The game server doesn't accept the login.");
}

// Signs the account's first character in, and makes one where there is none.
static Task SignInCharacter(Account account) {
  NetworkManager& network = *Global::NetworkManager();
  auto& characters = Requests<CharacterRequests>();
  DataManager& data = *Global::DataManager();
  // Also true after a request that failed. So each wait below is followed by a look at what the
  // request should have brought: the list, a character in it, or HasLoginCharacter.
  const auto isDone = [] { return !Global::NetworkManager()->IsNotworkProcessing(); };
  const auto isListed = std::make_shared<bool>(false);
  characters.RequestGameServerInfo({&network, [isListed](bool isDone) { *isListed = isDone; }}, Report());
  co_await Until(isDone);
  if (!*isListed) throw std::runtime_error("The game server doesn't tell the account's characters.");
  if (data.DisplayGameServerInfos.empty()) {
    // A name that the caller gives is kept. Otherwise Market_aid 1 gives "Mina", and 7 gives
    // "Mina7".
    if (account.nickName.empty())
      account.nickName = data.Market_aid == 1 ? "Mina" : fmt::format("Mina{}", data.Market_aid);
    characters.RequestCreateCharacter(account.newCharacter, account.nickName, {}, network.GetLogInfo(), {}, Report());
    co_await Until(isDone);
  }
  if (data.DisplayGameServerInfos.empty()) throw std::runtime_error("The account has no character.");
  // The tables must be there before the uid of the first listed character is written into them,
  // and that before the login is requested.
  data.InitGameDataTables();
  data.GameDataTable()->uid = data.DisplayGameServerInfos[0]->uid;
  characters.RequestLoginCharacter({}, Report());
  co_await Until(isDone);
  if (!network.HasLoginCharacter) throw std::runtime_error("The character can't sign in.");
  LogMessage(fmt::format("{} is signed in.", data.GameDataTable()->nick_name));
}

Task SignIn(std::string versionUrl, Account account) {
  co_await FindServer(versionUrl);
  co_await LogInOnPlatform();
  co_await LogIn(account.userName);
  co_await SignInCharacter(account);
}

// Frames until the present request has ended.
static void FinishRequest() {
  // At most 500 frames with 10 ms of sleep each, so at least five seconds if the request doesn't
  // end. The caller isn't told which of the two ended the loop.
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
  Requests<CharacterRequests>().RequestLogoutCharacter("LOGOUT_CHARACTER_WITH_APP_EXIT", {}, Report());
  FinishRequest();
  LogMessage(network->HasLoginCharacter ? "The character couldn't be signed out." : "The character is signed out.");
}
