/*
 * Decides where an account signs in and does so. AccountLogin::Of makes the JSON document and the
 * user name, on a phone from what the platform knows and on a desktop from a typed name.
 * ChooseServerGroup and ChooseGameServer prefer the player's last place, and LogInAccount then
 * sends the document over the network manager's session. Only after the server has accepted it are
 * the session and the account's details stored for later requests.
 */
#include "screens/login/AccountLogin.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/util/GuidExtension.h"
#include "engine/Storage.h"
#include "engine/device/Device.h"
#include "network/NetworkManager.h"
#include "platform/PluginManager.h"
#include "platform/SdkG3d.h"
#include "player/ContentsManager.h"
#include "protocol/GameServer.h"
#include "rpc/bridge/Call.h"

#include <nlohmann/json.hpp>

using KqHubSdk::Stage3d::ConstProp;
using KqHubSdk::Stage3d::SdkG3d;
using Json = nlohmann::json;

namespace {

constexpr const char* kLastServer = "LastPlayedServer";

// "10001@android.tolvane.quillharbour.example"
std::string AccountName(std::string_view id, std::string_view platform, std::string_view channel) {
  return fmt::format("{}@{}.{}.quillharbour.example", id, platform, channel);
}

// The document must be an object. A missing member gives an empty text, and a value that isn't a
// string is written as JSON, so that the number 12 becomes "12".
std::string Text(const Json& document, const char* member) {
  const auto found = document.find(member);
  if (found == document.end()) return "";
  return found->is_string() ? found->get<std::string>() : found->dump();
}

bool IsDesktop() { return ThisDevice().platform == Platform::Desktop; }

}  // namespace

AccountLogin AccountLogin::Of(std::string_view id, int hostId) {
  AccountLogin login;
  Json document;
  if (IsDesktop()) {
    if (!Global::NetworkManager()->Setting()->DevelopmentLogin) {
      throw std::runtime_error(
          "Only a development server lets this device in. See NetworkManagerSetting.DevelopmentLogin.");
    }
    login.isDevelopment = true;
    login.userName = AccountName(id, "ad", "dev_login");
    document = {{"username", login.userName},
                {"deviceid", SdkG3d::getPropStr(ConstProp::DEVICE_ID).value_or("")},
                {"udid", SdkG3d::getUdid()}};
  } else {
    // The last argument keeps the parser from throwing. Unreadable text gives a discarded value
    // instead, which isn't an object and so fails the next check.
    document = Json::parse(Global::PluginManager()->PkvalJson(), nullptr, false);
    // The parser's own exception would quote it.
    if (!document.is_object()) throw std::runtime_error("The platform's login can't be read.");
    // Servers know their accounts by names that were made with these keys, blank included.
    constexpr const char* kPlatform = "platform ";
    constexpr const char* kChannel = "login_channel ";
    login.userName = AccountName(SdkG3d::getPropStr(ConstProp::UID).value_or(""), Text(document, kPlatform),
                                 Text(document, kChannel));
  }
  // Set for both kinds of login. If the platform's document already has members of these names,
  // they are replaced.
  document["hostid"] = hostId;
  document["ip"] = OwnAddress();
  login.document = document.dump();
  return login;
}

const ServerGroup& ChooseServerGroup(const std::vector<ServerGroup>& groups) {
  // A name that was never saved, or whose group is gone, leads to the first group, so the list
  // must not be empty. The result refers into the list and is valid only as long as that is.
  const auto last = std::ranges::find(groups, Preferences().Get<std::string>(kLastServer), &ServerGroup::servername);
  return last == groups.end() ? groups.front() : *last;
}

void KeepServerGroup(const ServerGroup& group) {
  Preferences().Set(kLastServer, group.servername);
  Preferences().Flush();
}

const GameServer* ChooseGameServer(const ServerGroup& group) {
  const auto& servers = group.GameServerList;
  const int recent = Global::GameManager()->RecentServerID();
  const auto known = std::ranges::find(servers, recent, &GameServer::index);
  // A status of 3 isn't good enough to return to without looking further. Such a server can still
  // be drawn below, when no other has status 1 or 2.
  if (recent >= 1 && known != servers.end() && known->status < 3) return &*known;
  // The lowest status that occurs wins, and chance decides among its servers. With the statuses 2,
  // 3 and 2 one of the two servers with 2 is drawn. The pointers lead into the group's list, which
  // has to outlive the result.
  for (int status = 1; status <= 3; ++status) {
    std::vector<const GameServer*> candidates;
    for (const GameServer& server : servers) {
      if (server.status == status) candidates.push_back(&server);
    }
    if (candidates.empty()) continue;
    const GameServer* const chosen =
        candidates[static_cast<std::size_t>(Rpc::Extensions::GuidExtension::RandomIndex(candidates))];
    // Noted so that the next login can come back to the server that was drawn.
    Global::GameManager()->SetRecentServer(chosen->index, true);
    return chosen;
  }
  return nullptr;
}

std::string SystemVersion(std::string_view description) {
  std::string version(description);
  std::ranges::transform(version, version.begin(), [](unsigned char letter) { return std::tolower(letter); });
  // Removes every occurrence of the name. The description is in small letters by now, so the names
  // given here must be too.
  const auto without = [&version](std::string_view name) {
    for (std::size_t at; (at = version.find(name)) != version.npos;) version.erase(at, name.size());
    version = Numbers::Trim(version);
  };
  switch (ThisDevice().platform) {
    case Platform::Android:
      without("android os");
      // "Android OS 13 / API-33" has become "13 / api-33" and ends as "13". Without a slash, find
      // gives npos and the whole text stays.
      version = Numbers::Trim(version.substr(0, version.find('/')));
      break;
    case Platform::IPhone:
      without("iphone os");
      break;
    case Platform::Desktop:
      // Both names are tried, as the platform alone doesn't tell which desktop system it is. The
      // one that doesn't occur changes nothing.
      without("windows");
      without("mac os");
  }
  return version;
}

static void KeepAccount(const AccountLogin& login) {
  constexpr const char* systems[] = {"windows", "android", "ios"};
  DataManager& data = *Global::DataManager();
  const Json document = Json::parse(login.document);
  data.Market_username = login.userName;
  data.Market_old_username = "";
  data.Market_device_model = ThisDevice().model;
  data.Market_device_id = Text(document, "deviceid");
  // The names are picked by the platform's number, so their order must follow the values of
  // Platform.
  data.Market_osname = systems[static_cast<std::size_t>(ThisDevice().platform)];
  data.Market_os_ver = SystemVersion(ThisDevice().system);
  data.Market_mac_addr = "02:00:00:00:00:00";
  data.Market_udid = Text(document, "udid");
  // The document made on a desktop has no such member, which leaves this empty there.
  data.Market_app_channel = Text(document, "app_channel");
}

Task LogInAccount(AccountLogin login, std::shared_ptr<int> aid) {
  using GameSlice::GameServer::PkvalLogin2;
  NetworkManager& network = *Global::NetworkManager();
  *aid = -1;
  // Results and failures are kept in shared objects that the callbacks hold too, so a callback
  // never writes to a variable that has ended with this routine.
  const auto session = std::make_shared<Rpc::ObjectPrx>();
  const auto failure = std::make_shared<std::exception_ptr>();
  const auto fail = [failure](const std::exception_ptr& reason) { *failure = reason; };
  co_await network.GetGameSessionPrx([session](const Rpc::ObjectPrx& proxy) { *session = proxy; }, fail);
  // A failed connection doesn't throw here by itself: `fail` only notes the reason. The missing
  // session is what shows it, and the reason is added if there was one.
  if (!*session) {
    throw std::runtime_error(
        fmt::format("The game server can't be reached{}", *failure ? ": " + NameOf(*failure) + "." : "."));
  }
  *failure = nullptr;
  const auto answer = std::make_shared<PkvalLogin2::Out>();
  co_await Rpc::Call<PkvalLogin2>(
      *session, {login.document, login.isDevelopment}, [answer](const auto& out) { *answer = out; }, fail);
  // A lost answer is no refusal.
  if (*failure) throw std::runtime_error(fmt::format("The login has no answer: {}.", NameOf(*failure)));
  // The number is still -1 then, by which the caller knows a refusal. Nothing of the account has
  // been stored.
  if (!answer->ret) co_return;
  Global::LogManager()->AddLog(LOG_TYPE::NETWORK, fmt::format("Return Aid :{}", answer->aid));
  network.Login_Sessionid = answer->session;
  KeepAccount(login);
  *aid = answer->aid;
  // Stores the new number and compares it with the former one in a single step. Signing in again
  // as 42 keeps the dates of friend requests; going from 42 to 43 clears them.
  if (std::exchange(Global::DataManager()->Market_aid, *aid) != *aid) {
    Global::ContentsManager()->Clear_friend_apply_date();
  }
}
