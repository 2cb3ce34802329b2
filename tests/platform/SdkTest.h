/*
 * Boots a client whose native calls, SDK events and requests to the layers above all end up as
 * lines in one list, in the order they happen. Start puts the hooks in place, StartSdk also brings
 * the SDK up and drops the lines of doing so, and Take hands the list over. Errors are gathered
 * apart, and the destructor searches them and the plugin log for account data.
 */
#pragma once
#include "base/JsonValues.h"
#include "core/LogManager.h"
#include "platform/PluginManager.h"
#include "tests/core/Boot.h"
#include "tests/core/HeardScreens.h"

#include <nlohmann/json.hpp>

// A booted client with the stand-in for the platform's SDK. Written down are the calls that the SDK gets, but for
// questions, and what the layers above are asked for.
class SdkTest : public BootTest {
 protected:
  // Nothing of the account may be in the logs, whatever a test does.
  ~SdkTest() override {
    const std::string& log = Global::LogManager()->LogText(LOG_TYPE::PLUGIN);
    for (const char* const secret : {"10001", "stand-in-"}) EXPECT_EQ(log.find(secret), std::string::npos) << log;
    for (const std::string& line : errors) EXPECT_EQ(line.find("stand-in-"), std::string::npos) << line;
  }

  // Boots the client on that device.
  void Start(Platform platform, StandInMood mood = StandInMood::Answering) {
    // Device, managers and mood are set before Boot, so the client finds them while it starts.
    world.thisDevice.platform = platform;
    Global::ManagerMakers = AllManagers();
    root = SceneObject::Create("Global");
    root->Add<PluginManagerSetting>()->StandIn.mood = mood;
    Boot(root);
    plugin = Global::PluginManager();
    LogEvent().Add({root, [this](const LogEntry& entry) {
                      if (entry.kind >= LogKind::Error) errors.push_back(entry.text);
                    }});
    world.native.call = [this, sdk = world.native.call](const NativeCall& call) {
      Note(call);
      return sdk(call);
    };
    plugin->NotifyToEventHandler = {root, [this](const PluginManager::SdkEvent& event) {
                                      std::string line = fmt::format("{} {}", event.name, event.code);
                                      if (!event.data.empty()) line += " " + event.data;
                                      if (event.changeUID) line += *event.changeUID ? " new" : " same";
                                      heard.push_back(line);
                                    }};
    Global::SetScreens(&screens);
    plugin->RequestLogoutCharacter = {root, [this](const std::string& command) { heard.push_back(command); }};
    plugin->QuitApplication = {root, [this] { heard.push_back("quit"); }};
  }
  // Also starts the SDK.
  void StartSdk(Platform platform) {
    Start(platform);
    // The callbacks are registered before the initialization, whose answers they receive; the
    // frame lets waiting ones arrive before Take drops the lines.
    plugin->SDKG3DRegisterCallbackMessage(root);
    plugin->SendSdkG3dInitialize();
    world.RunFrame(0);
    Take();
  }
  Lines Take() { return std::exchange(heard, {}); }

  Ref<SceneObject> root;
  PluginManager* plugin = nullptr;
  Lines heard;
  Lines errors;  // of the error log
  HeardScreens screens{[this](const std::string& what) { heard.push_back(what); }};

 private:
  static std::string TypeOf(const std::string& event) { return Json::parse(event).at("type"); }
  void Note(const NativeCall& call) {
    if (call.method.starts_with("get") || call.method.starts_with("has")) return;
    // Only the type is kept, as the event also carries the current time, which no test could
    // compare.
    if (call.method == "KXTM") return heard.push_back("> " + TypeOf(std::get<std::string>(call.arguments[0])));
    std::string line = "> " + std::string(call.method);
    for (const NativeValue& argument : call.arguments) {
      std::visit(
          [&line]<class T>(const T& value) {
            // An empty argument adds nothing, not even a blank.
            if constexpr (!std::same_as<T, std::monostate>) line += fmt::format(" {}", value);
          },
          argument);
    }
    heard.push_back(line);
  }
};
