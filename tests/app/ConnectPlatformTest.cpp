/*
 * Checks that what the platform plugin reports reaches a component on screen, and that its key for
 * going back quits when nobody is playing. The events and the quitting are written to one list, so
 * that a single comparison proves both their content and their order.
 */
#include "app/ConnectPlatform.h"

#include "core/EventHanlder.h"
#include "platform/PluginManager.h"
#include "tests/core/Boot.h"

namespace {

std::vector<std::string> heard;

struct Screen : EventHanlder {
  void OnSdkG3dInitialize(int code, const std::string&) override { heard.push_back(fmt::format("start {}", code)); }
  void OnSdkG3dLogin(int code, const std::string&, bool isOther) override {
    heard.push_back(fmt::format("login {} {}", code, isOther));
  }
};

using ConnectPlatformTest = BootTest;

}  // namespace

TEST_F(ConnectPlatformTest, ScreensHearThePlatformAndItsBackKeyEndsTheClient) {
  RegisterComponent<Screen>();
  world.thisDevice.platform = Platform::Android;
  Global::ManagerMakers = AllManagers();
  const Ref<SceneObject> root = Boot();
  SceneObject::Create("screen")->Add<Screen>();
  PluginManager& plugin = *Global::PluginManager();
  // Puts a note in the place of quitting, so that the test can see it.
  plugin.QuitApplication = {root, [] { heard.push_back("quit"); }};
  plugin.SDKG3DRegisterCallbackMessage(root);
  plugin.SendSdkG3dInitialize();
  world.RunFrame(0);
  plugin.SendSdkG3dLogin();
  world.RunFrame(0);
  world.inputs.keysDown = {27};  // nobody is in the game, so there is nobody to sign out
  plugin.Update();
  // The list belongs to the whole file and isn't emptied, so another test that uses it has to
  // clear it first.
  EXPECT_EQ(heard, (Lines{"start 0", "login 0 false", "quit"}));
}
