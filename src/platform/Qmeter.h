#pragma once
#include "platform/NativeCalls.h"

namespace KqHubSdk::Stage3d {

// The platform's tool that collects data about connections. It throws as SdkG3d does.
struct Qmeter {
  static constexpr std::string_view SDK_JAVA_CLASS = "com.tolvane.hubsdk.Qmeter";
  static constexpr std::string_view SDK_INIT_CLASS = "com.tolvane.hubsdk.QmeterEnginePlugin";

  static void init() { CallStatic(SDK_INIT_CLASS, "init"); }
  static void setCallbackModule(const std::string& module) { CallStatic(SDK_INIT_CLASS, "setCallbackModule", module); }
  static void kqStart() { Call("kqStart"); }
  static void exit() { Call("exit"); }
  static void kqResetDocument() { Call("kqResetDocument"); }
  static std::string kqGetSDKLog() { return CallStatic<std::string>(SDK_JAVA_CLASS, "kqGetSDKLog"); }
  static std::string kqGetProp(const std::string& key) {
    return CallStatic<std::string>(SDK_JAVA_CLASS, "kqGetProp", key);
  }
  static void kqSetProp(const std::string& key, const std::string& value) { Call("kqSetProp", key, value); }

  // Where it sends what, and what it knows of the device, the account and the server.
  static void kqSetLogOpen(bool v) { Call("kqSetLogOpen", v); }
  static void kqSetManualURL1(const std::string& url) { Call("kqSetManualURL1", url); }
  static void kqSetManualURL2(const std::string& url) { Call("kqSetManualURL2", url); }
  static void kqSetManualURL3(const std::string& url) { Call("kqSetManualURL3", url); }
  static void kqSetRegionURL(const std::string& url) { Call("kqSetRegionURL", url); }
  static void kqSetUploadURL(const std::string& url) { Call("kqSetUploadURL", url); }
  static void kqSetServerListURL(const std::string& url) { Call("kqSetServerListURL", url); }
  static void kqSetPatchURL(const std::string& url) { Call("kqSetPatchURL", url); }
  static void kqSetPatchListURL(const std::string& url) { Call("kqSetPatchListURL", url); }
  static void kqSetGroupId(const std::string& groupId) { Call("kqSetGroupId", groupId); }
  static void kqSetRegion(int region) { Call("kqSetRegion", region); }
  static void kqSetProduct(const std::string& product) { Call("kqSetProduct", product); }
  static void kqSetOs(const std::string& name) { Call("kqSetOs", name); }
  static void kqSetOsVersion(const std::string& version) { Call("kqSetOsVersion", version); }
  static void kqSetMobileType(const std::string& type) { Call("kqSetMobileType", type); }
  static void kqSetNetworkType(const std::string& type) { Call("kqSetNetworkType", type); }
  static void kqSetStartType(const std::string& type) { Call("kqSetStartType", type); }
  static void kqSetScene(int scene) { Call("kqSetScene", scene); }
  static void kqSetUserName(const std::string& name) { Call("kqSetUserName", name); }
  static void kqSetUserId(const std::string& id) { Call("kqSetUserId", id); }
  static void kqSetDeviceId(const std::string& id) { Call("kqSetDeviceId", id); }
  static void kqSetChannelName(const std::string& name) { Call("kqSetChannelName", name); }
  static void kqSetChannelSDKInitial(bool v) { Call("kqSetChannelSDKInitial", v); }
  static void kqSetChannelSDKSignIn(bool v) { Call("kqSetChannelSDKSignIn", v); }
  static void kqSetServerName(const std::string& name) { Call("kqSetServerName", name); }
  static void kqSetServerIP(const std::string& ip) { Call("kqSetServerIP", ip); }
  static void kqSetServerPort(int port) { Call("kqSetServerPort", port); }

 private:
  template <class... Arguments>
  static void Call(std::string_view apiName, const Arguments&... arguments) {
    CallStatic(SDK_JAVA_CLASS, apiName, arguments...);
  }
};

}  // namespace KqHubSdk::Stage3d
