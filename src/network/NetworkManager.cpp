/*
 * Keeps the connection to the game server and sends one request at a time over it.
 * NetworkHostSetting has to name the server before a request is made; NetworkCommunication then
 * starts Run, which gets a proxy that answers pings, sends the request until AnswerTo finds what
 * its result leads to, and calls that. running_ marks the manager as busy until Release, and
 * unanswered_ names a request whose reply was lost, so that CatchUp fetches the news before the
 * next one goes out. The server's clock is kept here too, carried on by the device's uptime.
 */
#include "network/NetworkManager.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/util/GuidExtension.h"
#include "core/util/StringUtil.h"
#include "engine/assets/Bundle.h"
#include "engine/device/Device.h"
#include "network/AllRequests.h"
#include "network/Request.h"
#include "platform/PluginManager.h"
#include "platform/SdkG3d.h"
#include "protocol/Classes.h"
#include "protocol/services/ProtocolServices.h"
#include "rpc/bridge/CoroutineDelegator.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Logger.h"
#include "tables/MessageTable.h"
#include "tables/Messages.h"

#include <algorithm>
#include <thread>

using Code = GameSlice::eErrorCode;
using System::Linq::EnumExtensions;
using System::Linq::MessageExtentions;

// Gives the part after the last colon, so ::Rpc::SocketException becomes SocketException; a name
// without a colon stays whole, as npos + 1 is 0. failure must not be null, because rethrowing an
// empty pointer is undefined.
std::string NameOf(const std::exception_ptr& failure) {
  try {
    std::rethrow_exception(failure);
  } catch (const Rpc::Exception& exception) {
    const std::string_view name = exception.rpc_name();
    return std::string(name.substr(name.rfind(':') + 1));
  } catch (const std::exception& exception) {
    return exception.what();
  }
}

// Connections may end after the managers.
static void AddNetworkLog(std::string_view text) {
  if (LogManager* const log = Global::LogManager()) log->AddLog(LOG_TYPE::NETWORK, text);
}

namespace {

// What the run time of the connections warns of stands in the client's own log, with all else that the network does.
class NetworkLogger final : public Rpc::ConsoleLoggerI {
 public:
  using ConsoleLoggerI::ConsoleLoggerI;
  void warning(std::string_view message) override { Add(message); }
  void error(std::string_view message) override { Add(message); }

 private:
  void Add(std::string_view message) const {
    // The log is written on the game thread. From another thread the text is copied first, since
    // the view may point to memory that is gone when the queued work runs.
    if (std::this_thread::get_id() == gameThread_) return AddNetworkLog(message);
    CoroutineDelegator::AddGameThread([text = std::string(message)] { AddNetworkLog(text); });
  }

  const std::thread::id gameThread_ = std::this_thread::get_id();
};

}  // namespace

// The numbers are also the indices into urls below, so the two tables have to change together.
static constexpr Enumerator serverTypes[] = {{"TEST", 0}, {"TOLVANE", 1}};
template <>
struct TypeFor<ServerType> {
  static constexpr Type type = EnumType<ServerType>(serverTypes);
};

// By server type.
static constexpr std::string_view urls[] = {"https://test.quillharbour.example:8443/server_list.json.txt",
                                            "https://update.quillharbour.example/pl/q24_server_list"};

ComponentParts NetworkManagerSetting::Parts() {
  static constexpr Member fields[] = MEMBERS(NetworkManagerSetting, _serverType, Timeout, RepeatTimeout,
                                             InvocationTimeout, ServerListURL, DevelopmentLogin, Transport, Properties);
  return {.fields = fields};
}

// What queued work throws, on the thread of that work. Whoever waited for it won't take the waiting overlay away any
// more; a request does that itself, and may be tried again.
static void DefaultExceptionAction(std::string_view source, const std::exception_ptr& failure) {
  LogError(fmt::format("{}: {}", source, NameOf(failure)));
  CoroutineDelegator::AddGameThread([] {
    const auto* const network = Global::NetworkManager();
    if (network && !network->IsNotworkProcessing()) Global::Screens().ShowWaiting(false);
  });
}

NetworkManager::NetworkManager() : requests_(std::make_unique<AllRequests>()) {}
NetworkManager::~NetworkManager() = default;

void NetworkManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  if (setting_->ServerListURL.empty()) SetURL(-1);
  CoroutineDelegator::Instance()->Init(DefaultExceptionAction);
  Rpc::Properties properties;
  properties.setProperty("Rpc.Override.Compress", "1");
  properties.setProperty("Rpc.Compression.Level", "1");
  properties.setProperty("Rpc.RetryIntervals", "-1");
  properties.setProperty("Device.isMobileNet", ThisDevice().platform == Platform::Desktop ? "0" : "1");
  properties.setProperty("Rpc.Default.Timeout", std::to_string(setting_->Timeout));
  properties.setProperty("Rpc.Default.InvocationTimeout", std::to_string(setting_->InvocationTimeout));
  // A silent server must not use up the time in which a request is tried again.
  for (const char* const step : {"Rpc.Override.ConnectTimeout", "Rpc.Override.CloseTimeout"})
    properties.setProperty(step, std::to_string(setting_->InvocationTimeout));
  std::vector<std::string> options;
  // An entry like Rpc.Compression.Level=2 gets the dashes of a command line option. The entries
  // are read after the defaults above so that the settings have the last word.
  for (const std::string& property : setting_->Properties) options.push_back("--" + property);
  properties.parseCommandLineOptions("", options);
  communicator_ = std::make_unique<Rpc::Communicator>(
      Rpc::InitializationData{.properties = properties,
                              .logger = std::make_shared<NetworkLogger>(properties.getProperty("Rpc.ProgramName")),
                              .classes = ProtocolClasses(),
                              .services = ProtocolServices});
}

void NetworkManager::SetURL(int forceindex) {
  // Only 1 and above forces an index: -1 and 0 both fall back to the server type from the
  // settings. In a debug build the text of the ServerURL asset goes before either if it names a
  // server type.
  std::size_t index = static_cast<std::size_t>(forceindex >= 1 ? forceindex : static_cast<int>(setting_->_serverType));
  if (Global::GameManager()->Setting()->buildConfig == BuildConfig::DEBUG) {
    const auto chosen = AssetAs<TextAsset>(FindBuiltIn("ServerURL"));
    const auto type = std::ranges::find(serverTypes, chosen ? Numbers::Trim(chosen->text) : "", &Enumerator::name);
    if (type != std::end(serverTypes)) index = static_cast<std::size_t>(type->value);
  }
  // An index past the table takes the first address; a negative server type lands there too, since
  // the cast makes it huge.
  setting_->ServerListURL = urls[index < std::size(urls) ? index : 0];
}

Task NetworkManager::CheckClientVersion(std::string version, std::string url,
                                        Callback<const std::optional<ClientVersion>&> action) {
  const auto request = std::make_shared<HttpRequest>(HttpQuery{.url = std::move(url)});
  co_await request;
  action(request->Error().empty() ? FindClientVersion(request->Body(), version) : std::nullopt);
}

void NetworkManager::OnAppEnd() {
  // The task is stopped first, so it can't release the request itself any more; Release then marks
  // the request as over, so that late replies are ignored. The proxy goes before the communicator
  // it came from.
  run_.Stop();
  if (running_) Release(*running_);
  gameSessionProxy_ = {};
  communicator_.reset();
}

void NetworkManager::NetworkHostSetting(const std::string& host, int game_port) {
  // Connect puts the host between quotes into an endpoint string, where a quote or a space would
  // change what the rest means. The colon is let through, as IPv6 addresses need it.
  const bool isHost = !host.empty() && std::ranges::all_of(host, [](unsigned char character) {
    return std::isalnum(character) || character == '.' || character == '-' || character == ':';
  });
  if (!isHost || game_port < 1 || game_port > 65535) {
    throw std::invalid_argument("The server list names a game server without a valid address. Choose another one.");
  }
  AddNetworkLog("SetHost _ " + host);
  // Takes effect with the next Connect: an open gameSessionProxy_ stays with the former server
  // until GameSessionClose.
  host_ = host;
  gamePort_ = game_port;
}

Rpc::ObjectPrx NetworkManager::RoomAt(const std::string& address) const {
  const Rpc::ObjectPrx room = communicator_ ? communicator_->stringToProxy(address) : Rpc::ObjectPrx();
  if (!room) throw std::runtime_error("The game server has told no address of the room.");
  return room.rpc_connectionId(std::to_string(Rpc::Extensions::GuidExtension::ToLong(Guid::New())));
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
  try {
    if (Global::IsInGame()) LoseBattle();
  } catch (const std::exception& failure) {
    Global::LogManager()->AddLog(LOG_TYPE::PAGE, failure.what());
  }
  Global::Screens().LoadLoginScene();
}

void NetworkManager::OnDuplicatedLogin() {
  HasLoginCharacter = false;  // the server has ended this login for the other one
  Global::Screens().ShowWaiting(false);
  Global::Screens().ShowMessage(MessageExtentions::UITextMessage(130086, "Logout for Duplicated Login!"),
                                [this] { GotoLoginPage(); });
}

void NetworkManager::OnConnectionClosedLogin() {
  if (networkGameSessionProxy_) return networkGameSessionProxy_->CloseSession();
  Global::Screens().GoBack();
}

Task NetworkManager::Connect(SessionFailed failed) {
  struct Opened {
    std::shared_ptr<RpcInternal::Connection> connection;
    // Stands if neither callback comes, so that failed and NameOf don't get an empty pointer.
    std::exception_ptr failure = std::make_exception_ptr(Rpc::CommunicatorDestroyedException());
  };
  const auto opened = std::make_shared<Opened>();
  const auto proxy = communicator_->stringToProxy(
      fmt::format("G:{} -h \"{}\" -p {} -t infinite", setting_->Transport, host_, gamePort_));
  co_await Rpc::rpc_getConnectionAsync(
      proxy, [opened](const auto& connection) { opened->connection = connection; },
      [opened](const std::exception_ptr& failure) { opened->failure = failure; });
  if (!opened->connection) {
    AddNetworkLog(NameOf(opened->failure));
    failed(opened->failure);
    co_return;
  }
  opened->connection->setACM({.timeout = 10,
                              .close = RpcInternal::ACM::CloseOnInvocationAndIdle,
                              .heartbeat = RpcInternal::ACM::HeartbeatOff});
  // The text is made beforehand: a callback that held the connection itself would keep it alive.
  opened->connection->setCallback(nullptr, [text = opened->connection->ToString()] {
    CoroutineDelegator::AddGameThread([text] { AddNetworkLog("GameConnectionCallback.closed " + text); });
  });
  gameSessionProxy_ = proxy;
}

// Calls taken at most once, after two pings without a failure, while failed may be called in
// several rounds. When the time is up it just returns, so callers must check whether they got a
// proxy. RepeatTimeout is in milliseconds: 30000 allows 30 seconds, though a round that began in
// time is finished.
Task NetworkManager::GetGameSessionPrx(SessionTaken taken, SessionFailed failed) {
  const double end = Time().sinceStart + setting_->RepeatTimeout / 1000.0;
  while (communicator_ && Time().sinceStart < end) {
    if (!gameSessionProxy_) co_await Connect(failed);
    const auto hasFailed = std::make_shared<bool>(false);
    const auto fail = [hasFailed, failed](const std::exception_ptr& failure) {
      *hasFailed = true;
      AddNetworkLog("The game server doesn't answer: " + NameOf(failure));
      failed(failure);
    };
    for (int ping = 0; ping < 2 && gameSessionProxy_ && !*hasFailed; ++ping) {
      co_await Rpc::rpc_pingAsync(gameSessionProxy_, fail);
    }
    if (gameSessionProxy_ && !*hasFailed) {
      taken(gameSessionProxy_);
      co_return;
    }
    GameSessionClose();  // else the next proxy would get the same silent connection
    co_await RealSeconds(1);
  }
}

// Requests may follow each other closely: the last one hides what the first has shown.
struct NetworkManager::Loading {
  // Two requests that overlap take loading_ from 0 over 1 and 2 back to 0, and the overlay changes
  // only at the first and the last step.
  Loading(NetworkManager& network, bool isShown) : network(network), isShown(isShown) {
    if (isShown && ++network.loading_ == 1) Show(true);
  }
  ~Loading() {
    if (isShown && --network.loading_ == 0) Show(false);
  }
  // A screen that fails must not keep the request from its end.
  void Show(bool isOn) const {
    // The destructor comes through here too, and an exception that left it would end the program.
    try {
      Global::Screens().ShowWaiting(isOn);
    } catch (const std::exception& failure) {
      LogError(fmt::format("The progress of requests isn't shown: {}", failure.what()));
    }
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

// Looks again each frame. Where several wait, one that starts a request makes those after it wait
// on, because each checks for itself when its turn comes.
static Task RunWhenFree(Callback<> action) {
  while (Global::NetworkManager()->IsNotworkProcessing()) co_await NextFrame();
  action();
}

void NetworkManager::WhenFree(Callback<> action) { StartTask(setting_, RunWhenFree(std::move(action))); }

// A request that is running brings them too.
void NetworkManager::AskForNews() {
  if (!running_) StartTask(setting_, CatchUp());
}

// A handler may have started the next request, which stays.
void NetworkManager::Release(NetworkCommunicator& request) {
  // Written first, as clearing running_ may free the request.
  request.isOver = true;
  if (running_.get() == &request) running_ = nullptr;
}

Task NetworkManager::Run(std::shared_ptr<NetworkCommunicator> request) {
  try {
    // On success NetworkActionAsync has released the request itself. What a result handler throws
    // lands below as well, after that release.
    co_await NetworkActionAsync(request);
    co_return;
  } catch (const std::exception& error) {
    Global::LogManager()->AddLog(LOG_TYPE::EXCEPTION, std::string("Coroutine Error _ ") + error.what());
  }
  // Free before the failure is handled, so that the handler can start another request. Repeating
  // it does no harm: a request that is no longer running_ leaves running_ alone.
  Release(*request);
  if (request->exceptionAction) {
    request->exceptionAction(request->Communication_rtn, request->Communication_excb);
  } else if (request->IsNeedCommunication_rtn) {
    ShowCommunicationMsg(*request);
  }
}

Task NetworkManager::NetworkActionAsync(std::shared_ptr<NetworkCommunicator> request) {
  const Loading loading(*this, request->ControlLoadingWidget);
  const auto session = std::make_shared<Rpc::ObjectPrx>();
  co_await GetGameSessionPrx([session](const Rpc::ObjectPrx& proxy) { *session = proxy; },
                             [request](const std::exception_ptr& failure) { request->Communication_excb = failure; });
  if (!*session) throw std::runtime_error("GetGameSession Fail");
  // Failures from connection tries that a later one made good don't count any more.
  request->Communication_excb = nullptr;
  if (!HasLoginCharacter) unanswered_.clear();  // whoever signs in hears of everything
  if (!unanswered_.empty()) {
    const std::string before = unanswered_;
    co_await CatchUp();
    // The same request isn't sent in this run, even if the news has come. With A unanswered,
    // asking for A fetches the news and ends here, while B goes on; once the news is in, the next
    // A is sent.
    if (request->packet == before) throw std::runtime_error("The player hasn't seen yet what became of the last one.");
  }
  const double end = Time().sinceStart + setting_->RepeatTimeout / 1000.0;
  while (Time().sinceStart < end) {
    request->Communication_rtn = Code::FAILURE;
    if (!request->networkAction) throw std::runtime_error("There is nothing to send.");
    co_await request->networkAction(*session, request);
    if (request->Communication_rtn == Code::GAME_DATA_RELOAD) continue;
    // Three outcomes: no value means another try, an empty function means that nothing is left to
    // do, and a filled one is called.
    if (const auto answer = AnswerTo(*request)) {
      if (request->Communication_excb && *answer && HasLoginCharacter) {
        constexpr int kConnectingAgain = 11000354;
        Global::Screens().Open("Widgets/ToastMessageWidget", MessageExtentions::SystemMessage(kConnectingAgain, ""));
        // Noted before the news is asked for: if that fails too, the name stays and holds back the
        // same request next time.
        unanswered_ = request->packet;
        co_await CatchUp();
      }
      // The handler may start the next request and ask whether the answer was lost, as OrOpened
      // does, so both are settled before it runs.
      Release(*request);
      isAnswerLost_ = request->Communication_excb != nullptr;
      if (*answer) (*answer)();
      co_return;
    }
    // A failure is sure to be set here, as AnswerTo gives no value without one. Other failures are
    // tried again too; a timeout only adds to the log.
    if (NameOf(request->Communication_excb) == "InvocationTimeoutException") {
      AddNetworkLog("InvocationTimeOutException : Try Again");
    }
    co_await RealSeconds(0.5);
  }
  throw std::runtime_error("NetworkActionAsync Time Over");
}

// Before the player's next touch counts he sees what the server has done. Else he would buy again what he has bought.
Task NetworkManager::CatchUp() {
  const auto session = std::make_shared<Rpc::ObjectPrx>();
  co_await GetGameSessionPrx([session](const Rpc::ObjectPrx& proxy) { *session = proxy; },
                             [](const std::exception_ptr&) {});
  if (!*session) co_return;
  // Sent directly and not through NetworkCommunication, so it works while another request holds
  // running_.
  const auto news = MakeRequestForNews();
  co_await news->networkAction(*session, news);
  // Without a connection or a reply the name stays, and the next request tries to catch up again.
  if (!news->Communication_excb) unanswered_.clear();
}

// What the reply leads to, or none when it is worth another try. Throws where the request has failed, with the
// player's message in place.
std::optional<std::function<void()>> NetworkManager::AnswerTo(NetworkCommunicator& request) {
  const Code code = request.Communication_rtn;
  // Who asked may hear of a lost answer only as of a refusal.
  if (request.Communication_excb) {
    AddNetworkLog(fmt::format("{} has no answer: {}", request.packet, NameOf(request.Communication_excb)));
  }
  const auto endWithMessage = [&](std::function<void()> confirmed, const char* reason) {
    // Takes the place of the caller's own failure handler; Run calls it after the throw below.
    request.exceptionAction = [confirmed](Code result, const std::exception_ptr&) {
      Global::Screens().ShowMessage(EnumExtensions::GetErrorMessage(result), confirmed);
    };
    throw std::runtime_error(reason);
  };
  // Comes before the other cases, so a lost login is acted on even where the request ignores its
  // results.
  if (code == Code::GAME_LOGIN_RELOAD || code == Code::GAME_LOGIN_LOCK) {
    HasLoginCharacter = false;  // the server knows no such login any more
    endWithMessage([this] { GotoLoginPage(); },
                   code == Code::GAME_LOGIN_RELOAD ? "GAME_LOGIN_RELOAD" : "GAME_LOGIN_LOCK");
  }
  if (!request.IsNeedCommunication_rtn) return std::function<void()>();
  if (request.forcedAction) return request.forcedAction;
  if (request.conditions.empty()) {
    request.exceptionAction = nullptr;
    throw std::runtime_error("Communication_rtn == null");
  }
  // A lost answer leaves the code at FAILURE, which was set before the try. A request with an
  // entry for FAILURE therefore ends here and isn't sent twice; one without gets another try from
  // the next line.
  if (const auto found = request.conditions.find(code); found != request.conditions.end()) return found->second;
  if (request.Communication_excb) return std::nullopt;
  if (code == Code::GAME_GOLD_LOCK || code == Code::GAME_CASH_LOCK) endWithMessage({}, "The account is locked.");
  throw std::runtime_error("networkCommunicationData.Communication_excb");
}

void NetworkManager::ShowCommunicationMsg(const NetworkCommunicator& request) {
  using TBL::MessageTable::ErrorMessage;
  const std::string code = FormatArgument(request.Communication_rtn).ToText("");
  const auto row = ErrorMessage::Find(code);
  // A code without a row is shown as it is. After a failed call the text for the failure's name
  // comes first, or that of FAILURE, and the code's text moves to the second line.
  std::string text = row ? row->Text : code;
  if (request.Communication_excb) {
    const auto reason = ErrorMessage::Find(NameOf(request.Communication_excb));
    text = fmt::format("ShowCommunicationMsg:{}\n{}",
                       reason ? reason->Text : EnumExtensions::GetErrorMessage(Code::FAILURE), text);
  }
  AddNetworkLog(fmt::format("packet:{} rtn:{}", request.packet, code));
  Global::Screens().ShowMessage(text);
}

bool NetworkManager::IsInternetConnected(std::string& str) {
  // Indexed by the value of Device::Network, so the order has to follow that enum.
  constexpr const char* names[] = {"NotReachable", "3G/LTE", "WIFI"};
  const Device::Network network = ThisDevice().network;
  str = names[static_cast<std::size_t>(network)];
  return network != Device::Network::NotReachable;
}

// What the platform's SDK can't tell stays empty: it must not keep the player from signing in.
static std::string AskSdk(const std::function<std::optional<std::string>()>& ask) {
  try {
    return ask().value_or("");
  } catch (const std::exception& failure) {
    AddNetworkLog(fmt::format("The platform's SDK doesn't answer: {}", failure.what()));
    return "";
  }
}

std::shared_ptr<GameSlice::LogInfo> NetworkManager::GetLogInfo() const {
  using KqHubSdk::Stage3d::ConstProp;
  using KqHubSdk::Stage3d::SdkG3d;
  DataManager* const data = Global::DataManager();
  const PluginManager* const platform = Global::PluginManager();
  // Without both managers there is no info, and signing in or out is then refused on the spot.
  if (!data || !platform) return nullptr;
  const auto property = [](const char* name) { return AskSdk([name] { return SdkG3d::getPropStr(name); }); };
  auto info = std::make_shared<GameSlice::LogInfo>();
  info->device_width = ThisDevice().screenWidth;
  info->device_height = ThisDevice().screenHeight;
  info->device_model = data->Market_device_model;
  info->os_name = data->Market_osname;
  info->os_ver = data->Market_os_ver;
  info->mac_addr = data->Market_mac_addr;
  info->nation = data->nation;
  info->app_channel = data->Market_app_channel;
  info->app_ver = data->GetAppVersion();
  info->sdk_login_auth = platform->HubSDKAuthType();
  info->udid = AskSdk([] { return SdkG3d::getUdid(); });
  info->deviceid = property(ConstProp::DEVICE_ID);
  info->sdk_platform = AskSdk([] { return SdkG3d::getPlatform(); });
  info->sdk_uid = property(ConstProp::UID);
  info->sdk_origin_guest_uid = property(ConstProp::ORIGIN_GUEST_UID);
  info->scene = Global::Screens().CurrentPageResourcePath();
  return info;
}

void NetworkManager::SetNow(std::int64_t now) {
  // The low 62 bits are ticks and the top two tell the kind of time, as .NET's DateTime.ToBinary
  // packs them. A set sign bit makes now negative and means local time that was stored as UTC,
  // hence ToLocal.
  const DateTime time(now & 0x3fff'ffff'ffff'ffff);
  // 62 bits reach beyond the year 9999, so the mask alone isn't enough. A time that is refused
  // leaves the former clock running.
  if (time > DateTime(9999, 12, 31)) return AddNetworkLog("A server's clock goes wrong.");
  now_ = now < 0 ? time.ToLocal() : time;
  toldAt_ = ThisDevice().uptime();
}

DateTime NetworkManager::Now() const {
  // Goes by uptime, so setting the device's clock doesn't move it. Told 12:00:00 at uptime 100, it
  // gives 12:01:00 at 160; before the first SetNow it gives the default DateTime.
  return now_ == DateTime() ? now_ : now_ + TimeSpan::Seconds(ThisDevice().uptime() - toldAt_);
}
