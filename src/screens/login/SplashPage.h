#pragma once
#include "core/EventHanlder.h"
#include "engine/ComponentType.h"

// Opens the game: starts the platform's SDK on a phone, shows the game's name, and goes on to the login.
class SplashPage : public EventHanlder {
 public:
  float splashDuration = 2;  // seconds
  Ref<SceneObject> SplashImage;

  void OnSdkG3dInitialize(int code, const std::string& data) override;
  void OnStarted() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  float time_ = 0;
  bool isTrigger_ = false;  // the SDK still starts
};
