/*
 * Takes the player from a fresh page to a chosen server. OnEnabled resets everything through Init;
 * then the typed name or the SDK login leads to SetServerList, which runs SetServerListAsync as a
 * task. That fetches the version document, follows it to the server list, picks a group, shows the
 * server panel and last the notice. Where the server isn't a network version, both logins skip
 * this and go to NextPage. serverGroupList_ and curr_ServerGroup_ carry the result on to the list
 * panel, whose choice comes back through OnSelectServerInfo.
 */
#include "screens/login/LoginPage.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/Http.h"
#include "engine/Storage.h"
#include "engine/device/Device.h"
#include "network/NetworkManager.h"
#include "network/requests/CharacterRequests.h"
#include "platform/PluginManager.h"
#include "platform/SdkRequests.h"
#include "screens/login/AccountLogin.h"
#include "tables/Messages.h"
#include "ui/CoroutineExtension.h"
#include "ui/PageManager.h"

using CoroutineExtension::Function;
using GameSlice::eErrorCode;
using System::Linq::EnumExtensions;

namespace {

constexpr const char* kUserId = "EditorUserId";
constexpr int kLoginFailed = 1000100;

bool IsOnline() { return Global::GameManager()->Setting()->isNetworkServerVersion; }
bool IsDesktop() { return ThisDevice().platform == Platform::Desktop; }

std::shared_ptr<HttpRequest> Get(std::string url) {
  return std::make_shared<HttpRequest>(HttpQuery{.url = std::move(url)});
}

// A widget of the page's own layout.
void OpenWithin(Widget& widget, const Value& data) {
  widget.InitializeWidget();
  widget.InitializeWidget(data);
}

}  // namespace

ComponentParts LoginPage::Parts() {
  static constexpr Member fields[] =
      MEMBERS(LoginPage, id_Input, version_Input, HubSdkPanel, EditorPanel, _editorLoginButton, ServerPanel,
              LoginButton, _curr_ServerGroupNameText, SeverListPanel, _serverListPanel, AssetBundleLoadingWidget,
              _popupWidget, _noticeButtonUIModule, _networkcommunicating, _noticePopupWidget);
  static constexpr NamedOperation operations[] = {
      OPERATION(LoginPage, OnHubSdkLogin),      OPERATION(LoginPage, OnEditorLogin),
      OPERATION(LoginPage, SetServerList),      OPERATION(LoginPage, OnServerListPanel),
      OPERATION(LoginPage, HideServerList),     OPERATION(LoginPage, OnLogin),
      OPERATION(LoginPage, OnSdkG3dCompactView)};
  return {fields, operations};
}

void LoginPage::OnEnabled() {
  EventHanlder::OnEnabled();
  Init();
}

void LoginPage::Init() {
  // Tasks are stopped first: a server search still waiting would otherwise resume after the reset
  // and put its server panel over the login panels.
  StopTasks(this);
  Global::NetworkManager()->GameSessionClose();
  Global::NetworkManager()->ResetDateTime();
  Set_networkcommunicating(false);
  // The text is written out because the table that failed can't supply it. Init ends here with the
  // panels as they were, and the single button quits.
  if (!Global::DataManager()->ReadLoginMessageTable()) {
    return SetPopup(ePopup::OneBtn, "Login Message Table Load Failed!", Global::PluginManager()->QuitApplication);
  }
  SetActive(ServerPanel, false);
  SetActive(SeverListPanel, false);
  if (AssetBundleLoadingWidget) AssetBundleLoadingWidget->InitializeWidget();
  SetActive(HubSdkPanel, !IsDesktop());
  SetActive(EditorPanel, IsDesktop());
  if (IsDesktop()) LoadId();
  if (IsOnline()) SignCharacterOut();
  SetText(version_Input, Global::DataManager()->GetAppVersion());
}

void LoginPage::SignCharacterOut() {
  // With no character signed in there is nothing to request, so the handler is called directly. It
  // ignores both arguments; what counts is that the tables are released on this way too.
  if (!Global::NetworkManager()->HasLoginCharacter) return ReceivedLogoutCharacter("", true);
  const auto failed = [this](eErrorCode code, const std::exception_ptr&) {
    SetPopup(ePopup::OneBtn, EnumExtensions::GetErrorMessage(code));
  };
  Requests<CharacterRequests>().RequestLogoutCharacter("LOGOUT_CHARACTER", {this, &LoginPage::ReceivedLogoutCharacter},
                                                       {this, failed});
}

void LoginPage::ReceivedLogoutCharacter(const std::string&, bool) {
  DataManager& data = *Global::DataManager();
  data.ReleaseGameDataTables();
  data.GameGuildTable.table.reset();
  data.GameCashShopTable.table.reset();
  data.SharingStorageTable.table.reset();
  data.GameSurveyTable.table.reset();
}

// ---- Messages

void LoginPage::SetPopup(const PopupData& popup) {
  if (!_popupWidget) return;
  // Whatever was waited for is over once the player is asked something, so the busy sign goes
  // before the popup opens.
  Set_networkcommunicating(false);
  OpenWithin(*_popupWidget, popup);
}

void LoginPage::SetPopup(ePopup kind, std::string text, Callback<> confirm, Callback<> cancel) {
  SetPopup({kind, std::move(text), std::move(confirm), std::move(cancel), 32});
}

void LoginPage::PopupMessage(int messageID, Callback<> confirm) {
  std::string text = System::Linq::MessageExtentions::LoginTextMessage(messageID);
  // An ID without text opens no popup, and then confirm isn't run either.
  if (!text.empty()) SetPopup(ePopup::OneBtn, std::move(text), std::move(confirm));
}

// ---- By name

void LoginPage::LoadId() {
  if (!id_Input) return;
  const std::string& known = Global::NetworkManager()->Account_id;
  // Init can run many times, so the old listener is removed before one is added again. It is also
  // gone while the text is set, which is why OnIdChanged is called by hand at the end: it makes
  // the name lower case and sets the button's state.
  id_Input->onValueChanged.RemoveAll();
  // An account ID the network manager already knows wins over the name stored on the device.
  id_Input->Set(known.empty() ? Preferences().Get<std::string>(kUserId) : known);
  id_Input->onValueChanged.Add({this, &LoginPage::OnIdChanged});
  OnIdChanged(id_Input->text);
}

void LoginPage::SaveId() {
  if (!id_Input) return;
  Preferences().Set(kUserId, std::string(Numbers::Trim(id_Input->text)));
  Preferences().Flush();
}

void LoginPage::OnIdChanged(std::string text) {
  std::string small = text;
  // The letter is taken as unsigned char because std::tolower is undefined for negative values,
  // which bytes of non-ASCII text can be where char is signed.
  std::ranges::transform(small, small.begin(), [](unsigned char letter) { return std::tolower(letter); });
  // Text with capitals is only replaced, and the button is left alone: "Bob" becomes "bob" and
  // returns here. Text that is already lower case goes on to decide the button.
  if (small != text) return id_Input->Set(small);
  if (_editorLoginButton && _editorLoginButton->_button) _editorLoginButton->_button->interactable = !text.empty();
}

void LoginPage::OnEditorLogin() {
  // The name is stored before the branches, so it is remembered for an offline start too.
  SaveId();
  if (!IsOnline()) return NextPage();
  if (id_Input && id_Input->text.empty()) return SetPopup(ePopup::OneBtn, "string.IsNullOrEmpty");
  SetServerList();
}

// ---- By the platform's account

void LoginPage::OnHubSdkLogin() {
  if (!IsOnline()) return NextPage();
  PluginManager& plugin = *Global::PluginManager();
  if (!plugin.IsSdkG3dInitialize()) {  // its start has failed: perhaps the next one succeeds
    plugin.SendSdkG3dInitialize();
    return PopupMessage(kLoginFailed, {this, &LoginPage::ResetPage});
  }
  plugin.SendSdkG3dLogin();  // which shows that the player has to wait
}

// Zero is the one code taken as success. With others the player confirms a message and the page
// starts over.
void LoginPage::OnSdkG3dLogin(int code, const std::string&, bool) {
  if (code == 0) return SetServerList();
  PopupMessage(kLoginFailed, {this, &LoginPage::ResetPage});
}

void LoginPage::OnSdkG3dTimeOut(int code, const std::string&) {
  Global::PluginManager()->Log(fmt::format("LoginPage.OnSdkG3dTimeOut(code = {})", code));
}

// A login made in the user center counts like one from the login button, so it also fetches the
// servers again.
void LoginPage::OnSdkG3dUserCenterLogin(int code, const std::string& data, bool changeUID) {
  Global::PluginManager()->Log(fmt::format("LoginPage.OnSdkG3dUserCenterLogin(code = {})", code));
  OnSdkG3dLogin(code, data, changeUID);
}

void LoginPage::OnSdkG3dUserCenterLogout(int code, const std::string&) {
  Global::PluginManager()->Log(fmt::format("LoginPage.OnSdkG3dUserCenterLogout(code = {})", code));
  // The account is gone whatever the code says, so the page starts over without looking at it.
  ResetPage();
}

void LoginPage::OnSdkG3dCompactView() {
  if (!IsDesktop()) SdkG3dCompactView::Send(true);
}

// ---- The servers

void LoginPage::SetServerList() {
  // Exceptions from the coroutine arrive here, such as the one for an empty server list. The first
  // button tries the whole search again, the second quits.
  const auto failed = [this](const std::exception&) {
    SetPopup(ePopup::TwoBtn, EnumExtensions::GetErrorMessage(eErrorCode::FAILURE), {this, &LoginPage::SetServerList},
             Global::PluginManager()->QuitApplication);
  };
  StartTask(this, Function::SetCoroutine(this, SetServerListAsync(), failed));
}

Task LoginPage::SetServerListAsync() {
  const NetworkManager& network = *Global::NetworkManager();
  Set_networkcommunicating(true);
  url_ = network.GetServerListURL();
  // RepeatTimeout is in milliseconds: 2500 gives 2.5 seconds, where an integer division would give
  // 2. The end is checked only before a round, so a slow request can run past it.
  const double end = Time().sinceStart + network.Setting()->RepeatTimeout / 1000.0;
  while (Time().sinceStart < end) {
    const auto versions = Get(url_);
    co_await versions;
    // An empty result here or from GetServerList isn't an error yet: the round ends with a pause
    // of a second, and both documents are fetched anew.
    if (const auto version = FindClientVersion(versions->Body(), Global::DataManager()->GetAppVersion())) {
      const auto document = Get(version->server);
      co_await document;
      if (const auto servers = GetServerList(document->Body())) {
        serverGroupList_ = servers->ServerGroupList;
        break;
      }
    }
    co_await RealSeconds(1);
  }
  // This throws when there is no group, so the server panel can't appear without one. When the
  // time runs out, a list from an earlier search is still in place and is used.
  ChooseServerGroup();
  ShowServerPanel();
  // The notice comes after the panel, which is thus ready beneath it. Unforced, it stays away if
  // the player has hidden it for today.
  co_await GetNotice(false);
  Set_networkcommunicating(false);
}

Task LoginPage::ValidateAccessTokenUsingOauthCodeRLM() {
  Set_networkcommunicating(true);
  co_await SetServerListAsync();
  Set_networkcommunicating(false);
}

void LoginPage::ChooseServerGroup() {
  if (!serverGroupList_ || serverGroupList_->empty()) throw std::runtime_error("There is no server to play on.");
  // The leading colons are needed: without them the name would mean this method, which takes no
  // arguments.
  OnSelectServerInfo(::ChooseServerGroup(*serverGroupList_));
}

void LoginPage::ShowServerPanel() {
  SetActive(HubSdkPanel, false);
  SetActive(EditorPanel, false);
  SetActive(ServerPanel, true);
  SetActive(SeverListPanel, false);
  if (LoginButton) LoginButton->SetButtonAction(true, {this, &LoginPage::OnLogin});
  // The player asks for the notice here, so it is forced and opens even when hidden for today.
  const auto showNotice = [this] { StartTask(this, GetNotice(true)); };
  if (_noticeButtonUIModule) _noticeButtonUIModule->SetButtonAction(true, {this, showNotice});
}

void LoginPage::OnServerListPanel() {
  // A group is first chosen after ChooseServerGroup has checked the list, so a present group means
  // that the list can be dereferenced below.
  if (!_serverListPanel || !curr_ServerGroup_) return;
  SetActive(SeverListPanel, true);
  _serverListPanel->Set(*curr_ServerGroup_, *serverGroupList_, {this, &LoginPage::OnSelectServerInfo});
}

void LoginPage::OnSelectServerInfo(const ServerGroup& group) {
  curr_ServerGroup_ = group;
  SetText(_curr_ServerGroupNameText, group.servername);
}

Task LoginPage::GetNotice(bool force) {
  const auto show = [this, force](const std::string& text) {
    if (!_noticePopupWidget || (!force && NoticePopupWidget::IsHiddenToday())) return;
    OpenWithin(*_noticePopupWidget, text);
  };
  co_await DownloadNotice({this, show});
}
