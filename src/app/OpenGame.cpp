#include "app/OpenGame.h"

#include "core/Global.h"
#include "engine/Storage.h"
#include "network/NetworkManager.h"
#include "ui/UIManager.h"

void OpenGame(const std::string& versionUrl) {
  NetworkManager& network = *Global::NetworkManager();
  network.Setting()->ServerListURL = versionUrl;
  // The login page remembers the name that was used last. The first time it offers this one.
  if (network.Setting()->DevelopmentLogin && !Preferences().Has("EditorUserId")) {
    Preferences().Set("EditorUserId", std::string("player"));
  }
  Global::UIManager()->Screens.Load("SplashPage", ScreenMaker::MakeRoom("Splash", nullptr));
}
