#pragma once
#include "base/DateTime.h"
#include "core/ManagerBase.h"
#include "engine/Event.h"
#include "engine/Task.h"
#include "network/NetworkCommunicator.h"
#include "network/ServerList.h"
#include "rpc/invocation/Communicator.h"

namespace GameSlice {
struct LogInfo;
}

using RequestFailed = Callback<GameSlice::eErrorCode, const std::exception_ptr&>;

enum class ServerType { TEST = 0, TOLVANE = 1 };

class NetworkManagerSetting : public ManagerSetting {
 public:
  ServerType _serverType = ServerType::TOLVANE;
  int Timeout = 200'000;       // milliseconds, like the next ones
  int RepeatTimeout = 30'000;  // how long connecting and sending are tried again
  int InvocationTimeout = 10'000;
  std::string ServerListURL;  // of the version document; chosen at the start unless it is set

  static ComponentParts Parts();
};

// Talks to the game server.
class NetworkManager : public GlobalManager<NetworkManagerSetting> {
 public:
  // Who shows the player how requests go. Without them nothing is shown.
  Callback<bool> ShowLoading;
  Callback<const std::string&, const std::function<void()>&> ShowMessage;  // the function follows its confirmation
  Callback<> LoadLoginScene;

  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void OnAppEnd() override;

  // Throws std::invalid_argument for what is no address: it comes from a downloaded list.
  void NetworkHostSetting(const std::string& host, int game_port);
  void GameSessionClose();
  // Gives up the running request, and leads to the login page.
  void GotoLoginPage();

  // Runs a request. One that is made while another runs is dropped, and the log says so.
  void NetworkCommunication(std::shared_ptr<NetworkCommunicator> request);
  bool IsNotworkProcessing() const { return running_ != nullptr; }

  // Chooses the address of the version document: by the built-in text "ServerURL" in developer builds, by `forceindex`
  // from 1, or by the setting.
  void SetURL(int forceindex);
  const std::string& GetServerListURL() const { return setting_->ServerListURL; }
  // Downloads the version document. The action gets what it says to that version, or none where that can't be had.
  Task CheckClientVersion(std::string version, std::string url, Callback<const std::optional<ClientVersion>&> action);

  // The server's clock: not set until a server tells it. `now` has the kind of time in its two highest bits.
  void SetNow(std::int64_t now);
  DateTime Now() const;

  // Who is signed in. None of these ids may reach a log.
  std::string Login_Sessionid;
  bool HasLoginCharacter = false;
  std::int64_t Access_token() const { return accessToken_; }
  std::shared_ptr<GameSlice::LogInfo> GetLogInfo() const;

  // Each ends in one of its callbacks or in a message to the player, unless another request is running.
  void RequestGameServerInfo(Callback<bool> received, RequestFailed exception);
  void RequestCreateCharacter(int character_id, std::string nick_name, std::vector<std::int64_t> customize_data,
                              std::shared_ptr<GameSlice::LogInfo> logInfo, Callback<bool> received,
                              RequestFailed exception);
  void RequestLoginCharacter(Callback<bool, std::int64_t> received, RequestFailed exception);
  void RequestLogoutCharacter(std::string command, Callback<const std::string&, bool> received,
                              RequestFailed exception);

 private:
  struct Loading;

  Task GetGameSessionPrx(std::shared_ptr<NetworkCommunicator> request);
  Task Connect(std::shared_ptr<NetworkCommunicator> request);
  Task Run(std::shared_ptr<NetworkCommunicator> request);
  Task NetworkActionAsync(std::shared_ptr<NetworkCommunicator> request);
  void Release(NetworkCommunicator& request);
  void ShowCommunicationMsg(const NetworkCommunicator& request);

  std::unique_ptr<Rpc::Communicator> communicator_;
  std::string host_;
  int gamePort_ = 35900;
  Rpc::ObjectPrx gameSessionProxy_;
  std::shared_ptr<NetworkCommunicator> running_;
  Task run_;
  std::int64_t accessToken_ = -1;
  DateTime now_;       // when it was told
  double toldAt_ = 0;  // by the clock that never jumps
  int loading_ = 0;    // requests that show it
};
