#pragma once
#include "core/EventHanlder.h"
#include "engine/ComponentType.h"

// Opens the platform's account manager, where it has one, and tells of news there. Who changes the account in it goes
// back to the login.
class UserCenterButton : public EventHanlder {
 public:
  Ref<SceneObject> UserCenterNotifyImage;
  float duration = 5;  // seconds between two questions for news

  void OnUserCenter();
  void OnConnectHandler() override;
  void OnDisconnectHandler() override;
  void OnSdkG3dUserCenterLogin(int code, const std::string& data, bool changeUID) override;
  void OnSdkG3dUserCenterLogout(int code, const std::string& data) override;
  void OnSdkG3dIsVorelUpdated(int code, const std::string& data) override;
  void OnSdkG3dNotification(int code, const std::string& data) override;
  void OnStarted() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  void AskForNews();
  void TakeNews(const std::string& data);
  void LogOut();

  float currentTime_ = 0;
  bool hasConnected_ = false;
};
