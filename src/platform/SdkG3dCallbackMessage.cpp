#include "platform/SdkG3dCallbackMessage.h"

#include "base/Encoding.h"
#include "base/JsonValues.h"
#include "core/Global.h"
#include "engine/Http.h"
#include "platform/PluginManager.h"
#include "platform/SdkG3d.h"

#include <algorithm>
#include <nlohmann/json.hpp>

using KqHubSdk::Stage3d::ConstProp;
using KqHubSdk::Stage3d::SdkG3d;

namespace {

// The messages that somebody hears. Players come to the SDK's user centre by themselves: what they do there has a name
// of its own.
struct Message {
  const char* callbackType;
  Json::value_t data;
  const char* unasked = callbackType;
};
constexpr auto kText = Json::value_t::string;
constexpr auto kTruth = Json::value_t::boolean;
constexpr Message messages[] = {
    {ConstProp::CALLBACKTYPE_OnFinishInit, kText},
    {ConstProp::CALLBACKTYPE_OnLoginDone, kText, ConstProp::CALLBACKTYPE_OnUserCenterLoginDone},
    {ConstProp::CALLBACKTYPE_OnLogoutDone, kText, ConstProp::CALLBACKTYPE_OnUserCenterLogoutDone},
    {ConstProp::CALLBACKTYPE_OnLeaveSdk, kText},
    {ConstProp::CALLBACKTYPE_OnContinue, kText},
    {ConstProp::CALLBACKTYPE_OnExitView, kText},
    {ConstProp::CALLBACKTYPE_OnIsVorelUpdated, kTruth},
    {ConstProp::CALLBACKTYPE_OnShare, kTruth},
    {ConstProp::CALLBACKTYPE_OnReceivedNotification, kTruth},
    {ConstProp::CALLBACKTYPE_OnExtendFuncCall, kText},
    {ConstProp::CALLBACKTYPE_OnWebViewNativeCall, kText},
};

constexpr const char* notifications[] = {
    ConstProp::KQ_NOTIFICATION_REGISTER,        ConstProp::KQ_NOTIFICATION_LOGIN,
    ConstProp::KQ_NOTIFICATION_LOGOUT,          ConstProp::KQ_NOTIFICATION_CLOSE_MANAGERVIEW,
    ConstProp::KQ_NOTIFICATION_CLOSE_PAUSEVIEW, ConstProp::KQ_NOTIFICATION_FINISH_INIT,
    ConstProp::KQ_NOTIFICATION_FINSIH_SHARE,
};

void Forward(const char* uri, int code, const std::string& data) {
  PluginManager* const plugin = Global::PluginManager();
  if (!plugin) return;
  plugin->Log(fmt::format("SdkG3dCallbackMessage.{}( code={} )", uri, code));
  plugin->SDKG3DCallBackEventDelegate(uri, code, data);
}

// A page in the web view says that the player is done with it.
bool IsFinished(const Json& message) {
  const auto says = [](const Json& part) {
    return part.is_string() && part.get_ref<const std::string&>().find("finish") != std::string::npos;
  };
  const Json& action = message.at("action");
  return says(message.at("data")) || says(action);
}

}  // namespace

void SdkG3dCallbackMessage::OnCreated() {
  const std::string& name = Host()->Name();
  Native().Receive(name, "OnSdkMsgCallback", {this, &SdkG3dCallbackMessage::OnSdkMsgCallback});
  for (const char* const notification : notifications) {
    Native().Receive(name, notification, {this, [notification](const std::string&) {
                                            Forward(ConstProp::KQ_NOTIFICATION_FUN_CALL, 0, notification);
                                          }});
  }
}

void SdkG3dCallbackMessage::OnSdkMsgCallback(const std::string& jsonstr) {
  const Json json = ParseSecretJson(jsonstr);
  if (!json.is_object() || !json.contains("data") || !json.value("code", Json()).is_number_integer()) {
    throw std::runtime_error("a message needs a callbackType, a whole number as code, and data");
  }
  const std::string& callbackType = json.at("callbackType").get_ref<const std::string&>();
  const int code = json["code"];
  const Json& data = json["data"];
  const auto message = std::ranges::find(messages, callbackType, &Message::callbackType);
  if (message == std::end(messages)) return;
  if (callbackType == ConstProp::CALLBACKTYPE_OnWebViewNativeCall && !(data.is_string() && IsFinished(json))) return;
  if (data.type() != message->data) throw std::runtime_error(callbackType + " has data of another type");
  const bool isAsked = Global::PluginManager() && Global::PluginManager()->IsCallBackEventDelegate(callbackType);
  Forward(isAsked ? message->callbackType : message->unasked, code,
          data.is_string() ? data.get<std::string>() : data.dump());
}

// ---- The check of a session

namespace {

struct Verdict {
  int code;
  int subcode;  // -1 for any
  std::string_view meaning;
};
constexpr Verdict verdicts[] = {
    {400, 1, "invalid param"},    {400, 0, "unknown cmd"},     {400, -1, "bad gameid"},
    {401, -1, "auth fail"},       {501, -1, "internal error"}, {502, -1, "external system error"},
    {-1, -1, "parse code error"},
};

void Report(std::string_view text) {
  if (Global::PluginManager()) {
    Global::PluginManager()->Log(fmt::format("SdkG3dCallbackMessage.validateAccessTokenUsingOauthCodeRLM {}", text));
  }
}

// Shows the overlay as long as it exists, so that no way out leaves it there.
struct Overlay {
  Overlay() { Show(true); }
  ~Overlay() { Show(false); }
  Overlay(const Overlay&) = delete;
  static void Show(bool isShown) { Global::Screens().ShowWaiting(isShown); }
};

// One channel sends the session's token packed into a text.
void TakeSession(const Json& answer) {
  SdkG3d::setPropInt(ConstProp::USERINFO_AID, answer.at("aid"));
  const std::string username = answer.at("username");
  SdkG3d::setPropStr(ConstProp::UID, username.substr(0, username.rfind('@')));
  if (SdkG3d::getChannel() != "partner_sdk") return;
  const auto message = FromBase64(answer.at("message").get<std::string>());
  const Json token = ParseSecretJson({reinterpret_cast<const char*>(message.data()), message.size()});
  SdkG3d::setPropStr(ConstProp::SESSION, token.at("token").at("access_token"));
}

void TakeVerdict(const std::string& body) {
  const Json answer = ParseSecretJson(body);
  if (!answer.is_object()) throw std::runtime_error("The account system's answer can't be read.");
  const int code = answer.at("code");
  const int subcode = answer.value("subcode", -1);
  if (code == 200) {
    TakeSession(answer);
    return Report("OK!");
  }
  for (const Verdict& verdict : verdicts) {
    if (verdict.code != code || (verdict.subcode >= 0 && verdict.subcode != subcode)) continue;
    return Report(fmt::format("code {}: {}", code, verdict.meaning));
  }
}

}  // namespace

Task SdkG3dCallbackMessage::validateAccessTokenUsingOauthCodeRLM() {
  if (!Global::PluginManager()) co_return;
  const Overlay overlay;
  const PluginManagerSetting& setting = *Global::PluginManager()->Setting();
  const auto property = [](const char* name, const char* otherwise) {
    const std::string value = SdkG3d::getPropStr(name).value_or("");
    return value.empty() ? otherwise : value;
  };
  const std::string channel = SdkG3d::getChannel(), platform = SdkG3d::getPlatform().value_or("");
  const std::string account =
      fmt::format("{}@{}.{}.{}", property(ConstProp::UID, "0"), platform, channel, setting.AccountDomain);
  const auto request =
      std::make_shared<HttpRequest>(HttpQuery{.url = setting.ValidationURL,
                                              .form = {{"gameid", "g0"},
                                                       {"hostid", "600"},
                                                       {"channel", channel},
                                                       {"platform", platform},
                                                       {"ip", "127.0.0.1"},
                                                       {"username", account},
                                                       {"sessionid", property(ConstProp::SESSION, "")},
                                                       {"deviceid", property(ConstProp::DEVICE_ID, "0")},
                                                       {"channel_gameid", "g0"},
                                                       {"app_channel", property(ConstProp::APP_CHANNEL, "")},
                                                       {"udid", SdkG3d::getUdid()}}});
  co_await request;
  if (!request->Error().empty()) {
    Report("WWW error: " + request->Error());
    co_return;
  }
  TakeVerdict(request->Body());
}
