#pragma once
#include "platform/ConstProp.h"
#include "platform/NativeCalls.h"

#include <fmt/format.h>

namespace KqHubSdk::Stage3d {

struct QueryRankInfo;
struct ShareInfo;

// The calls of the platform's SDK. Each returns when the SDK has taken it; what takes longer is answered by a message
// (SdkG3dCallbackMessage). They throw where this device has no SDK, and for whatever goes wrong there. The log gets
// their names, never what they carry.
struct SdkG3d {
  static constexpr std::string_view SDK_JAVA_CLASS = "com.tolvane.hubsdk.HubSdk";
  static constexpr std::string_view SDK_INIT_CLASS = "com.tolvane.hubsdk.EnginePlugin";
  using MaybeText = std::optional<std::string>;

  // Answered by OnFinishInit.
  static void init() { callRawSdkApi(SDK_INIT_CLASS, "init"); }
  static void initDL() { callRawSdkApi(SDK_JAVA_CLASS, "initDL"); }
  static void setCallbackModule(const std::string& module);  // the name of the object that hears the messages
  static void setDebugMode(bool v) { callSdkApi("setDebugMode", v); }
  static void exit() { callSdkApi("exit"); }
  static void handleOnPause() { callSdkApi("handleOnPause"); }
  static void handleOnResume() { callSdkApi("handleOnResume"); }

  // The account. Answered by OnLoginDone and onLogoutDone.
  static void kqLogin() { callSdkApi("kqLogin"); }
  static void kqLogout() { callSdkApi("kqLogout"); }
  static bool hasLogin() { return callSdkApi<bool>("hasLogin"); }
  static int getAuthType() { return callSdkApi<int>("getAuthType"); }
  static void kqGameLoginSuccess() { callSdkApi("kqGameLoginSuccess"); }
  static void kqGuestBind() { callSdkApi("kqGuestBind"); }
  static void kqDoSdkRealNameRegister() { callSdkApi("kqDoSdkRealNameRegister"); }
  static void kqAntiAddiction(const std::string& accessToken) { callSdkApi("kqAntiAddiction", accessToken); }

  // Properties and facts. ConstProp has their names.
  static MaybeText getPropStr(const std::string& prop) { return callSdkApi<MaybeText>("getPropStr", prop); }
  static void setPropStr(const std::string& prop, const std::string& val) { callSdkApi("setPropStr", prop, val); }
  static int getPropInt(const std::string& prop, int defaultVal) {
    return callSdkApi<int>("getPropInt", prop, defaultVal);
  }
  static void setPropInt(const std::string& prop, int val) { callSdkApi("setPropInt", prop, val); }
  static void resetCommonProp() { callSdkApi("resetCommonProp"); }
  static bool hasFeature(const std::string& feature) { return callSdkApi<bool>("hasFeature", feature); }
  static std::string getUdid() { return callSdkApi<std::string>("getUdid"); }
  static std::string getChannel() { return callSdkApi<std::string>("getChannel"); }
  static MaybeText getPlatform() { return callSdkApi<MaybeText>("getPlatform"); }
  static std::string getAppChannel() { return callSdkApi<std::string>("getAppChannel"); }
  static std::string getChannelByImsi() { return callSdkApi<std::string>("getChannelByImsi"); }
  static std::string getSDKVersion(const std::string& channel) {
    return callSdkApi<std::string>("getSDKVersion", channel);
  }

  // Its views.
  static void kqOpenManager() { callSdkApi("kqOpenManager"); }
  static void kqOpenPauseView() { callSdkApi("kqOpenPauseView"); }
  static void kqOpenExitView() { callSdkApi("kqOpenExitView"); }  // answered by OnExitView
  static void kqShowCompactView(bool isRead) { callSdkApi("kqShowCompactView", isRead); }
  static void kqOpenWebView(const std::string& url) { callSdkApi("kqOpenWebView", url); }  // OnWebViewNativeCall
  static void kqShowWeb(const std::string& url) { callSdkApi("kqShowWeb", url); }
  static void kqSetFloatBtnVisible(bool v) { callSdkApi("kqSetFloatBtnVisible", v); }
  static void kqShowVorel() { callSdkApi("kqShowVorel"); }
  static void kqIsVorelUpdated() { callSdkApi("kqIsVorelUpdated"); }  // answered by OnIsVorelUpdated

  // Reports about the player.
  static int KXTM(const std::string& json) { return callSdkApi<int>("KXTM", json); }
  static void kqUpLoadUserInfo() { callSdkApi("kqUpLoadUserInfo"); }
  static void setUserInfo(const std::string& prop, const std::string& val) { callSdkApi("setUserInfo", prop, val); }
  static std::string getUserInfo(const std::string& prop) { return callSdkApi<std::string>("getUserInfo", prop); }
  static void kqCollectEvent(const std::string& eventId) { callSdkApi("kqCollectEvent", eventId); }

  // Other players, answered by the messages of the same names.
  static void kqApplyFriend(const std::string& accountId) { callSdkApi("kqApplyFriend", accountId); }
  static void kqQueryFriendList() { callSdkApi("kqQueryFriendList"); }
  static void kqQueryAvailablesInvitees() { callSdkApi("kqQueryAvailablesInvitees"); }
  static void kqQueryMyAccount() { callSdkApi("kqQueryMyAccount"); }
  static void kqQueryRank(const QueryRankInfo& queryRank);
  static void kqUpdateRank(const std::string& rankType, double score) { callSdkApi("kqUpdateRank", rankType, score); }
  static void kqShare(const ShareInfo& shareInfo);

  static void kqGetAnnouncementInfo() { callSdkApi("kqGetAnnouncementInfo"); }
  static void kqExtendFunc(const std::string& jsonStr) { callSdkApi("kqExtendFunc", jsonStr); }  // OnExtendFuncCall
  static void extendFuncDL(const std::string& jsonStr) { callRawSdkApi(SDK_JAVA_CLASS, "extendFuncDL", jsonStr); }

  // A method of the SDK's one instance, and a static one.
  template <class Result = void, class... Arguments>
  static Result callSdkApi(std::string_view apiName, const Arguments&... arguments) {
    log(fmt::format("SdkG3d.{}() -> apiName: \"{}\" calling...", kCallForm<Result>, apiName));
    return FromNative<Result>(Native().call({SDK_JAVA_CLASS, apiName, {arguments...}, "getInst"}));
  }
  template <class... Arguments>
  static void callRawSdkApi(std::string_view className, std::string_view apiName, const Arguments&... arguments) {
    log(fmt::format("SdkG3d.callRawSdkApi() -> className: \"{}\", apiName: \"{}\" calling...", className, apiName));
    CallStatic(className, apiName, arguments...);
  }

 private:
  template <class Result>
  static constexpr std::string_view kCallForm = std::is_void_v<Result>       ? "callSdkApi"
                                                : std::same_as<Result, int>  ? "callSdkApiReturnInt"
                                                : std::same_as<Result, bool> ? "callSdkApiReturnBool"
                                                                             : "callSdkApiReturnString";
  static void log(std::string_view msg);
};

}  // namespace KqHubSdk::Stage3d
