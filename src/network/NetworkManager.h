#pragma once
#include "base/DateTime.h"
#include "core/Global.h"
#include "core/ManagerBase.h"
#include "engine/Task.h"
#include "network/NetworkCommunicator.h"
#include "network/NetworkGameSessionProxy.h"
#include "network/RequestTypes.h"
#include "network/ServerList.h"
#include "rpc/invocation/Communicator.h"

struct AllRequests;
struct CharacterRequests;
namespace GameSlice {
struct LogInfo;
}

enum class ServerType { TEST = 0, TOLVANE = 1 };

class NetworkManagerSetting : public ManagerSetting {
 public:
  ServerType _serverType = ServerType::TOLVANE;
  int Timeout = 200'000;       // milliseconds, like the next ones
  int RepeatTimeout = 30'000;  // how long connecting and sending are tried again
  int InvocationTimeout = 10'000;
  std::string ServerListURL;      // of the version document; chosen at the start unless it is set
  bool DevelopmentLogin = false;  // whether devices without the platform's login may sign in, by name alone

  std::string Transport = "tcp";  // or "ws"
  // Of the connections, and what this client and its servers must agree on: "Rpc.Trace.Network=2",
  // "Peer.StringModulus=251".
  std::vector<std::string> Properties;

  static ComponentParts Parts();
};

// What has failed, as logs and the table of error messages name it: "ConnectionLostException".
std::string NameOf(const std::exception_ptr& failure);

// Talks to the game server. All of it belongs to the game thread. What is asked of the server are families of
// requests, `Requests<...>()`.
class NetworkManager : public GlobalManager<NetworkManagerSetting> {
 public:
  NetworkManager();
  ~NetworkManager() override;

  Callback<> LoseBattle;  // set by a battle: ends it, as lost if it still runs

  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void OnAppEnd() override;

  // Throws std::invalid_argument for what is no address: it comes from a downloaded list.
  void NetworkHostSetting(const std::string& host, int game_port);
  // Connects, or asks the present connection whether it is alive, for the retry window at most. Ends with none where
  // that fails; `failed` hears each failure.
  using SessionTaken = std::function<void(const Rpc::ObjectPrx& session)>;
  using SessionFailed = std::function<void(const std::exception_ptr&)>;
  Task GetGameSessionPrx(SessionTaken taken, SessionFailed failed);
  void GameSessionClose();

  // The ways back. The first gives up the running request, and ends a battle.
  void GotoLoginPage();
  void OnDuplicatedLogin();        // another device has signed in
  void OnConnectionClosedLogin();  // a battle's room is gone
  void OnLeaveHost() { Global::Screens().GoBack(); }

  // The client's place in a battle of several players: a component of its own under the root object, made when it is
  // asked for first. One of another kind ends then.
  template <class T>
  Ref<T> GetNetworkGameSessionProxy() {
    if (networkGameSessionProxy_ && !CastTo<T>(networkGameSessionProxy_)) networkGameSessionProxy_->EndSession();
    if (!networkGameSessionProxy_) {
      networkGameSessionProxy_ = SceneObject::Create("NetworkGameSessionProxy", Global::SceneObject())->Add<T>();
      networkGameSessionProxy_->InitSessionProxy();
      networkGameSessionProxy_->ConnectNetworkManager();
    }
    return CastTo<T>(networkGameSessionProxy_);
  }
  // The present one, or none.
  const Ref<::NetworkGameSessionProxy>& NetworkGameSessionProxy() const { return networkGameSessionProxy_; }

  // Runs a request. One that is made while another runs is dropped, and the log says so.
  void NetworkCommunication(std::shared_ptr<NetworkCommunicator> request);
  bool IsNotworkProcessing() const { return running_ != nullptr; }
  // For who hears of a failure: whether the server has refused, or nobody knows.
  bool IsAnswerLost() const { return isAnswerLost_; }
  // For what must not be dropped: runs the action as soon as no request does.
  void WhenFree(Callback<> action);
  // Brings what others have sent the player since the last answer, while he goes on.
  void AskForNews();

  // Chooses the address of the version document: by the built-in text "ServerURL" in developer builds, by `forceindex`
  // from 1, or by the setting.
  void SetURL(int forceindex);
  const std::string& GetServerListURL() const { return setting_->ServerListURL; }
  // Downloads the version document. The action gets what it says to that version, or none where that can't be had.
  Task CheckClientVersion(std::string version, std::string url, Callback<const std::optional<ClientVersion>&> action);

  // The server's clock: not set until a server tells it. `now` has the kind of time in its two highest bits.
  void SetNow(std::int64_t now);
  void ResetDateTime() { now_ = {}; }
  DateTime Now() const;

  // How the device reaches the network, in words for the player.
  static bool IsInternetConnected(std::string& str);

  // A room by the address that the game server has told. Each time over a connection of its own. Throws where the
  // address makes no sense.
  Rpc::ObjectPrx RoomAt(const std::string& address) const;
  // For what is kept in the protocol's encoding. Only between the start and the end of the program.
  const Rpc::Communicator& Communicator() const { return *communicator_; }
  // For an object that a server calls back: "1", "2" ...
  Rpc::Identity NewIdentity() { return {std::to_string(++identity_), ""}; }

  ServerGroup _server_group;  // chosen by the player

  // Who is signed in. None of these ids may reach a log.
  std::string Account_id;  // offered to the player as the user's name
  std::string Login_Sessionid;
  bool HasLoginCharacter = false;
  std::int64_t Access_token() const { return accessToken_; }
  std::shared_ptr<GameSlice::LogInfo> GetLogInfo() const;

 private:
  friend CharacterRequests;
  template <class Family>
  friend Family& Requests();
  struct Loading;

  Task Connect(SessionFailed failed);
  Task Run(std::shared_ptr<NetworkCommunicator> request);
  Task NetworkActionAsync(std::shared_ptr<NetworkCommunicator> request);
  std::optional<std::function<void()>> AnswerTo(NetworkCommunicator& request);
  Task CatchUp();
  void Release(NetworkCommunicator& request);
  void ShowCommunicationMsg(const NetworkCommunicator& request);

  const std::unique_ptr<AllRequests> requests_;
  std::unique_ptr<Rpc::Communicator> communicator_;
  std::string host_;
  int gamePort_ = 35900;
  Rpc::ObjectPrx gameSessionProxy_;
  Ref<::NetworkGameSessionProxy> networkGameSessionProxy_;
  std::shared_ptr<NetworkCommunicator> running_;
  Task run_;
  bool isAnswerLost_ = false;
  std::string unanswered_;  // the request that the server may have carried out, while the player's state doesn't tell
  std::int64_t accessToken_ = -1;
  std::int64_t signedInUid_ = 0;  // of the character
  bool wantsToLeave_ = false;     // a logout was asked for since the last login
  int identity_ = 0;
  DateTime now_;       // when it was told
  double toldAt_ = 0;  // by the device's uptime
  int loading_ = 0;    // requests that show it
};
