/*
 * Takes the player into a multiplayer room and tells the bound page what was found there. A
 * session first keeps the room's index and channel address, then runs a coroutine that connects,
 * holds events, asks for the state of the join and passes the answer on. The team match must seek
 * its room before that, so it asks repeatedly until an answer brings an address. The raid session
 * outlives a battle, and its flags decide whether a new connection is needed and where the end
 * leads.
 */
#include "screens/rooms/RoomSessions.h"

#include "multiplayer/RepeatRoomCall.h"
#include "network/requests/MatchRequests.h"
#include "network/requests/PartyRaidRequests.h"
#include "protocol/BattleRoom.h"
#include "ui/data/DungeonData.h"

namespace Room = ChannelSlice::GameChannelRoom;
using ChannelSlice::eTeamType;
using Code = GameSlice::eErrorCode;

void ArenaSession::CloseSession() {
  EndSession();
  Global::Screens().GoToPage("ArenaPage", {});
}

// ---- A dual match

void DualMatchCombatProxy::QuickJoin(std::int64_t channelRoomIndex, std::string channelRoomProxy) {
  room_index = channelRoomIndex;
  SetGameChannelRoom(std::move(channelRoomProxy));
  Global::Screens().ShowWaiting(true);
  Run(OnQuickJoin(), AfterFailure::Close);
}

Task DualMatchCombatProxy::OnQuickJoin() {
  co_await Connect();
  HoldEvents();
  const auto joined = co_await RepeatRoomCall<Room::RequestChannelJoinCompleted>({});
  // Takes away the waiting sign that QuickJoin put up, before the page hears of the join.
  Global::Screens().ShowWaiting(false);
  TellFirst("OnJoinCompleteForQuickJoin", &RoomEvents::OnJoinCompleteForQuickJoin, room_index, joined.out_owner_uid,
            joined.out_monster, joined.out_exists_players);
}

// ---- A match of two teams

void TeamMatchCombatProxy::QuickMatch(TeamAction my_team_action) {
  Run(OnQuickMatch(std::move(my_team_action)), AfterFailure::Close);
}

// Asks once a second, until there are enough players.
Task TeamMatchCombatProxy::OnQuickMatch(TeamAction my_team_action) {
  const NetworkManager& network = *Global::NetworkManager();
  // The setting counts thousandths of a second, and dividing by 1000.0 keeps the fraction: 2500
  // gives 2.5 seconds.
  const DateTime end = DateTime::Now() + TimeSpan::Seconds(network.Setting()->RepeatTimeout / 1000.0);
  Global::Screens().ShowWaiting(true);
  // The time is looked at only between two questions, so an answer that arrives after the end
  // still counts if it brings a room.
  while (!isFound_ && DateTime::Now() < end) {
    AskForRoom(my_team_action);
    co_await Until([&network] { return !network.IsNotworkProcessing(); });
    // The flag is tested again because the answer may just have set it; a found room then isn't
    // kept waiting another second.
    if (!isFound_) co_await RealSeconds(1);
  }
  if (!isFound_) co_return CloseSession();
  co_await Connect();
}

// Sends one question and returns; the answer sets isFound_, which the loop in OnQuickMatch
// watches. A finished answer without an address means that there is no room yet, so nothing
// changes and the loop asks again.
void TeamMatchCombatProxy::AskForRoom(const TeamAction& my_team_action) {
  const RequestFailed failed = ShowFailure([self = Ref(this)] {
    if (self) self->CloseSession();
  });
  // The action and the failure handler are captured by copy, because the answer may come after
  // this call and its reference parameter are gone.
  const auto received = [=, this](bool isDone, std::int64_t room, const std::string& address, eTeamType team) {
    if (!isDone) return failed(Code::FAILURE, nullptr);
    if (address.empty()) return;
    isFound_ = true;
    room_index = room;
    SetGameChannelRoom(address);
    // The team is told here, before OnQuickMatch goes on to connect.
    my_team_action(team);
  };
  Requests<MatchRequests>().RequestArenaTeamMatchGameStartAsync({this, received}, failed);
}

// ---- A party raid

void LowRaidSessionProxy::JoinRoom(const Den& tbl_MonsterDen, std::int64_t channelRoomIndex,
                                   std::string channelRoomProxy) {
  den_ = tbl_MonsterDen;
  room_index = channelRoomIndex;
  SetGameChannelRoom(std::move(channelRoomProxy));
  // A new party can be left again: without this, LeavePage would do nothing and CloseSession
  // wouldn't lead to the dungeons.
  hasLeft_ = false;
  Run(OnJoinRoom(true), AfterFailure::Close);
}

// Connects only if no channel proxy is held; otherwise the room is merely asked again for the
// state of the join.
void LowRaidSessionProxy::JoinAgain() { Run(OnJoinRoom(!GameChannelRoomPrx()), AfterFailure::Close); }

Task LowRaidSessionProxy::OnJoinRoom(bool connects) {
  if (connects) co_await Connect();
  HoldEvents();
  const auto joined = co_await RepeatRoomCall<Room::RequestChannelJoinCompleted>({});
  // Set before the page is told, so that IsOpenRoom is already right inside OnJoinComplete.
  isOpen_ = joined.out_room_openflag;
  TellFirst("OnJoinComplete", &RoomEvents::OnJoinComplete, room_index, joined.out_owner_uid, joined.out_monster,
            joined.out_exists_players);
}

// A request made while another runs is dropped, not queued: a second touch on the ready button
// before the first is answered has no effect.
void LowRaidSessionProxy::Ask(Task request) {
  if (asking_.IsRunning()) return;
  asking_ = Run(std::move(request), AfterFailure::GoOn);
}

void LowRaidSessionProxy::Ready(std::int64_t uid, bool isready) { Ask(OnReady(uid, isready)); }
void LowRaidSessionProxy::RequestRoomPublic() { Ask(OnRequestRoomPublic()); }
void LowRaidSessionProxy::RequestGameStart() { Ask(OnRequestGameStart()); }

Task LowRaidSessionProxy::OnReady(std::int64_t uid, bool isready) {
  // The room gets only the flag; the uid is for the page, which hears of the change once the call
  // has come back.
  co_await RepeatRoomCall<Room::Ready>({isready});
  Tell("OnReadyCallback", &RoomEvents::OnReadyCallback, uid, isready);
}
Task LowRaidSessionProxy::OnRequestRoomPublic() {
  co_await RepeatRoomCall<Room::RaidRoomOpenFlagChange>({});
  isOpen_ = true;
}
Task LowRaidSessionProxy::OnRequestGameStart() { co_await RepeatRoomCall<Room::RequestGameStart>({}); }

void LowRaidSessionProxy::MultyPlayGameInvite(std::int64_t uid, const std::string& nickname,
                                              Callback<Code, const std::string&> result) {
  // Doesn't pass through Ask, so an invitation can go out while another request runs. The nickname
  // is copied for the later answer.
  InviteUserAsync(uid, {this, [=](Code code) { result(code, nickname); }});
}

void LowRaidSessionProxy::LeavePage() {
  // Only the first call sends the request. It is bound to the global scene object and uses nothing
  // of this session, which may end before the network is free.
  if (std::exchange(hasLeft_, true)) return;
  Global::NetworkManager()->WhenFree(
      {Global::SceneObject(), [] { Requests<PartyRaidRequests>().RequestMonsterAssaultDenPartyLeave(); }});
}

void LowRaidSessionProxy::CloseSession() {
  EndSession();
  // After LeavePage the page stays as it is, so whoever leaves by himself must call that before
  // the session is closed.
  if (!hasLeft_) Global::Screens().GoToPage("DungeonPage", DungeonData{DungeonContents::LowRaid});
}
