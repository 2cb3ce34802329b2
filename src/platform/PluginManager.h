#pragma once
#include "core/ManagerBase.h"
#include "core/SettingsFile.h"
#include "engine/Event.h"
#include "engine/Task.h"
#include "platform/SdkG3dProxy.h"
#include "platform/SdkRequests.h"
#include "platform/StandInSdk.h"

#include <memory>
#include <optional>

class PluginManagerSetting : public ManagerSetting {
 public:
  int pluginSettingInfoFileVersion = 16102001;  // a file of another version is ignored
  float applicationFocusTimeout = 2;  // seconds that a login or logout has left when the player is back from the SDK
  float logoutCharacterTimeout = 2;   // seconds that the game server has to sign the character out after a long pause
  bool useDebugLog = false;           // errors go to the error log too

  // What the SDK is told at its start. Empty ones are left out.
  std::string AccountServiceURL;  // "https://.../q24/sdk"
  std::string OpenLogURL;         // "http://...:9990/open_log"
  std::string LogKey;
  // Of the account system, for the check of a session.
  std::string ValidationURL;  // "https://.../pkval"
  std::string AccountDomain;

  bool UseStandInSdk = true;  // in place of a phone's own
  StandInAccount StandIn;

  static ComponentParts Parts();
};

// Speaks with the platform's SDK for the screens: sends their requests, keeps what a login tells, and turns each answer
// into an event for all of them. Also what the phone itself asks for: the back key, long pauses, the end.
class PluginManager : public GlobalManager<PluginManagerSetting> {
 public:
  // An event's name and arguments. Only the logins say whether the account has changed.
  struct SdkEvent {
    std::string_view name;
    int code;
    std::string data;
    std::optional<bool> changeUID = {};
  };

  // What the layers above do for it. Without them nothing happens.
  Callback<const SdkEvent&> NotifyToEventHandler;
  Callback<const std::string&> RequestLogoutCharacter;  // with a command; ReceivedLogoutCharacter is the answer
  Callback<> OnBackButtonAction;                        // of the present page: none where there is no page
  Callback<> OnPauseMenu;  // of the present battle, which comes first: none where there is no battle
  Callback<> QuitApplication;
  Event<UserInfo&> CompleteUserInfo;  // adds the server and the combat power

  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void OnAppEnd() override;
  void OnAppFocus(bool focused) override;
  void OnAppPause(bool paused) override;
  void OnAppQuit() override { SendSdkG3dOpenExit(false); }
  void Update() override;

  // The SDK has started, and answers requests from now on. Where it never does, the others only say so in the log.
  bool IsSdkG3dInitialize() const { return isInitialised_; }
  // Of the account that signed in last. All are empty before; none may reach a log or a file.
  const std::string& HubSDKAuthType() const { return authType_; }  // "0" to "3", also empty after a logout
  const std::string& HubSDKUID() const { return uid_; }
  const std::string& PkvalJson() const { return pkvalJson_; }  // what the game server lets the player in with
  int HubSDKCompactState() const { return compactState_; }     // 1 once the compact view has been shown

  // `object` hears the SDK's messages from now on: the root object, before the SDK is started.
  void SDKG3DRegisterCallbackMessage(const Ref<SceneObject>& object);
  // Each says whether the SDK took the request. The answer is an event.
  bool SendSdkG3dInitialize();                     // OnSdkG3dInitialize
  void SendSdkG3dLogin();                          // OnSdkG3dLogin or OnSdkG3dTimeOut; shows the overlay until then
  Task OnSendSdkG3dLogin();                        // the same without overlay, again and again until the SDK takes it
  bool SendSdkG3dLogout();                         // OnSdkG3dLogout or OnSdkG3dTimeOut; shows the overlay until then
  bool SendSdkG3dUserCenter();                     // events of what the player does there
  bool SendSdkG3dIsVorelUpdated();                 // OnSdkG3dIsVorelUpdated
  bool SendSdkG3dWebView(const std::string& url);  // OnSdkG3dWebViewNativeCall
  bool HasSdkG3dLogin();
  bool HasSdkG3dLogout();

  bool SendSdkG3dOpenExitView();             // asks the player, or signs the character out and quits
  bool SendSdkG3dOpenExit(bool hasAppQuit);  // the SDK ends; then the client, where it isn't ending already
  // The command says what follows. `result` doesn't matter: a character that isn't signed in is signed out.
  void ReceivedLogoutCharacter(const std::string& command, bool result);

  // Answers of the SDK, by their names.
  bool IsCallBackEventDelegate(std::string_view uri) const;
  void SDKG3DCallBackEventDelegate(std::string_view uri, int code, const std::string& data);

  void Log(std::string_view msg) const;
  void LogWarning(std::string_view msg) const { Log(msg); }
  void LogError(std::string_view msg) const;

 private:
  friend struct SdkG3dExit;
  friend struct SdkG3dUpLoadUserInfo;
  struct Receiver;
  static const Receiver receivers[];

  bool IsReady(std::string_view operation) const;
  bool Wait(std::string_view uri, float timeout = 0);  // always true
  void StopWaiting();
  bool HideWaiting(const SdkEvent& event);
  void Receive(const Receiver& receiver, int code, const std::string& data);
  void Raise(const SdkEvent& event) { NotifyToEventHandler(event); }
  void ReceivedSdkG3dInitialize(const SdkEvent& event);
  void ReceivedSdkG3dLogin(const SdkEvent& event);
  void ReceivedSdkG3dLogout(const SdkEvent& event);
  void ReceivedSdkG3dUserCenterLogin(const SdkEvent& event);
  void ReceivedSdkG3dUserCenterLogout(const SdkEvent& event);
  void ReceivedSdkG3dOpenExitView(const SdkEvent& event);
  void ReceivedSdkG3dLeave(const SdkEvent& event);
  void ReceivedSdkG3dNotificationFunCall(const SdkEvent& event);
  void OnBackKey();
  Task LogoutAfterPause();
  SettingsFile PluginSettings() const { return {"PluginSettingInfo", setting_->pluginSettingInfoFileVersion}; }
  void LoadPluginSettingInfo();
  void SavePluginSettingInfo() const;

  static constexpr double kNotPaused = -1;
  std::unique_ptr<StandInSdk> standIn_;
  SdkG3dProxy proxy_;
  bool isInitialised_ = false;
  int compactState_ = 0;
  std::string authType_, uid_, pkvalJson_;
  double pausedAt_ = kNotPaused;  // by the device's uptime
  Task logout_;
  std::optional<UserInfo> playing_;  // as the SDK was told when the character entered the game
  bool hasExited_ = false;           // the SDK was told to end
};
