#include "screens/rooms/RoomSessions.h"

#include "multiplayer/RepeatRoomCall.h"
#include "network/requests/PartyRaidRequests.h"
#include "protocol/BattleRoom.h"
#include "ui/data/DungeonData.h"

namespace Room = ChannelSlice::GameChannelRoom;
using Code = GameSlice::eErrorCode;

// ---- A dual match

void DualMatchCombatProxy::QuickJoin(std::int64_t channelRoomIndex, std::string channelRoomProxy) {
  room_index = channelRoomIndex;
  SetGameChannelRoom(std::move(channelRoomProxy));
  Global::Screens().ShowWaiting(true);
  Run(OnQuickJoin(), AfterFailure::Close);
}

Task DualMatchCombatProxy::OnQuickJoin() {
  co_await Connect();
  const auto joined = co_await RepeatRoomCall<Room::RequestChannelJoinCompleted>({});
  Global::Screens().ShowWaiting(false);
  Tell("OnJoinCompleteForQuickJoin", &RoomEvents::OnJoinCompleteForQuickJoin, room_index, joined.out_owner_uid,
       joined.out_monster, joined.out_exists_players);
}

void DualMatchCombatProxy::CloseSession() {
  EndSession();
  Global::Screens().GoToPage("ArenaPage", {});
}

// ---- A party raid

void LowRaidSessionProxy::JoinRoom(const Den& tbl_MonsterDen, std::int64_t channelRoomIndex,
                                   std::string channelRoomProxy) {
  den_ = tbl_MonsterDen;
  room_index = channelRoomIndex;
  SetGameChannelRoom(std::move(channelRoomProxy));
  Run(OnJoinRoom(), AfterFailure::Close);
}

Task LowRaidSessionProxy::OnJoinRoom() {
  if (!GameChannelRoomPrx()) co_await Connect();
  const auto joined = co_await RepeatRoomCall<Room::RequestChannelJoinCompleted>({});
  isOpen_ = joined.out_room_openflag;
  Tell("OnJoinComplete", &RoomEvents::OnJoinComplete, room_index, joined.out_owner_uid, joined.out_monster,
       joined.out_exists_players);
}

void LowRaidSessionProxy::Ask(Task request) {
  if (asking_.IsRunning()) return;
  asking_ = Run(std::move(request), AfterFailure::GoOn);
}

void LowRaidSessionProxy::Ready(std::int64_t uid, bool isready) { Ask(OnReady(uid, isready)); }
void LowRaidSessionProxy::RequestRoomPublic() { Ask(OnRequestRoomPublic()); }
void LowRaidSessionProxy::RequestGameStart() { Ask(OnRequestGameStart()); }

Task LowRaidSessionProxy::OnReady(std::int64_t uid, bool isready) {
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
  InviteUserAsync(uid, {this, [=](Code code) { result(code, nickname); }});
}

void LowRaidSessionProxy::LeavePage() {
  if (!std::exchange(hasLeft_, true)) Requests<PartyRaidRequests>().RequestMonsterAssaultDenPartyLeave();
}

void LowRaidSessionProxy::CloseSession() {
  EndSession();
  if (!hasLeft_) Global::Screens().GoToPage("DungeonPage", DungeonData{DungeonContents::LowRaid});
}
