#include "platform/StandInSdk.h"

#include "base/JsonValues.h"
#include "engine/device/Device.h"
#include "platform/ConstProp.h"

#include <algorithm>
#include <nlohmann/json.hpp>

using KqHubSdk::Stage3d::ConstProp;

static constexpr Enumerator moods[] = {{"Answering", 0}, {"Failing", 1}, {"Silent", 2}, {"Throwing", 3}};
template <>
struct TypeFor<StandInMood> {
  static constexpr Type type = EnumType<StandInMood>(moods);
};

static constexpr Member members[] = MEMBERS(StandInAccount, uid, userName, session, originGuestUid, authType, deviceId,
                                            udid, channel, appChannel, features, mood);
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
    : account_(account),
      others_(std::exchange(Native().call, [this](const NativeCall& call) { return Call(call); })),
      properties_{{ConstProp::DEVICE_ID, account.deviceId}, {ConstProp::APP_CHANNEL, account.appChannel}} {}

StandInSdk::~StandInSdk() { Native().call = std::move(others_); }

NativeValue StandInSdk::Call(const NativeCall& call) {
  if (!call.className.starts_with("com.tolvane.hubsdk.")) return others_(call);
  if (account_.mood == StandInMood::Throwing) throw std::runtime_error("The platform's SDK refuses on purpose.");
  const std::pair<std::string_view, NativeValue> facts[] = {
      {"hasLogin", isSignedIn_},
      {"getAuthType", isSignedIn_ ? account_.authType : ConstProp::AUTH_UNLOGIN},
      {"getUdid", account_.udid},
      {"getChannel", account_.channel},
      {"getAppChannel", account_.appChannel},
      {"getPlatform", PlatformName()},
      {"KXTM", 0},
  };
  for (const auto& [method, fact] : facts) {
    if (call.method == method) return fact;
  }
  const auto name = [&call] { return std::get<std::string>(call.arguments.at(0)); };
  if (call.method == "hasFeature") return std::ranges::count(account_.features, name()) > 0;
  if (call.method == "getPropStr" || call.method == "getPropInt") {
    const auto found = properties_.find(name());
    return found != properties_.end() ? found->second : call.arguments.size() > 1 ? call.arguments[1] : NativeValue();
  }
  if (call.method == "setPropStr" || call.method == "setPropInt") properties_[name()] = call.arguments.at(1);
  if (call.method == "setCallbackModule") receiver_ = name();
  AnswerTo(call.method);
  return {};
}

void StandInSdk::AnswerTo(std::string_view method) {
  const auto answer = std::ranges::find(answers, method, &Answer::method);
  if (answer == std::end(answers) || account_.mood == StandInMood::Silent) return;
  const bool isDone = account_.mood == StandInMood::Answering;
  if (isDone && method == "kqLogin") SetSignedIn(true);
  if (isDone && method == "kqLogout") SetSignedIn(false);
  const Json message = {{"callbackType", answer->callbackType},
                        {"code", isDone ? 0 : 1},
                        {"data", Json::parse(isDone ? answer->done : answer->failed)},
                        {"action", ""}};
  Native().Send(receiver_, "OnSdkMsgCallback", message.dump());
}

void StandInSdk::SetSignedIn(bool isSignedIn) {
  isSignedIn_ = isSignedIn;
  const Json login = {{"username", account_.userName},
                      {"userid", account_.uid},
                      {"sessionid", account_.session},
                      {"deviceid", account_.deviceId},
                      {"udid", account_.udid},
                      {"platform", PlatformName()},
                      {"login_channel", account_.channel},
                      {"app_channel", account_.appChannel}};
  const std::pair<const char*, std::string> known[] = {{ConstProp::UID, account_.uid},
                                                       {ConstProp::USR_NAME, account_.userName},
                                                       {ConstProp::SESSION, account_.session},
                                                       {ConstProp::ORIGIN_GUEST_UID, account_.originGuestUid},
                                                       {ConstProp::PKVAL_JSON, login.dump()}};
  for (const auto& [name, value] : known) properties_[name] = isSignedIn ? NativeValue(value) : NativeValue();
}
