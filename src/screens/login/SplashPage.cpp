#include "screens/login/SplashPage.h"

#include "core/Global.h"
#include "engine/device/Device.h"
#include "platform/PluginManager.h"
#include "ui/PageManager.h"

ComponentParts SplashPage::Parts() {
  static constexpr Member fields[] = MEMBERS(SplashPage, splashDuration, SplashImage);
  return {fields, {}};
}

void SplashPage::OnStarted() {
  ThisDevice().fullScreen = true;
  if (ThisDevice().platform == Platform::Desktop) return;
  PluginManager& plugin = *Global::PluginManager();
  plugin.SDKG3DRegisterCallbackMessage(Global::SceneObject());
  isTrigger_ = plugin.SendSdkG3dInitialize();  // one that doesn't even start must not keep the player here
}

void SplashPage::OnSdkG3dInitialize(int, const std::string&) {
  isTrigger_ = false;
  time_ = 0;
}

void SplashPage::Update() {
  constexpr float kUntilImage = 1, kLongestStart = 30;  // whose SDK never answers can start it anew at the login
  time_ += Time().delta;
  if (isTrigger_ && time_ < kLongestStart) return;
  if (time_ >= kUntilImage) SetActive(SplashImage, true);
  if (time_ < splashDuration) return;
  SetEnabled(this, false);
  Global::PageManager()->LoadLoginScene();
}
