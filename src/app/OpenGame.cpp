#include "app/OpenGame.h"

#include "core/Global.h"
#include "network/NetworkManager.h"
#include "ui/UIManager.h"

void OpenGame(const std::string& versionUrl) {
  NetworkManager& network = *Global::NetworkManager();
  network.Setting()->ServerListURL = versionUrl;
  if (network.Setting()->DevelopmentLogin) network.Account_id = "player";
  Global::UIManager()->Screens.Load("SplashPage", ScreenMaker::MakeRoom("Splash", nullptr));
}
