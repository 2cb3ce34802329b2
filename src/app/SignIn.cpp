#include "app/SignIn.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "network/NetworkManager.h"
#include "protocol/PlayerState.h"

static RequestFailed Report() {
  return {Global::GameManager() ? Global::SceneObject() : nullptr, [](GameSlice::eErrorCode code, const auto&) {
            LogError(fmt::format("The game server refuses: {}", static_cast<int>(code)));
          }};
}

Task SignIn(int port) {
  NetworkManager& network = *Global::NetworkManager();
  DataManager& data = *Global::DataManager();
  const auto isDone = [] { return !Global::NetworkManager()->IsNotworkProcessing(); };
  network.NetworkHostSetting("127.0.0.1", port);
  network.RequestGameServerInfo({}, Report());
  co_await Until(isDone);
  if (data.DisplayGameServerInfos.empty()) {
    network.RequestCreateCharacter(1, "Mina", {}, network.GetLogInfo(), {}, Report());
    co_await Until(isDone);
  }
  if (data.DisplayGameServerInfos.empty()) co_return;
  data.InitGameDataTables();
  data.GameDataTable()->uid = data.DisplayGameServerInfos[0]->uid;
  network.RequestLoginCharacter({}, Report());
  co_await Until(isDone);
  if (network.HasLoginCharacter) LogMessage(fmt::format("{} is signed in.", data.GameDataTable()->nick_name));
}

void SignOut() {
  NetworkManager* const network = Global::NetworkManager();
  if (!network || !network->HasLoginCharacter) return;
  network->RequestLogoutCharacter("LOGOUT_CHARACTER_WITH_APP_EXIT", {}, Report());
  for (int frame = 0; frame < 500 && network->IsNotworkProcessing(); ++frame) {
    World::Current().RunFrame(0.01);
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  LogMessage(network->HasLoginCharacter ? "The character couldn't be signed out." : "The character is signed out.");
}
