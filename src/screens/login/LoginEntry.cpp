/*
 * Leads the player from the login button to the choice of characters. OnLoginAsync chooses a game
 * server, checks the client's version and signs the account in; GetContent then prepares the
 * content and either goes straight on or asks before downloading, and NextPage reads the tables
 * and changes the scene. Run starts the routines and turns their exceptions into an ending: an
 * EndedLogin names its own, and anything else counts as Failed. Leave then puts the page back in
 * order and shows the text that belongs to that ending.
 */
#include "base/Numbers.h"
#include "core/AssetBundleManager.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/util/StringUtil.h"
#include "engine/Storage.h"
#include "engine/device/Device.h"
#include "network/NetworkManager.h"
#include "platform/Log.h"
#include "screens/login/AccountLogin.h"
#include "screens/login/LoginPage.h"
#include "tables/Messages.h"
#include "ui/CoroutineExtension.h"
#include "ui/PageManager.h"

// From the login button to the characters.

using System::Linq::EnumExtensions;
using System::Linq::MessageExtentions;

enum class LoginPage::End {
  Failed,  // for any other reason
  TooOld,
  ServiceEnded,
  Refused,
  UnknownAccount,
  DownloadFailed,
  NoRoom,
  TablesUnreadable
};

// Carries the ending out of nested routines as an exception. The player doesn't see its message,
// because Leave chooses the text by `end`.
struct LoginPage::EndedLogin : std::runtime_error {
  explicit EndedLogin(End end, const std::string& why) : std::runtime_error(why), end(end) {}
  End end;
};

// What the player reads, and whether the page begins anew then. Else the player is back at the login button.
struct LoginPage::Exit {
  End end;
  bool beginsAnew;
  // A function and not a finished text, so that it is looked up on leaving, with the tables and
  // the language of that moment. None means that no popup is shown.
  std::string (*text)();
};

namespace {

constexpr int kWait = 1001200, kAskDownload = 1000400;

// The tables with these texts may not have been downloaded yet. Then the login page has its own.
std::string SystemText(int id, std::string_view otherwise) {
  // Looks in the system messages first, then in the login page's own, and uses the given words
  // last.
  return MessageExtentions::SystemMessage(id, MessageExtentions::LoginTextMessage(id, otherwise));
}

std::string SizeText(float kilobytes) {
  constexpr float kKilobytesInMegabyte = 1024;
  if (kilobytes <= 0) return "?";  // the server doesn't tell it
  // 1536 kilobytes are written as "1.5 MB", while exactly 1024 stay "1024.0 KB".
  if (kilobytes > kKilobytesInMegabyte) return Numbers::Format(kilobytes / kKilobytesInMegabyte, "F1") + " MB";
  return Numbers::Format(kilobytes, "F1") + " KB";
}

// The one whose name it is; the present one stays otherwise. Widgets that are kept would go on in the old one.
void SetLanguage(std::string_view name) {
  const GameSlice::eLangs before = Global::DataManager()->Language();
  for (const Enumerator& language : TypeFor<GameSlice::eLangs>::type.enumerators) {
    // Only the wanted name is raised to capitals, so "eng" finds an enumerator ENG. Enumerators
    // with small letters in their names would never match.
    const auto isSame = [](unsigned char a, unsigned char b) { return a == std::toupper(b); };
    if (std::ranges::equal(language.name, name, isSame)) {
      Global::DataManager()->SetLanguage(static_cast<GameSlice::eLangs>(language.value));
    }
  }
  if (Global::DataManager()->Language() == before) return;
  for (const Ref<Widget>& widget : Global::PageManager()->WidgetList()) Destroy(widget ? widget->Host() : nullptr);
}

// The platform must not keep the player from going on.
void ReportIdentification() {
  if (ThisDevice().platform == Platform::Desktop) return;
  const DataManager& data = *Global::DataManager();
  try {
    KqHubSdk::Log::Identification(Global::DataManager()->GetAppVersion(), data.Market_username);
  } catch (const std::exception& failure) {
    Global::LogManager()->AddLog(LOG_TYPE::PLUGIN, failure.what());
  }
}

bool HasRoom() {
  // The size comes in kilobytes and the free space in bytes: 2048 kilobytes need 2097152 bytes. A
  // size of 0 fits on any device.
  const auto missing = static_cast<std::uintmax_t>(Global::AssetBundleManager()->GetDownloadFileSize() * 1024);
  return ThisDevice().freeSpace(Files().dataFolder) >= missing;
}

}  // namespace

void LoginPage::Leave(End end) {
  static constexpr Exit exits[] = {
      {End::Failed, true, [] { return EnumExtensions::GetErrorMessage(GameSlice::eErrorCode::FAILURE); }},
      {End::TooOld, true, [] { return SystemText(10000052, "please, download new version"); }},
      {End::ServiceEnded, true, [] { return SystemText(10000051, "end of game duration"); }},
      {End::Refused, true, [] { return MessageExtentions::LoginTextMessage(1000100); }},
      {End::UnknownAccount, false, [] { return MessageExtentions::LoginTextMessage(1000200); }},
      {End::DownloadFailed, false, [] { return MessageExtentions::LoginTextMessage(1000500); }},
      {End::NoRoom, false, [] { return MessageExtentions::LoginTextMessage(1000510); }},
      {End::TablesUnreadable, false, nullptr},  // told already
  };
  // The result of the search isn't checked, so each value of End needs a row in the table above.
  const Exit& exit = *std::ranges::find(exits, end, &Exit::end);
  // A login can end at any of its steps, so everything that one may have changed is put back: the
  // waiting state, the progress display and the hidden server panel. The panel returns only if
  // there is a list to choose from.
  Set_networkcommunicating(false);
  if (AssetBundleLoadingWidget) AssetBundleLoadingWidget->InitializeWidget();
  SetActive(ServerPanel, serverGroupList_.has_value());
  if (exit.text) SetPopup(ePopup::OneBtn, exit.text(), exit.beginsAnew ? Callback<>(this, &LoginPage::Init) : nullptr);
}

// A routine of the login, which ends in one of these ways or with the next page.
void LoginPage::Run(Task login) {
  const auto failed = [this](const std::exception& failure) {
    const auto* const ended = dynamic_cast<const EndedLogin*>(&failure);
    Leave(ended ? ended->end : End::Failed);
  };
  StartTask(this, CoroutineExtension::Function::SetCoroutine(this, std::move(login), failed));
}

void LoginPage::OnLogin() { Run(OnLoginAsync()); }

Task LoginPage::OnLoginAsync() {
  NetworkManager& network = *Global::NetworkManager();
  DataManager& data = *Global::DataManager();
  Global::LogManager()->AddLog(LOG_TYPE::NETWORK, "getLoginSessionPrxAsync");
  Set_networkcommunicating(true);
  if (!curr_ServerGroup_) throw std::runtime_error("No server is chosen.");
  // A copy of its own, as the routine pauses several times and the page's choice could change
  // meanwhile. The server chosen below points into it.
  const ServerGroup group = network._server_group = *curr_ServerGroup_;
  SetLanguage(group.language);
  const GameServer* const server = ChooseGameServer(group);
  if (!server) throw std::runtime_error(group.servername + " has no game server.");
  network.NetworkHostSetting(server->ip, server->port);
  // Kept before the version and the account are checked, so that the same group is offered again
  // even after a login that failed.
  KeepServerGroup(group);

  const auto version = std::make_shared<std::optional<ClientVersion>>();
  co_await network.CheckClientVersion(data.GetAppVersion(), url_,
                                      {this, [version](const auto& found) { *version = found; }});
  // The optional stays empty if the callback never came. Version and service are checked before
  // the account's document is sent, so a client that is too old doesn't sign in at all.
  if (!*version) throw std::runtime_error("The version document can't be had.");
  if ((*version)->new_version_download) throw EndedLogin(End::TooOld, "This version is too old.");
  if ((*version)->end_of_game_duration) throw EndedLogin(End::ServiceEnded, "The service has ended.");

  const auto aid = std::make_shared<int>();
  // The typed name matters only on a desktop; on a phone AccountLogin::Of takes the platform's
  // user instead. Without an input field the name is empty.
  co_await LogInAccount(AccountLogin::Of(id_Input ? Numbers::Trim(id_Input->text) : "", group.serverid), aid);
  if (*aid < 0) throw EndedLogin(End::Refused, "The game server doesn't accept the login.");
  if (*aid == 0) throw EndedLogin(End::UnknownAccount, "The game server doesn't know the account.");
  // Has to follow the login, which has just stored the user name that is reported here.
  ReportIdentification();

  SetActive(ServerPanel, false);
  Set_networkcommunicating(false);
  co_await GetContent((*version)->bundle_url);
}

// Asks the player first, unless nothing is missing.
Task LoginPage::GetContent(std::string bundleUrl) {
  AssetBundleManager& bundles = *Global::AssetBundleManager();
  // Drops what an earlier attempt prepared. Otherwise the widget would take the content for
  // prepared and only repeat its size, without using the address that is set next.
  co_await AssetBundleLoadingWidget->DeinitializeBundleDownload();
  bundles.SetUrl(std::move(bundleUrl));
  AssetBundleLoadingWidget->SetMainText(true, kWait);
  // Stays 0 if no size is reported, which SizeText writes as "?".
  const auto size = std::make_shared<float>(0.f);
  co_await AssetBundleLoadingWidget->InitializeBundleDonwLoad({this, [size](float kilobytes) { *size = kilobytes; }});
  AssetBundleLoadingWidget->SetMainText(false);
  // Comes before the question of what is missing, as that can't be answered without the lists.
  if (bundles.AssetBundleDownloadFail()) throw EndedLogin(End::DownloadFailed, "A list of content can't be had.");
  if (!bundles.IsAnythingMissing()) {
    // Nothing is left to ask, but the way is the same, with only the waiting text to see, so both
    // cases reach NextPage through one routine.
    co_await DownLoadAssetBundle(true);
    co_return;
  }
  if (!HasRoom()) throw EndedLogin(End::NoRoom, "The device is full.");
  // This routine is over by the time the player answers, and its handler with it. The download
  // therefore needs a Run of its own, or its failures would never reach Leave.
  const auto download = [this] { Run(DownLoadAssetBundle(false)); };
  const auto refuse = [this] { SetActive(ServerPanel, true); };
  SetPopup(ePopup::TwoBtn, StringUtil::Format(MessageExtentions::LoginTextMessage(kAskDownload), SizeText(*size)),
           {this, download}, {this, refuse});
}

Task LoginPage::DownLoadAssetBundle(bool hideprogress) {
  AssetBundleLoadingWidget->SetMainText(hideprogress, kWait);
  co_await AssetBundleLoadingWidget->DownloadAssetBundle(hideprogress);
  if (Global::AssetBundleManager()->AssetBundleDownloadFail()) {
    // The room is measured again, as it may have run out during the download. That tells a full
    // device from a download that failed otherwise.
    throw EndedLogin(HasRoom() ? End::DownloadFailed : End::NoRoom, "The content can't be downloaded.");
  }
  if (!hideprogress) co_await Seconds(1);  // for the player to see it complete
  NextPage();
}

void LoginPage::NextPage() {
  // Without tables the scene isn't changed. Leave restores the page but adds no popup of its own
  // to what the player has already been told.
  if (!Global::DataManager()->ReadTables(false)) return Leave(End::TablesUnreadable);
  Global::AssetBundleManager()->InitHotfix();
  Global::PageManager()->Init_PageLinearPath();
  if (!Global::GameManager()->Setting()->isNetworkServerVersion) {
    Global::LogManager()->AddLog(LOG_TYPE::PAGE, "LoginPage.LocalLogin()");
  }
  Global::PageManager()->LoadCharacterSelectScene();
}
