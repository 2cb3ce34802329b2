#include "platform/StandInSdk.h"

#include "base/JsonValues.h"
#include "engine/Device.h"
#include "platform/ConstProp.h"

#include <algorithm>
#include <nlohmann/json.hpp>

using KqHubSdk::Stage3d::ConstProp;

static constexpr Enumerator moods[] = {{"Answering", 0}, {"Failing", 1}, {"Silent", 2}, {"Throwing", 3}};
template <>
struct TypeFor<StandInMood> {
  static constexpr Type type = EnumType<StandInMood>(moods);
};

static constexpr Member members[] = {
    MEMBER(StandInAccount, uid),        MEMBER(StandInAccount, userName),
    MEMBER(StandInAccount, session),    MEMBER(StandInAccount, originGuestUid),
    MEMBER(StandInAccount, authType),   MEMBER(StandInAccount, deviceId),
    MEMBER(StandInAccount, udid),       MEMBER(StandInAccount, channel),
    MEMBER(StandInAccount, appChannel), MEMBER(StandInAccount, features),
    MEMBER(StandInAccount, mood),
};
constinit const Type StandInAccount::type = StructType<StandInAccount>(members);

namespace {

// The messages that answer requests, with their data when it works out and when it doesn't.
struct Answer {
  std::string_view method;
  const char* callbackType;
  const char* done = R"("")";
  const char* failed = R"("")";
};
constexpr Answer answers[] = {
    {"init", ConstProp::CALLBACKTYPE_OnFinishInit},
    {"kqLogin", ConstProp::CALLBACKTYPE_OnLoginDone},
    {"kqLogout", ConstProp::CALLBACKTYPE_OnLogoutDone},
    {"kqOpenExitView", ConstProp::CALLBACKTYPE_OnExitView},
    {"kqIsVorelUpdated", ConstProp::CALLBACKTYPE_OnIsVorelUpdated, "true", "false"},
    {"kqShare", ConstProp::CALLBACKTYPE_OnShare, "true", "false"},
    {"kqOpenWebView", ConstProp::CALLBACKTYPE_OnWebViewNativeCall, R"("finish")"},
    {"kqExtendFunc", ConstProp::CALLBACKTYPE_OnExtendFuncCall},
};

// The device's system as the SDK calls it.
std::string PlatformName() {
  constexpr const char* names[] = {"pc", "ad", "ios"};
  return names[static_cast<std::size_t>(ThisDevice().platform)];
}

}  // namespace

StandInSdk::StandInSdk(const StandInAccount& account)
    : account_(account), others_(std::exchange(Native().call, [this](const NativeCall& call) { return Call(call); })) {}

StandInSdk::~StandInSdk() { Native().call = std::move(others_); }

NativeValue StandInSdk::Call(const NativeCall& call) {
  if (!call.className.starts_with("com.tolvane.hubsdk.")) return others_(call);
  if (account_.mood == StandInMood::Throwing) throw std::runtime_error("The platform's SDK refuses on purpose.");
  const auto text = [&call](std::size_t index) { return std::get<std::string>(call.arguments.at(index)); };
  const bool isDone = account_.mood == StandInMood::Answering;
  if (call.method == "setCallbackModule") receiver_ = text(0);
  if (call.method == "getPropStr") return Property(text(0));
  if (call.method == "setPropStr" || call.method == "setPropInt") properties_[text(0)] = call.arguments.at(1);
  if (call.method == "getPropInt") {
    const NativeValue value = Property(text(0));
    return std::holds_alternative<int>(value) ? value : call.arguments.at(1);
  }
  if (call.method == "hasFeature") return std::ranges::count(account_.features, text(0)) > 0;
  if (call.method == "hasLogin") return isSignedIn_;
  if (call.method == "getAuthType") return isSignedIn_ ? account_.authType : ConstProp::AUTH_UNLOGIN;
  if (call.method == "getUdid") return account_.udid;
  if (call.method == "getChannel") return account_.channel;
  if (call.method == "getAppChannel") return account_.appChannel;
  if (call.method == "getPlatform") return PlatformName();
  if (call.method == "KXTM") return 0;
  if (isDone && (call.method == "kqLogin" || call.method == "kqLogout")) isSignedIn_ = call.method == "kqLogin";
  const auto answer = std::ranges::find(answers, call.method, &Answer::method);
  if (answer != std::end(answers) && account_.mood != StandInMood::Silent) {
    const Json message = {{"callbackType", answer->callbackType},
                          {"code", isDone ? 0 : 1},
                          {"data", Json::parse(isDone ? answer->done : answer->failed)},
                          {"action", ""}};
    Native().Send(receiver_, "OnSdkMsgCallback", message.dump());
  }
  return {};
}

// What the SDK itself knows comes before what the client has set.
NativeValue StandInSdk::Property(const std::string& name) const {
  const StandInAccount& account = account_;
  const std::map<std::string_view, std::string> device = {{ConstProp::DEVICE_ID, account.deviceId},
                                                          {ConstProp::APP_CHANNEL, account.appChannel}};
  const Json login = {{"username", account.userName},
                      {"userid", account.uid},
                      {"sessionid", account.session},
                      {"deviceid", account.deviceId},
                      {"udid", account.udid},
                      {"platform", PlatformName()},
                      {"login_channel", account.channel},
                      {"app_channel", account.appChannel}};
  const std::map<std::string_view, std::string> signedIn = {{ConstProp::UID, account.uid},
                                                            {ConstProp::USR_NAME, account.userName},
                                                            {ConstProp::SESSION, account.session},
                                                            {ConstProp::ORIGIN_GUEST_UID, account.originGuestUid},
                                                            {ConstProp::PKVAL_JSON, login.dump()}};
  if (const auto found = device.find(name); found != device.end()) return found->second;
  if (const auto found = signedIn.find(name); found != signedIn.end()) {
    return isSignedIn_ ? NativeValue(found->second) : NativeValue();
  }
  const auto found = properties_.find(name);
  return found == properties_.end() ? NativeValue() : found->second;
}
