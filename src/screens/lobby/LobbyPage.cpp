/*
 * Runs the lobby: entering it binds the buttons, picks the canvas for day or night, places the
 * party and then looks for a login reward and a hidden shop. ChooseCanvas must come before
 * Refresh, because Canvas() goes by the index that it sets. Changes of the game data start Refresh
 * again, and two flags keep the placings from overlapping. Leaving switches the canvases off and
 * the camera on.
 */
#include "screens/lobby/LobbyPage.h"

#include "battle/environment/HDROutput.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/util/StringUtil.h"
#include "platform/PluginManager.h"
#include "player/ContentsManager.h"
#include "player/HiddenShop.h"
#include "player/LoginEvent.h"
#include "player/NotificationManager.h"
#include "player/OpeningHours.h"
#include "protocol/Containers.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "ui/PageManager.h"
#include "ui/ScreenLinks.h"
#include "ui/UIManager.h"

ComponentParts LobbyPage::Parts() {
  static constexpr Member fields[] =
      MEMBERS(LobbyPage, surveyButton, LobbyCanvasList, _eventButtonUIModule, _eventButtonAnimator);
  return {fields, {}};
}

// ---- Coming and going

Task LobbyPage::OnEnterPage(Value data) {
  // Were it still true, Refresh would return at once and the party would not be placed on this
  // visit.
  isPlacing_ = false;  // its routine has ended with the last visit
  Global::GameManager()->SetResoultion();
  BindButtons();
  if (Global::GameManager()->Setting()->isNetworkServerVersion) survey_.Enter(surveyButton);
  ChooseCanvas();
  co_await Refresh();
  UpdateHDROption();
  CheckLoginReward();
  CheckHiddenShop();
  co_await Page::OnEnterPage(data);
}

void LobbyPage::OnExitPage() {
  for (const Ref<LobbyCanvas>& canvas : LobbyCanvasList) canvas->DeActive();
  SetEnabled(_chracterCamera, true);  // the next page has the same place behind it
  Page::OnExitPage();
}

void LobbyPage::BindButtons() {
  struct Link {
    int index;
    const char* path;
  };
  // The index is the place in ButtonList, so the numbers may have gaps.
  constexpr Link links[] = {{0, "CampaignPage"},
                            {1, "Widgets/MailWindowWidget"},
                            {2, "Widgets/AccountOptionWidget"},
                            {3, "Widgets/FriendsWindowWidget"},
                            {4, "ArenaPage"},
                            {5, "DungeonPage"},
                            {6, "GuildLobbyPage"},
                            {8, "ContentsMissionPage"}};
  for (const Link& link : links) LinkButton(ButtonList, link.index, link.path);
  const std::int32_t isOpen = NameHash("Isopen");
  SetBool(_eventButtonAnimator, isOpen, false);
  if (!_eventButtonUIModule) return;
  // After the reset above, the animator itself holds the state that each press turns round. The
  // hash is captured by copy, as the callback outlives this method.
  const auto toggle = [=, this] { SetBool(_eventButtonAnimator, isOpen, !GetBool(_eventButtonAnimator, isOpen)); };
  _eventButtonUIModule->SetButtonAction(true, {this, toggle});
}

// ---- The party

Ref<LobbyCanvas> LobbyPage::Canvas() const {
  // An index outside the list gives null, for example 1 when there is a single canvas, so callers
  // must test the result.
  const auto index = static_cast<std::size_t>(currentCanvas);
  return index < LobbyCanvasList.size() ? LobbyCanvasList[index] : nullptr;
}

// Day and night change with the next entry only.
void LobbyPage::ChooseCanvas() {
  currentCanvas = GameIsDayTime().isDay ? 0 : 1;
  for (const Ref<LobbyCanvas>& canvas : LobbyCanvasList) {
    // The chosen canvas isn't shown yet; that happens in Refresh, through Set.
    if (canvas != Canvas()) canvas->DeActive();
  }
  _chracterCamera = Canvas() ? Canvas()->GetCamera() : nullptr;  // rests while a full widget covers the lobby
}

Task LobbyPage::Refresh() {
  // A call during a placing just leaves this flag and returns without waiting for the party; the
  // loop that is under way then goes round once more. Three changes during one placing cost one
  // further round, not three. The flag is cleared before Set runs, so a change that comes
  // meanwhile isn't lost.
  placesAgain_ = true;
  if (isPlacing_) co_return;
  isPlacing_ = true;
  while (std::exchange(placesAgain_, false)) {
    if (const Ref<LobbyCanvas> canvas = Canvas()) co_await canvas->Set();
  }
  isPlacing_ = false;
}

void LobbyPage::UpdateHDROption() {
  const Ref<Camera> camera = Canvas() ? Canvas()->GetCamera() : nullptr;
  const Ref<HDROutput> output = camera ? camera->Host()->Get<HDROutput>() : nullptr;
  // Quality 0, the lowest, goes without the glow.
  if (output) output->isApplyGlow = Global::GameManager()->GraphicQuality() != 0;
}

void LobbyPage::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  // The names of the changed tables aren't looked at here, so a change to any of them places the
  // party anew.
  if (Canvas()) StartCustomCoroutine(Refresh());
  Page::OnCSChangeGameDataTable(modifiedDataTypes);
}

void LobbyPage::OnPointer(const PointerEvent& event) {
  if (!Canvas()) return;
  for (const Ref<CharacterUISlot>& slot : Canvas()->CharacterUISlots) slot->OnPointer(event);
}

// ---- What awaits the player

// Once for each login of a character.
void LobbyPage::CheckLoginReward() {
  using Database::game::t_tutorial_item;
  constexpr int kFirstBattles = 2;
  ContentsManager& contents = *Global::ContentsManager();
  const auto& player = *Global::DataManager()->GameDataTable();
  if (contents.IsShowLoginEventWidget) return;
  const auto tutorial = player.m_t_tutorial
                            ? FindRow(player.m_t_tutorial->tutorial_list, &t_tutorial_item::tutorial_id, kFirstBattles)
                            : nullptr;
  // Only a tutorial row that is there and not yet cleared holds the reward back; a missing list or
  // row doesn't.
  if (tutorial && !tutorial->tutorial_clear) return;
  if (!Global::NotificationManager()->GetContentsNotify(ContentsConditionsAttrib::loginEvent_notify)) return;
  const auto event = FindLoginEvent();
  if (!event) return;
  // Set just before the widget opens and not earlier, so a visit that fails one of the tests above
  // leaves the next one free to try again.
  contents.IsShowLoginEventWidget = true;
  Global::PageManager()->AddWidget("Widgets/LoginEventWidget", event);
}

void LobbyPage::CheckHiddenShop() {
  // No flag is kept here, so the notice comes with each entry for as long as IsHiddenShopOpen
  // agrees.
  if (IsHiddenShopOpen()) Global::PageManager()->AddWidget("Widgets/HiddenShopNoticeWidget");
}

// ---- The platform

void LobbyPage::OnSdkG3dWebViewNativeCall(int, const std::string& data) {
  Global::PluginManager()->Log("OnSdkG3dWebViewNativeCall");
  // The log gets the event's name alone; the data goes to survey_, which OnEnterPage has given its
  // button.
  survey_.Answer(data);
}

void LobbyPage::OnSdkG3dTimeOut(int code, const std::string& data) {
  Global::PluginManager()->Log(fmt::format("LobbyPage.OnSdkG3dTimeOut(code = {})", code));
  // With empty data the code is logged and the player sees no error.
  if (!data.empty()) Global::UIManager()->ShowError(GameSlice::eErrorCode::FAILURE);
}

void LobbyPage::OnSdkG3dLogout(int code, const std::string&) {
  Global::PluginManager()->Log(fmt::format("LobbyPage.OnSdkG3dLogout(code = {})", code));
  // The login scene is loaded whatever the code is.
  Global::PageManager()->LoadLoginScene();
}
