#include "platform/SdkG3d.h"

#include "core/Global.h"
#include "core/LogManager.h"
#include "platform/AccountRecords.h"
#include "platform/Qmeter.h"

#include <nlohmann/json.hpp>

namespace KqHubSdk::Stage3d {

void SdkG3d::log(std::string_view msg) {
  if (Global::LogManager()) Global::LogManager()->AddLog(LOG_TYPE::PLUGIN, msg);
}

void SdkG3d::setCallbackModule(const std::string& module) {
  callRawSdkApi(SDK_JAVA_CLASS, "setCallbackModule", module);
  Qmeter::setCallbackModule(module);
}

void SdkG3d::kqQueryRank(const QueryRankInfo& queryRank) {
  callRawSdkApi(SDK_JAVA_CLASS, "kqQueryRank", queryRank.ToJsonData().dump());
}

void SdkG3d::kqShare(const ShareInfo& shareInfo) {
  callRawSdkApi(SDK_JAVA_CLASS, "kqShare", shareInfo.ToJsonData().dump());
}

}  // namespace KqHubSdk::Stage3d
