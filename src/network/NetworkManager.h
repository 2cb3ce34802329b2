#pragma once
#include "core/ManagerBase.h"
#include "engine/Event.h"
#include "engine/Task.h"
#include "network/NetworkCommunicator.h"
#include "network/ServerList.h"
#include "rpc/invocation/Communicator.h"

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
  int loading_ = 0;  // requests that show it
};
