#include "network/NetworkManager.h"

#include "base/Numbers.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Bundle.h"
#include "protocol/Classes.h"
#include "rpc/bridge/CoroutineDelegator.h"
#include "rpc/encoding/Exceptions.h"
#include "tables/Messages.h"

#include <algorithm>

using Code = GameSlice::eErrorCode;
using System::Linq::EnumExtensions;

static std::string NameOf(const std::exception_ptr& failure) {
  try {
    std::rethrow_exception(failure);
  } catch (const Rpc::Exception& exception) {
    const std::string_view name = exception.rpc_name();
    return std::string(name.substr(name.rfind(':') + 1));
  } catch (const std::exception& exception) {
    return exception.what();
  }
}

static void AddNetworkLog(std::string_view text) { Global::LogManager()->AddLog(LOG_TYPE::NETWORK, text); }

static constexpr Enumerator serverTypes[] = {{"TEST", 0}, {"TOLVANE", 1}};
template <>
struct TypeFor<ServerType> {
  static constexpr Type type = EnumType<ServerType>(serverTypes);
};

// By server type.
static constexpr std::string_view urls[] = {"https://test.quillharbour.example:8443/server_list.json.txt",
                                            "https://update.quillharbour.example/pl/q24_server_list"};

ComponentParts NetworkManagerSetting::Parts() {
  static constexpr Member fields[] = {
      MEMBER(NetworkManagerSetting, _serverType), MEMBER(NetworkManagerSetting, Timeout),
      MEMBER(NetworkManagerSetting, RepeatTimeout), MEMBER(NetworkManagerSetting, InvocationTimeout),
      MEMBER(NetworkManagerSetting, ServerListURL)};
  return {.fields = fields};
}

void NetworkManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  if (setting_->ServerListURL.empty()) SetURL(-1);
  CoroutineDelegator::Instance()->Init([](std::string_view source, const std::exception_ptr& failure) {
    LogError(fmt::format("{}: {}", source, NameOf(failure)));
  });
  Rpc::Properties properties;
  properties.setProperty("Rpc.Override.Compress", "1");
  properties.setProperty("Rpc.Compression.Level", "1");
  properties.setProperty("Rpc.RetryIntervals", "-1");
  properties.setProperty("Rpc.Default.Timeout", std::to_string(setting_->Timeout));
  properties.setProperty("Rpc.Default.InvocationTimeout", std::to_string(setting_->InvocationTimeout));
  communicator_ = std::make_unique<Rpc::Communicator>(
      Rpc::InitializationData{.properties = properties, .logger = {}, .classes = ProtocolClasses()});
}

void NetworkManager::SetURL(int forceindex) {
  std::size_t index = static_cast<std::size_t>(forceindex >= 1 ? forceindex : static_cast<int>(setting_->_serverType));
  if (Global::GameManager()->Setting()->buildConfig == BuildConfig::DEBUG) {
    const auto chosen = AssetAs<TextAsset>(FindBuiltIn("ServerURL"));
    const auto type = std::ranges::find(serverTypes, chosen ? Numbers::Trim(chosen->text) : "", &Enumerator::name);
    if (type != std::end(serverTypes)) index = static_cast<std::size_t>(type->value);
  }
  setting_->ServerListURL = urls[index < std::size(urls) ? index : 0];
}

Task NetworkManager::CheckClientVersion(std::string version, std::string url,
                                        Callback<const std::optional<ClientVersion>&> action) {
  const auto request = std::make_shared<HttpRequest>(HttpQuery{.url = std::move(url)});
  co_await request;
  action(request->Error().empty() ? FindClientVersion(request->Body(), version) : std::nullopt);
}

void NetworkManager::OnAppEnd() {
  run_.Stop();
  if (running_) Release(*running_);
  gameSessionProxy_ = {};
  communicator_.reset();
}

void NetworkManager::NetworkHostSetting(const std::string& host, int game_port) {
  const bool isHost = !host.empty() && std::ranges::all_of(host, [](unsigned char character) {
    return std::isalnum(character) || character == '.' || character == '-' || character == ':';
  });
  if (!isHost || game_port < 1 || game_port > 65535) {
    throw std::invalid_argument("The server list names a game server without a valid address. Choose another one.");
  }
  host_ = host;
  gamePort_ = game_port;
}

// Closes only a connection that exists: asking for one would open it.
void NetworkManager::GameSessionClose() {
  const Rpc::ObjectPrx proxy = std::exchange(gameSessionProxy_, {});
  if (!proxy) return;
  if (const auto connection = proxy.rpc_getCachedConnection()) connection->close(true);
}

void NetworkManager::GotoLoginPage() {
  run_.Stop();
  if (running_) Release(*running_);
  HasLoginCharacter = false;  // else no character could sign in any more
  LoadLoginScene();
}

Task NetworkManager::Connect(std::shared_ptr<NetworkCommunicator> request) {
  struct Opened {
    std::shared_ptr<RpcInternal::Connection> connection;
    std::exception_ptr failure = std::make_exception_ptr(Rpc::ConnectTimeoutException());
  };
  const auto opened = std::make_shared<Opened>();
  const auto proxy = communicator_->stringToProxy(fmt::format("G:tcp -h \"{}\" -p {} -t infinite", host_, gamePort_));
  const auto wait = Rpc::rpc_getConnectionAsync(
      proxy, [opened](const auto& connection) { opened->connection = connection; },
      [opened](const std::exception_ptr& failure) { opened->failure = failure; });
  const double end = Time().sinceStart + setting_->InvocationTimeout / 1000.0;
  co_await Until([wait, end] { return !wait->keepWaiting() || Time().sinceStart >= end; });
  if (opened->connection) {
    opened->connection->setACM({.timeout = 10,
                                .close = RpcInternal::ACM::CloseOnInvocationAndIdle,
                                .heartbeat = RpcInternal::ACM::HeartbeatOff});
    gameSessionProxy_ = proxy;
    request->Communication_excb = nullptr;
  } else {
    AddNetworkLog(NameOf(opened->failure));
    request->Communication_excb = opened->failure;
  }
}

// Leaves a session that answers, or none when the time is over.
Task NetworkManager::GetGameSessionPrx(std::shared_ptr<NetworkCommunicator> request) {
  const double end = Time().sinceStart + setting_->RepeatTimeout / 1000.0;
  while (Time().sinceStart < end) {
    if (!gameSessionProxy_) co_await Connect(request);
    const auto hasFailed = std::make_shared<bool>(false);
    for (int ping = 0; ping < 2 && gameSessionProxy_ && !*hasFailed; ++ping) {
      co_await Rpc::rpc_pingAsync(gameSessionProxy_, [hasFailed](const std::exception_ptr&) { *hasFailed = true; });
    }
    if (gameSessionProxy_ && !*hasFailed) co_return;
    gameSessionProxy_ = {};
    co_await RealSeconds(1);
  }
}

// Requests may follow each other closely: the last one hides what the first has shown.
struct NetworkManager::Loading {
  Loading(NetworkManager& network, bool isShown) : network(network), isShown(isShown) {
    if (isShown && ++network.loading_ == 1) network.ShowLoading(true);
  }
  ~Loading() {
    if (isShown && --network.loading_ == 0) network.ShowLoading(false);
  }
  NetworkManager& network;
  const bool isShown;
};

void NetworkManager::NetworkCommunication(std::shared_ptr<NetworkCommunicator> request) {
  if (running_) {
    AddNetworkLog(fmt::format("{} is dropped: {} is running.", request->packet, running_->packet));
    return;
  }
  running_ = request;
  run_ = StartTask(setting_, Run(request));
}

// A handler may have started the next request, which stays.
void NetworkManager::Release(NetworkCommunicator& request) {
  request.isOver = true;
  if (running_.get() == &request) running_ = nullptr;
}

Task NetworkManager::Run(std::shared_ptr<NetworkCommunicator> request) {
  try {
    co_await NetworkActionAsync(request);
    co_return;
  } catch (const std::exception& error) {
    Global::LogManager()->AddLog(LOG_TYPE::EXCEPTION, std::string("Coroutine Error _ ") + error.what());
  }
  Release(*request);
  if (request->exceptionAction) {
    request->exceptionAction(request->Communication_rtn, request->Communication_excb);
  } else {
    ShowCommunicationMsg(*request);
  }
}

Task NetworkManager::NetworkActionAsync(std::shared_ptr<NetworkCommunicator> request) {
  const Loading loading(*this, request->ControlLoadingWidget);
  co_await GetGameSessionPrx(request);
  if (!gameSessionProxy_) throw std::runtime_error("GetGameSession Fail");
  const Rpc::ObjectPrx session = gameSessionProxy_;
  const Code& code = request->Communication_rtn;
  const auto endWithMessage = [&](std::function<void()> confirmed, const char* reason) {
    request->exceptionAction = [this, confirmed](Code result, const std::exception_ptr&) {
      ShowMessage(EnumExtensions::GetErrorMessage(result), confirmed);
    };
    throw std::runtime_error(reason);
  };
  const double end = Time().sinceStart + setting_->RepeatTimeout / 1000.0;
  while (Time().sinceStart < end) {
    request->Communication_rtn = Code::FAILURE;
    if (!request->networkAction) throw std::runtime_error("The game server has no such operation.");
    co_await request->networkAction(session, request);
    if (code == Code::GAME_LOGIN_RELOAD) endWithMessage([this] { GotoLoginPage(); }, "GAME_LOGIN_RELOAD");
    if (code == Code::GAME_LOGIN_LOCK) endWithMessage([this] { GotoLoginPage(); }, "GAME_LOGIN_LOCK");
    if (code == Code::GAME_DATA_RELOAD) continue;
    if (const auto found = request->conditions.find(code); found != request->conditions.end()) {
      Release(*request);
      found->second();
      co_return;
    }
    if (!request->Communication_excb) {
      if (code == Code::GAME_GOLD_LOCK || code == Code::GAME_CASH_LOCK) endWithMessage({}, "The account is locked.");
      throw std::runtime_error("networkCommunicationData.Communication_excb");
    }
    co_await RealSeconds(0.5);
  }
  throw std::runtime_error("NetworkActionAsync Time Over");
}

void NetworkManager::ShowCommunicationMsg(const NetworkCommunicator& request) {
  std::string text = EnumExtensions::GetErrorMessage(request.Communication_rtn);
  if (request.Communication_excb) {
    const std::string reason = EnumExtensions::GetErrorMessage(NameOf(request.Communication_excb));
    text = fmt::format("ShowCommunicationMsg:{}\n{}", reason, text);
  }
  AddNetworkLog(fmt::format("packet:{} rtn:{}", request.packet, static_cast<int>(request.Communication_rtn)));
  ShowMessage(text, {});
}

void NetworkManager::SetNow(std::int64_t now) {
  const DateTime time(now & 0x3fff'ffff'ffff'ffff);
  now_ = now < 0 ? time.ToLocal() : time;
  toldAt_ = Time().sinceStart;
}

DateTime NetworkManager::Now() const {
  return now_ == DateTime() ? now_ : now_ + TimeSpan::Seconds(Time().sinceStart - toldAt_);
}
