/*
 * Keeps the room on screen in step with its session. OnEnterPage resets the page and joins; after
 * that the session's callbacks change _players, _owner_uid or a single place, and SetButtons works
 * out again what the player may do. A start comes back as OnStartLoadingCallback, which asks the
 * server for the entry before StartRaid is called. _IsForceQuit decides what OnExitPage does with
 * the party: it is false only while a battle is being started.
 */
#include "screens/raids/LowRaidRoomSettingPage.h"

#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "multiplayer/RoomBattles.h"
#include "network/NetworkManager.h"
#include "network/requests/PartyRaidRequests.h"
#include "player/OpeningHours.h"
#include "protocol/Matches.h"
#include "screens/lobby/HudWidget.h"
#include "ui/PageManager.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/data/ArenaData.h"
#include "ui/data/DungeonData.h"

using UIExtension::TextExtension;

ComponentParts LowRaidRoomSettingPage::Parts() {
  static constexpr Member fields[] =
      MEMBERS(LowRaidRoomSettingPage, _lowRaidSettingInfoWidget, _ready_ButtonUIModule, _start_ButtonUIModule,
              _invite_ButtonUIModule, _partyObject, _lowRaidPartyElements, _titleText, _roomStateToggleObj,
              _roomStateMessageObj, _private_room_ButtonUIModule, _public_room_ButtonUIModule, _roomStateMessageText);
  return {fields, {}};
}

static std::int64_t OwnUid() { return Global::DataManager()->GameDataTable()->uid; }
static void Toast(std::string text) { Global::UIManager()->ShowToast(std::move(text)); }
static Callback<> Saying(int message) {
  return {Global::UIManager(), [message] { Toast(TextExtension::GetMessageText(message)); }};
}

// ---- Coming and going

Task LowRaidRoomSettingPage::OnEnterPage(Value lowRaidRoomSettingData) {
  constexpr int kClosed = 160271;
  // Set before joining, so that a way out at any point below also leaves the party.
  _IsForceQuit = true;
  // Stands until OnJoinComplete names the owner. With no players known either, SetTitle leaves the
  // title empty.
  _owner_uid = -1;
  _players = {};
  _monsterInfoList = {};
  SetActive(_partyObject, false);
  SetActive(_roomStateToggleObj, false);
  SetActive(_roomStateMessageObj, false);
  SetTitle();
  SetButtons();
  if (!JoinRoom(lowRaidRoomSettingData.Get<LowRaidRoomSettingData>())) {
    ExitPage();
  } else if (!IsLowRaidOpen()) {
    // The room has already been joined here, so ExitPage is needed to have OnExitPage call
    // LeavePage on the session.
    Toast(TextExtension::GetText(kClosed));
    ExitPage();
  }
  SetBackButton();
  Set_Hud_PageShortCut_button();
  co_await Page::OnEnterPage(lowRaidRoomSettingData);
}

// Without data it is the room of the last battle.
bool LowRaidRoomSettingPage::JoinRoom(const LowRaidRoomSettingData* data) {
  NetworkManager& network = *Global::NetworkManager();
  // With data the session for party raids is fetched. Without it the current session must already
  // be one of that kind; otherwise the cast gives nothing, and the caller leaves the page.
  _lowRaidSessionProxy = data ? network.GetNetworkGameSessionProxy<LowRaidSessionProxy>()
                              : CastTo<LowRaidSessionProxy>(network.NetworkGameSessionProxy());
  if (!_lowRaidSessionProxy) return false;
  // Listening comes before joining, so that the answer to the join finds the page ready.
  Hear(_lowRaidSessionProxy);
  if (data) {
    _lowRaidSessionProxy->JoinRoom(data->GetLowRaidTable(), data->GetChannelRoomIndex(), data->GetChannelRoomProxy());
  } else {
    _lowRaidSessionProxy->JoinAgain();
  }
  SetLowRaidInformation();
  return true;
}

void LowRaidRoomSettingPage::SetLowRaidInformation() {
  if (_lowRaidSettingInfoWidget) _lowRaidSettingInfoWidget->Set(_lowRaidSessionProxy->GetLowRaidTable());
}

// The player may have bought entries.
void LowRaidRoomSettingPage::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  // Both calls read the entries anew: the widget for its count, the buttons to choose between
  // their action and the offer to buy.
  if (_lowRaidSessionProxy) SetLowRaidInformation();
  SetButtons();
  Page::OnCSChangeGameDataTable(modifiedDataTypes);
}

void LowRaidRoomSettingPage::OnExitPage() {
  for (const auto& place : _lowRaidPartyElements) place->Clear();
  // The handlers go before LeavePage, so that the page being closed no longer reacts to its own
  // leaving.
  if (_lowRaidSessionProxy) _lowRaidSessionProxy->ClearActionHandler();
  if (_lowRaidSessionProxy && _IsForceQuit) _lowRaidSessionProxy->LeavePage();
  Global::GameManager()->SetGameSettingByMemory(!_IsForceQuit);
  Page::OnExitPage();
}

void LowRaidRoomSettingPage::ExitPage() {
  // Needed when StartRaid has failed, since the flag was set to false just before that call.
  _IsForceQuit = true;
  OnPageTransitions("DungeonPage", DungeonData{DungeonContents::LowRaid});
}

static void AskToLeave(Callback<> leave) {
  constexpr int kLeave = 11000304;
  Global::UIManager()->OnPopUp(ePopup::TwoBtn, TextExtension::GetMessageText(kLeave), std::move(leave));
}

// It asks each time.
void LowRaidRoomSettingPage::SetBackButton() {
  BackAction.push_back({this, [this] {
                          // Registers the next back action before asking, so a player who decides
                          // to stay is asked again at the next press.
                          SetBackButton();
                          AskToLeave({this, &LowRaidRoomSettingPage::ExitPage});
                        }});
}

void LowRaidRoomSettingPage::Set_Hud_PageShortCut_button() {
  const auto hud = Global::PageManager()->GetWidget<HudWidget>("Widgets/HudWidget");
  if (!hud || !hud->_pageShortCut_ButtonUIModule) return;
  // Agreeing to the question only switches the shortcuts of the hud; this alone does not leave the
  // room.
  const auto toggle = [hud] { hud->SetPageShortCutState(!hud->_pageShortcutOpenstate); };
  hud->_pageShortCut_ButtonUIModule->SetButtonAction(true, {this, [hud, toggle] { AskToLeave({hud, toggle}); }});
}

// ---- Who is here

bool LowRaidRoomSettingPage::IsOwner() const { return _owner_uid == OwnUid(); }

// _players is keyed by network_scene_id, not by uid, so the uid has to be searched for.
LowRaidRoomSettingPage::Player LowRaidRoomSettingPage::PlayerOf(std::int64_t uid) const {
  for (const auto& [id, player] : _players) {
    if (player->uid == uid) return player;
  }
  return nullptr;
}

Ref<LowRaidPartyElement> LowRaidRoomSettingPage::PlaceOf(std::int64_t uid) const {
  // An empty place reports 0, which is why PlaceOf(0) gives the first free one, or nothing when
  // the room is full. Each entry of the list must be set, as it is not checked here.
  const auto found = std::ranges::find(_lowRaidPartyElements, uid, [](const auto& place) { return place->GetUID(); });
  return found == _lowRaidPartyElements.end() ? nullptr : *found;
}

void LowRaidRoomSettingPage::ShowIn(const Ref<LowRaidPartyElement>& place, const Player& player) {
  if (!place) return;
  place->Set(player, _owner_uid, {this, &LowRaidRoomSettingPage::RequestMonsterAssaultDenPartyBan});
}

// Fills the places in the order of _players and clears the rest: with two players and four places,
// the last two become empty. The order may differ from the one in which people came, so this can
// move somebody to another place.
void LowRaidRoomSettingPage::SetPlayers() {
  auto player = _players.begin();
  for (const auto& place : _lowRaidPartyElements) {
    if (player == _players.end()) {
      place->Clear();
    } else {
      ShowIn(place, (player++)->second);
    }
  }
}

void LowRaidRoomSettingPage::SetTitle() {
  constexpr int kRoomOf = 110227;
  const Player owner = PlayerOf(_owner_uid);
  SetText(_titleText, owner ? TextExtension::GetText(kRoomOf, Plain(owner->name)) : "");
}

void LowRaidRoomSettingPage::OnJoinComplete(std::int64_t, std::int64_t owner_uid, const RoomMonsters& monsterInfoList,
                                            const RoomPlayers& players) {
  // The owner and the players are stored before anything is drawn, as the places, the title and
  // the buttons all read them.
  _owner_uid = owner_uid;
  _players = players;
  _monsterInfoList = monsterInfoList;
  SetPlayers();
  SetTitle();
  SetButtons();
  SetRoomOpenState();
  SetActive(_partyObject, true);
}

// Who comes back gets his old place, others the first free one.
void LowRaidRoomSettingPage::OnJoinCallback(const Player& player) {
  constexpr int kJoined = 11000300;
  // Stored under the scene id, which OnRoomExitCallback uses to remove the player again.
  _players.Items()[player->network_scene_id] = player;
  if (const auto place = PlaceOf(player->uid)) {
    ShowIn(place, player);
  } else if (const auto free = PlaceOf(0)) {
    ShowIn(free, player);
    // Only a newcomer is announced. For somebody who still has a place, the place is just drawn
    // again, which also hides its reconnect mark.
    Toast(TextExtension::GetMessageText(kJoined, Plain(player->name)));
  }
  SetButtons();
}

void LowRaidRoomSettingPage::OnReadyCallback(std::int64_t player_uid, bool isready) {
  if (const Player player = PlayerOf(player_uid)) player->is_ready = isready;
  // The place holds the same record, but its marks are drawn again only by its own SetReady.
  if (const auto place = PlaceOf(player_uid)) place->SetReady(isready);
  SetButtons();
}

// The player's connection has ended. He keeps his place until the room gives him up.
void LowRaidRoomSettingPage::OnChannelLeaveCallback(std::int64_t, std::int64_t player_uid, const std::string&, int) {
  if (const auto place = PlaceOf(player_uid); place && player_uid != OwnUid()) {
    // This reaches the shared record as well. If a guest who was ready drops out, the start button
    // goes back to saying that somebody isn't ready.
    place->SetReady(false);
    place->Set_reConnectObj(true);
  }
  SetButtons();
}

void LowRaidRoomSettingPage::OnRoomExitCallback(std::int64_t, std::int64_t player_uid, int network_scene_id) {
  constexpr int kSentAway = 4701;
  // When it is the player himself, the session is closed and the lists and buttons are left as
  // they are.
  if (player_uid == OwnUid()) {
    Toast(TextExtension::GetMessageText(kSentAway));
    if (_lowRaidSessionProxy) _lowRaidSessionProxy->CloseSession();
    return;
  }
  // The record is removed by scene id and the place is found by uid. Both must go, because the
  // start button counts records and the invite button looks for a free place.
  _players.Items().erase(network_scene_id);
  if (const auto place = PlaceOf(player_uid)) place->Clear();
  SetButtons();
}

void LowRaidRoomSettingPage::OnChangeOwnerCallback(std::int64_t Owner_uid) {
  constexpr int kLeads = 11000295;
  _owner_uid = Owner_uid;
  // All places are drawn again, since the host mark and the ban buttons depend on who the owner
  // is.
  SetPlayers();
  SetTitle();
  if (const Player owner = PlayerOf(Owner_uid)) Toast(TextExtension::GetMessageText(kLeads, Plain(owner->name)));
  SetButtons();
}

void LowRaidRoomSettingPage::OnChangeGameTable(std::int64_t, const Player& player_info) {
  for (auto& [id, player] : _players.Items()) {
    // The new record replaces the old one here and in the place below, so that both go on sharing
    // one object. Otherwise a later SetReady would change a record that the start button doesn't
    // look at.
    if (player->uid == player_info->uid) player = player_info;
  }
  if (const auto place = PlaceOf(player_info->uid)) ShowIn(place, player_info);
  SetButtons();
}

void LowRaidRoomSettingPage::RequestMonsterAssaultDenPartyBan(const Player& player) {
  constexpr int kSendAway = 11000284;
  // Keeps the uid and not the player, because the question may be answered after the place has
  // changed hands.
  const auto ban = [uid = player->uid] {
    Requests<PartyRaidRequests>().RequestMonsterAssaultDenPartyBanAsync(uid, {}, ShowFailure());
  };
  Global::UIManager()->OnPopUp(ePopup::TwoBtn, TextExtension::GetMessageText(kSendAway), {this, ban});
}

// ---- What the player can do

void LowRaidRoomSettingPage::SetButtons() {
  Set_start_ButtonUIModule();
  Set_ready_ButtonUIModule();
  Set_invite_ButtonUIModule();
}

void LowRaidRoomSettingPage::Set_start_ButtonUIModule() {
  constexpr int kTooFew = 11000297, kNotReady = 11000285;
  SetActive(_start_ButtonUIModule, IsOwner());
  // With no entries left, CheckEntry has already bound the offer to buy some, and binding anything
  // else here would replace it.
  if (!IsOwner() || !_start_ButtonUIModule || !LowRaidSettingInfoWidget::CheckEntry(_start_ButtonUIModule)) return;
  const bool isReady = std::ranges::all_of(
      _players, [this](const auto& each) { return each.second->uid == _owner_uid || each.second->is_ready; });
  const auto start = [this] {
    if (_lowRaidSessionProxy) _lowRaidSessionProxy->RequestGameStart();
  };
  // The order of the rows matters. An owner who is alone passes the ready check, so the row for
  // fewer than two players has to come first. With one guest who isn't ready, the second row
  // applies; once he is ready, the last one starts the game.
  _start_ButtonUIModule->BindFirst({{_players.size() < 2, false, Saying(kTooFew)},
                                    {!isReady, false, Saying(kNotReady)},
                                    {true, true, {this, start}}});
}

void LowRaidRoomSettingPage::Set_ready_ButtonUIModule() {
  constexpr int kAlreadyReady = 11000336;
  // There is no own record until the room has answered, so the button stays hidden until then.
  const Player own = PlayerOf(OwnUid());
  SetActive(_ready_ButtonUIModule, own && !IsOwner());
  if (!own || IsOwner() || !_ready_ButtonUIModule) return;
  if (!LowRaidSettingInfoWidget::CheckEntry(_ready_ButtonUIModule)) return;
  const auto tell = [this] {
    // Only tells the session. The record and the button change when OnReadyCallback comes.
    if (_lowRaidSessionProxy) _lowRaidSessionProxy->Ready(OwnUid(), true);
  };
  _ready_ButtonUIModule->BindFirst({{own->is_ready, false, Saying(kAlreadyReady)}, {true, true, {this, tell}}});
}

void LowRaidRoomSettingPage::Set_invite_ButtonUIModule() {
  constexpr int kFull = 11000303;
  SetActive(_invite_ButtonUIModule, IsOwner());
  if (!_invite_ButtonUIModule) return;
  _invite_ButtonUIModule->BindFirst(
      {{!PlaceOf(0), false, Saying(kFull)}, {true, true, {this, [] { OpenScreen("Widgets/FriendsInviteWidget"); }}}});
}

// ---- Who may come

void LowRaidRoomSettingPage::OnRoomOpenState(bool room_openstate) {
  // The session keeps the state, and SetRoomOpenState reads it back from there.
  if (_lowRaidSessionProxy) _lowRaidSessionProxy->SetOpenRoom(room_openstate);
  SetRoomOpenState();
}

// Its owner can open it to everybody, but not close it again.
void LowRaidRoomSettingPage::SetRoomOpenState() {
  constexpr int kPrivate = 160275, kOpen = 160276, kOpenIt = 11000283;
  const bool isOpen = _lowRaidSessionProxy && _lowRaidSessionProxy->IsOpenRoom();
  // This condition and the next are exact opposites, so one of the two objects is shown: the owner
  // of a private room gets the toggle, everyone else and every open room the message.
  SetActive(_roomStateToggleObj, !isOpen && IsOwner());
  SetActive(_roomStateMessageObj, isOpen || !IsOwner());
  SetText(_roomStateMessageText, TextExtension::GetText(isOpen ? kOpen : kPrivate));
  if (_private_room_ButtonUIModule) {
    _private_room_ButtonUIModule->SetButtonAction(true, {this, [] { Toast(TextExtension::GetText(kPrivate)); }});
    _private_room_ButtonUIModule->SetToggleImage(!isOpen);
  }
  if (!_public_room_ButtonUIModule) return;
  const auto open = [this] {
    if (_lowRaidSessionProxy) _lowRaidSessionProxy->RequestRoomPublic();
  };
  const auto ask = [this, open] {
    Global::UIManager()->OnPopUp(ePopup::TwoBtn, TextExtension::GetMessageText(kOpenIt), {this, open});
  };
  _public_room_ButtonUIModule->SetButtonAction(true, {this, ask});
}

// ---- The battle

void LowRaidRoomSettingPage::OnStartLoadingCallback(int host_network_scene_id,
                                                    const List<std::shared_ptr<GameSlice::MultiPlayerInfo>>&) {
  // The true allows one repeat if the answer gets lost.
  RequestMonsterAssaultDenStartLoding(host_network_scene_id, true);
}

// Whoever was let in without hearing so is let in again for the same entry.
void LowRaidRoomSettingPage::RequestMonsterAssaultDenStartLoding(int host_network_scene_id, bool asksAgain) {
  const auto received = [=, this](bool result, const auto&) {
    // A lost answer differs from a refusal, as the server may have granted the entry. Only the
    // first request is repeated; the second passes false, so another loss counts as a failure and
    // ends in ExitPage.
    const bool isLost = !result && Global::NetworkManager()->IsAnswerLost();
    if (isLost && asksAgain) return RequestMonsterAssaultDenStartLoding(host_network_scene_id, false);
    ReceiveMonsterAssaultDenStartLoding(result, host_network_scene_id);
  };
  const auto ask = [this, received] {
    // The request may have waited for the network, and the session can be gone by the time it
    // runs.
    if (!_lowRaidSessionProxy) return;
    Requests<PartyRaidRequests>().RequestMonsterAssaultDenStartLoding(
        _lowRaidSessionProxy->GetLowRaidTable()->MonsterDenRaid_ID, {this, received}, ShowFailure());
  };
  Global::NetworkManager()->WhenFree({this, ask});
}

void LowRaidRoomSettingPage::ReceiveMonsterAssaultDenStartLoding(bool result, int host_network_scene_id) {
  _IsForceQuit = !result || !_lowRaidSessionProxy;  // the page is left while the battle starts
  // The flag is false only if there is a session, so the calls on it are reached with one.
  // StartRaid runs with the flag already false, since the page may be left during the call; if it
  // fails, ExitPage sets the flag back.
  if (!_IsForceQuit && StartRaid(_lowRaidSessionProxy->GetLowRaidTable(), _lowRaidSessionProxy->room_index, _players,
                                 host_network_scene_id, _monsterInfoList)) {
    return;
  }
  ExitPage();
}
