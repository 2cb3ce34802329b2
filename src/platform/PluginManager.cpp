#include "platform/PluginManager.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Input.h"
#include "engine/Storage.h"
#include "engine/Time.h"
#include "engine/device/Device.h"
#include "platform/Log.h"
#include "platform/SdkG3d.h"
#include "platform/SdkG3dCallbackMessage.h"

#include <algorithm>

using KqHubSdk::Stage3d::ConstProp;
using KqHubSdk::Stage3d::SdkG3d;

static constexpr int kBackKey = 27;
static constexpr double kLongPause = 30 * 60;     // seconds
static constexpr float kLongestFrame = 1.0f / 3;  // the first one after a pause counts all of it
// What ends with the SDK's views, whether the player has answered there or not.
static constexpr const char* kPlayerAnswers[] = {ConstProp::CALLBACKTYPE_OnLoginDone,
                                                 ConstProp::CALLBACKTYPE_OnLogoutDone};
static constexpr char kTimeOutLogout[] = "LOGOUT_CHARACTER_WITH_TIME_OUT";
static constexpr char kExitLogout[] = "LOGOUT_CHARACTER_WITH_APP_EXIT";

ComponentParts PluginManagerSetting::Parts() {
  static constexpr Member fields[] =
      MEMBERS(PluginManagerSetting, pluginSettingInfoFileVersion, applicationFocusTimeout, logoutCharacterTimeout,
              useDebugLog, AccountServiceURL, OpenLogURL, LogKey, ValidationURL, AccountDomain, UseStandInSdk, StandIn);
  return {.fields = fields};
}

// What follows each answer of the SDK. Without a method of its own it is just the event.
struct PluginManager::Receiver {
  std::string_view uri;
  std::string_view event;
  enum { Once, Always } hears;
  void (PluginManager::*receive)(const SdkEvent& event) = &PluginManager::Raise;
};
const PluginManager::Receiver PluginManager::receivers[] = {
    {ConstProp::CALLBACKTYPE_OnFinishInit, "OnSdkG3dInitialize", Receiver::Once,
     &PluginManager::ReceivedSdkG3dInitialize},
    {ConstProp::CALLBACKTYPE_OnLoginDone, "OnSdkG3dLogin", Receiver::Once, &PluginManager::ReceivedSdkG3dLogin},
    {ConstProp::CALLBACKTYPE_OnLogoutDone, "OnSdkG3dLogout", Receiver::Once, &PluginManager::ReceivedSdkG3dLogout},
    {ConstProp::CALLBACKTYPE_OnIsVorelUpdated, "OnSdkG3dIsVorelUpdated", Receiver::Once},
    {ConstProp::CALLBACKTYPE_OnWebViewNativeCall, "OnSdkG3dWebViewNativeCall", Receiver::Once},
    {ConstProp::CALLBACKTYPE_OnUserCenterLoginDone, "OnSdkG3dUserCenterLogin", Receiver::Always,
     &PluginManager::ReceivedSdkG3dUserCenterLogin},
    {ConstProp::CALLBACKTYPE_OnUserCenterLogoutDone, "OnSdkG3dUserCenterLogout", Receiver::Always,
     &PluginManager::ReceivedSdkG3dUserCenterLogout},
    {ConstProp::CALLBACKTYPE_OnExitView, "", Receiver::Always, &PluginManager::ReceivedSdkG3dOpenExitView},
    {ConstProp::CALLBACKTYPE_OnLeaveSdk, "OnSdkG3dLeave", Receiver::Always, &PluginManager::ReceivedSdkG3dLeave},
    {ConstProp::CALLBACKTYPE_OnContinue, "OnSdkG3dContinue", Receiver::Always},
    {ConstProp::CALLBACKTYPE_OnApplyFriend, "OnSdkG3dApplyFriend", Receiver::Always},
    {ConstProp::CALLBACKTYPE_OnShare, "OnSdkG3dShare", Receiver::Always},
    {ConstProp::CALLBACKTYPE_OnReceivedNotification, "OnSdkG3dNotification", Receiver::Always},
    {ConstProp::CALLBACKTYPE_OnExtendFuncCall, "OnSdkG3dExtendFuncCall", Receiver::Always},
    {ConstProp::CALLBACKTYPE_DL_OnProgress, "OnSdkG3dDL_OnProgress", Receiver::Once},
    {ConstProp::CALLBACKTYPE_DL_OnFinish, "OnSdkG3dDL_OnFinish", Receiver::Always},
    {ConstProp::KQ_NOTIFICATION_FUN_CALL, "OnSdkG3dNotificationFunCall", Receiver::Always,
     &PluginManager::ReceivedSdkG3dNotificationFunCall},
};

void PluginManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  CreateRootObject("PluginManager");
  LoadPluginSettingInfo();
  if (setting_->UseStandInSdk) standIn_ = std::make_unique<StandInSdk>(setting_->StandIn);
}

void PluginManager::OnAppEnd() {
  logout_.Stop();
  proxy_ = {};
  standIn_.reset();
  DestroyRootObject();
}

void PluginManager::Update() {
  const bool isBack = ThisDevice().platform == Platform::Android && Inputs().keysDown.contains(kBackKey);
  if (isBack) OnBackKey();
  proxy_.Update(std::min(Time().unscaledDelta, kLongestFrame));
}

// ---- Requests

bool PluginManager::IsReady(std::string_view operation) const {
  Log(fmt::format("PluginManager.{}(){}", operation, isInitialised_ ? "" : " -> IsSdkG3dInitialize == false"));
  return isInitialised_;
}

bool PluginManager::Wait(std::string_view uri, float timeout) {
  const Receiver& receiver = *std::ranges::find(receivers, uri, &Receiver::uri);
  proxy_.AddEventDelegate(
      uri, {this, [this, &receiver](int code, const std::string& data) { Receive(receiver, code, data); }}, timeout);
  return true;
}

void PluginManager::SDKG3DRegisterCallbackMessage(const Ref<SceneObject>& object) {
  if (object) {
    object->GetOrAdd<SdkG3dCallbackMessage>();
  } else {
    LogWarning("PluginManager.SDKG3DRegisterCallbackMessage( null )");
  }
  for (const Receiver& receiver : receivers) {
    if (receiver.hears == Receiver::Always) Wait(receiver.uri);
  }
  Wait(ConstProp::CALLBACKTYPE_DL_OnProgress);  // only the beginning of a download counts
}

bool PluginManager::SendSdkG3dInitialize() {
  return !isInitialised_ && SdkG3dInitialize::Send() && Wait(ConstProp::CALLBACKTYPE_OnFinishInit);
}

void PluginManager::SendSdkG3dLogin() {
  if (!IsReady("SendSdkG3dLogin") || !SdkG3dLogin::Send()) return;
  Global::Screens().ShowWaiting(true);
  Wait(ConstProp::CALLBACKTYPE_OnLoginDone);
}

Task PluginManager::OnSendSdkG3dLogin() {
  while (!SdkG3dLogin::Send()) co_await RealSeconds(2);
  Wait(ConstProp::CALLBACKTYPE_OnLoginDone);
}

bool PluginManager::SendSdkG3dLogout() {
  if (!IsReady("SendSdkG3dLogout") || !SdkG3dLogout::Send()) return false;
  Global::Screens().ShowWaiting(true);
  return Wait(ConstProp::CALLBACKTYPE_OnLogoutDone);
}

bool PluginManager::SendSdkG3dUserCenter() { return IsReady("SendSdkG3dUserCenter") && SdkG3dUserCenter::Send(); }
bool PluginManager::SendSdkG3dIsVorelUpdated() {
  return IsReady("SendSdkG3dIsVorelUpdated") && SdkG3dIsVorelUpdated::Send() &&
         Wait(ConstProp::CALLBACKTYPE_OnIsVorelUpdated);
}
bool PluginManager::SendSdkG3dWebView(const std::string& url) {
  return IsReady("SendSdkG3dWebView") && SdkG3dWebView::Send(url) && Wait(ConstProp::CALLBACKTYPE_OnWebViewNativeCall);
}
bool PluginManager::HasSdkG3dLogin() { return IsReady("HasSdkG3dLogin") && SdkG3dHasLogin::Get(); }
bool PluginManager::HasSdkG3dLogout() { return IsReady("HasSdkG3dLogout") && SdkG3dHasLogout::Get(); }

// ---- Answers

bool PluginManager::IsCallBackEventDelegate(std::string_view uri) const {
  return static_cast<bool>(proxy_.FindEventDelegateWithURI(uri));
}

void PluginManager::SDKG3DCallBackEventDelegate(std::string_view uri, int code, const std::string& data) {
  proxy_.CallBackEventDelegate(uri, code, data);
}

void PluginManager::Receive(const Receiver& receiver, int code, const std::string& data) {
  // Before the event: who hears it may ask the same again, and waits anew then.
  if (receiver.hears == Receiver::Once) proxy_.RemoveEventDelegate(receiver.uri);
  (this->*receiver.receive)({receiver.event, code, data});
}

void PluginManager::ReceivedSdkG3dInitialize(const SdkEvent& event) {
  isInitialised_ = true;
  Raise(event);
  if (Global::DataManager()) KqHubSdk::Log::Activation(Global::DataManager()->GetAppVersion());
}

// Whether the SDK itself has answered.
bool PluginManager::HideWaiting(const SdkEvent& event) {
  Global::Screens().ShowWaiting(false);
  const bool isTimeOut = event.code == ConstProp::HUBSDK_TIMEOUT;
  if (isTimeOut) Raise({"OnSdkG3dTimeOut", event.code, event.data});
  return !isTimeOut;
}

void PluginManager::ReceivedSdkG3dLogin(const SdkEvent& event) {
  if (!HideWaiting(event)) return;
  pkvalJson_ = SdkG3d::getPropStr(ConstProp::PKVAL_JSON).value_or("");
  ReceivedSdkG3dUserCenterLogin(event);
}

void PluginManager::ReceivedSdkG3dLogout(const SdkEvent& event) {
  if (HideWaiting(event)) ReceivedSdkG3dUserCenterLogout(event);
}

// A login that failed counts too: the screens judge its code.
void PluginManager::ReceivedSdkG3dUserCenterLogin(const SdkEvent& event) {
  const int authType = SdkG3d::getAuthType();
  const bool isKnown = authType >= ConstProp::AUTH_UNLOGIN && authType <= ConstProp::AUTH_SOCIAL;
  authType_ = isKnown ? std::to_string(authType) : "";
  const std::string before = std::exchange(uid_, SdkG3d::getUdid());
  Raise({event.name, event.code, event.data, !before.empty() && before != uid_});
  SdkG3dGameLginSuccess::Send();
  if (compactState_ != 0) return;
  SdkG3dCompactView::Send(true);
  compactState_ = 1;
  SavePluginSettingInfo();
}

void PluginManager::ReceivedSdkG3dUserCenterLogout(const SdkEvent& event) {
  authType_.clear();
  Raise(event);
}

void PluginManager::ReceivedSdkG3dOpenExitView(const SdkEvent&) {
  if (ThisDevice().platform != Platform::Desktop) RequestLogoutCharacter(kExitLogout);
}

void PluginManager::ReceivedSdkG3dLeave(const SdkEvent& event) {
  StopWaiting();
  Raise(event);
}

void PluginManager::ReceivedSdkG3dNotificationFunCall(const SdkEvent& event) {
  if (event.data == ConstProp::KQ_NOTIFICATION_CLOSE_MANAGERVIEW) StopWaiting();
  Raise(event);
}

// The player has left the SDK's views: no answer comes from there any more.
void PluginManager::StopWaiting() {
  for (const char* const uri : kPlayerAnswers) proxy_.RemoveEventDelegate(uri);
  Global::Screens().ShowWaiting(false);
}

// ---- What the phone asks for

void PluginManager::OnAppFocus(bool focused) {
  if (!focused || ThisDevice().platform != Platform::Android) return;
  for (const char* const uri : kPlayerAnswers) {
    if (!IsCallBackEventDelegate(uri)) continue;
    proxy_.RemoveEventDelegate(uri);
    Wait(uri, setting_->applicationFocusTimeout);
  }
}

void PluginManager::OnAppPause(bool paused) {
  logout_.Stop();
  const double now = ThisDevice().uptime();
  const double pausedAt = std::exchange(pausedAt_, paused ? now : kNotPaused);
  const bool isLong = !paused && pausedAt != kNotPaused && now - pausedAt >= kLongPause;
  if (isLong && ThisDevice().platform != Platform::Desktop) logout_ = Global::StartCoroutine(LogoutAfterPause());
}

// The game server's answer stops this; without one the client ends.
Task PluginManager::LogoutAfterPause() {
  co_await RealSeconds(0.5);
  RequestLogoutCharacter(kTimeOutLogout);
  co_await RealSeconds(setting_->logoutCharacterTimeout);
  SendSdkG3dOpenExit(true);
}

void PluginManager::OnBackKey() {
  if (!OnBackButtonAction || Global::IsTutorial_Ing) {
    SendSdkG3dOpenExitView();
  } else if (OnPauseMenu) {
    OnPauseMenu();
  } else {
    OnBackButtonAction();
  }
}

bool PluginManager::SendSdkG3dOpenExitView() {
  bool appQuit = false;
  if (!IsReady("SendSdkG3dOpenExitView") || !SdkG3dOpenExitView::Send(appQuit)) return false;
  if (appQuit) RequestLogoutCharacter(kExitLogout);
  return true;
}

void PluginManager::ReceivedLogoutCharacter(const std::string& command, bool result) {
  Log(fmt::format("PluginManager.ReceivedGameServerLogoutCharacter({}, {})", command, result));
  logout_.Stop();
  if (command == kTimeOutLogout) Global::Screens().LoadLoginScene();
  if (command == kExitLogout) SendSdkG3dOpenExit(true);
}

bool PluginManager::SendSdkG3dOpenExit(bool hasAppQuit) {
  if (!IsReady("SendSdkG3dOpenExit")) return false;
  try {
    if (hasAppQuit) SdkG3dExit::Send_LEAVE_SERVER();
    SdkG3dExit::Send();
  } catch (const std::exception& failure) {  // the player can leave all the same
    LogError(fmt::format("The platform's SDK doesn't end: {}", failure.what()));
  }
  if (hasAppQuit) QuitApplication();
  return true;
}

// ---- The settings file, which is there once the compact view has been shown

void PluginManager::LoadPluginSettingInfo() { compactState_ = PluginSettings().Read().At(0, 0); }
void PluginManager::SavePluginSettingInfo() const { PluginSettings().Write(compactState_); }

// ---- Logs

void PluginManager::Log(std::string_view msg) const {
  if (Global::LogManager()) Global::LogManager()->AddLog(LOG_TYPE::PLUGIN, msg);
}

void PluginManager::LogError(std::string_view msg) const {
  if (setting_->useDebugLog) Engine::LogError(msg);
  Log(msg);
}
