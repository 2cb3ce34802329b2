/*
 * Shows the splash screen and the login page in several states. Open loads a screen by its path
 * and returns the component asked for; OpenSignedIn builds on it to reach the state after signing
 * in, from which the samples for servers, notice and download go on. States are set straight on
 * the page's parts with fixed values, without filling a player table.
 */
#include "core/Global.h"
#include "screens/login/LoginPage.h"
#include "screens/login/SplashPage.h"
#include "tools/screens/SampleParty.h"
#include "ui/UIManager.h"

namespace {

template <class T>
Ref<T> Open(const char* path) {
  return Global::UIManager()->Screens.Load(path, ScreenMaker::MakeRoom("First", nullptr))->Get<T>();
}

void ShowSplash() { SetActive(Open<SplashPage>("SplashPage")->SplashImage, true); }

void ShowSignIn() { Open<LoginPage>("LoginPage")->id_Input->Set("marisol"); }

ServerGroup Named(const char* name) {
  ServerGroup group;
  group.servername = name;
  return group;
}

Ref<LoginPage> OpenSignedIn() {
  const auto page = Open<LoginPage>("LoginPage");
  SetActive(page->EditorPanel, false);
  SetActive(page->ServerPanel, true);
  // Goes through the page's own handler, the same one that the server list gets in ShowServers.
  page->OnSelectServerInfo(Named("Lantern Bay"));
  return page;
}
// Drops the page that OpenSignedIn returns, as the samples are functions without a result.
void ShowPlay() { OpenSignedIn(); }

void ShowServers() {
  const auto page = OpenSignedIn();
  std::vector<ServerGroup> groups;
  for (const char* name : {"Gull Rock", "Lantern Bay", "Tidewatch", "Saltmarsh", "Old Harbour", "Stormhead"}) {
    groups.push_back(Named(name));
  }
  SetActive(page->SeverListPanel, true);
  // groups[1] is Lantern Bay, the server that OpenSignedIn chose, so the list and the page agree.
  page->_serverListPanel->Set(groups[1], groups, {page, &LoginPage::OnSelectServerInfo});
}

void ShowNotice() {
  const auto page = OpenSignedIn();
  Widget& notice = *page->_noticePopupWidget;
  notice.InitializeWidget();
  notice.InitializeWidget(std::string(
      "Welcome to Quillharbour!\n\nThe lighthouse burns again, and the first ships have come home. Choose a hero, find "
      "companions, and clear the coast of crabs before the autumn storms.\n\nFair winds!"));
}

void ShowDownload() {
  const auto page = OpenSignedIn();
  SetActive(page->ServerPanel, false);
  AssetBundleLoadingWidget& download = *page->AssetBundleLoadingWidget;
  download.SetVisibleSlider_Count(true);
  download.SetVisibleSlider_Loading(true);
  download.UpdateSlider_Counting(17, 46);
  download.UpdateSlider_Loading("quillan", 0.42f);
  download.Update_DownloadSpeedInfo(86);
}

const AddSamples samples{{"splash", ShowSplash},   {"sign-in", ShowSignIn}, {"play", ShowPlay},
                         {"servers", ShowServers}, {"notice", ShowNotice},  {"download", ShowDownload}};

}  // namespace
