#pragma once
#include "base/List.h"
#include "multiplayer/RoomConnection.h"
#include "network/NetworkGameSessionProxy.h"

#include <exception>

namespace GameSlice {
struct CompanionInfo;
struct DisplayGameTables;
struct GuildRaidRoomInfo;
struct MonsterDenRoomInfo;
struct MultiPlayerInfo;
struct raidMonster;
enum class eGameResult : std::int32_t;
enum class eErrorCode : std::int32_t;
}  // namespace GameSlice

using RoomPlayers = Dictionary<std::int32_t, std::shared_ptr<GameSlice::DisplayGameTables>>;  // by scene id
using RoomMonsters = List<std::shared_ptr<GameSlice::raidMonster>>;

// What a battle's room tells the page where its players wait.
class RoomEvents {
 public:
  virtual ~RoomEvents() = default;

  virtual void OnJoinCallback(const std::shared_ptr<GameSlice::DisplayGameTables>& /*player*/) {}
  virtual void OnReadyCallback(std::int64_t /*player_uid*/, bool /*isready*/) {}
  virtual void OnChannelLeaveCallback(std::int64_t /*room_index*/, std::int64_t /*player_uid*/,
                                      const std::string& /*player_name*/, int /*network_scene_id*/) {}
  virtual void OnRoomExitCallback(std::int64_t /*room_index*/, std::int64_t /*player_uid*/, int /*network_scene_id*/) {}
  virtual void OnChangeOwnerCallback(std::int64_t /*Owner_uid*/) {}
  virtual void OnGameRoomInfoChangedCallback(const std::shared_ptr<GameSlice::MonsterDenRoomInfo>& /*gameRoomInfo*/) {}
  virtual void OnGuildRaidGameRoomInfoChangedCallback(
      const std::shared_ptr<GameSlice::GuildRaidRoomInfo>& /*guildRaidRoomInfo*/,
      const Dictionary<std::int64_t, std::int32_t>& /*uid_network_scene_id_map*/) {}
  virtual void OnChangeSlotCallback(const List<std::shared_ptr<GameSlice::DisplayGameTables>>& /*displayGameTables*/,
                                    const List<std::int32_t>& /*empty_slots*/) {}
  virtual void OnSetCompanionCallback(std::int64_t /*player_uid*/,
                                      const std::shared_ptr<GameSlice::CompanionInfo>& /*companion_info*/) {}
  virtual void OnUnsetCompanionCallback(std::int64_t /*player_uid*/, int /*companion_id*/) {}
  virtual void OnJoinComplete(std::int64_t /*room_index*/, std::int64_t /*owner_uid*/,
                              const RoomMonsters& /*monsterInfoList*/, const RoomPlayers& /*players*/) {}
  virtual void OnJoinCompleteForQuickJoin(std::int64_t /*room_index*/, std::int64_t /*owner_uid*/,
                                          const RoomMonsters& /*monsterInfoList*/, const RoomPlayers& /*players*/) {}
  virtual void OnStartLoadingCallback(int /*host_network_scene_id*/,
                                      const List<std::shared_ptr<GameSlice::MultiPlayerInfo>>& /*charactersHPList*/) {}
  virtual void OnChangeGameTable(std::int64_t /*room_index*/,
                                 const std::shared_ptr<GameSlice::DisplayGameTables>& /*player_info*/) {}
  virtual void OnRoomOpenState(bool /*room_openstate*/) {}
};

// The client's place in a battle's room, from the waiting room to the end of the battle. There is one at a time, and
// the network manager makes it. A connection that breaks comes back by itself; meanwhile nothing is decided here.
class RoomSession : public NetworkGameSessionProxy {
 public:
  std::int64_t room_index = -1;

  void SetGameChannelRoom(std::string address) {
    address_ = std::move(address);
    hasBegun_ = false;
  }
  Rpc::ObjectPrx GameChannelRoomPrx() const override { return connection_.Room(); }
  // Whether a lost connection is sought again.
  void SetSessionLive(bool islive) { isLive_ = islive; }

  // One page at a time hears of the room.
  void ConnectActionHandler(const Ref<RoomEvents>& page) { page_ = page; }
  void ClearActionHandler() { page_ = nullptr; }
  // Calls the page. What it throws ends there.
  template <class... Parameters, class... Arguments>
  void Tell(std::string_view event, void (RoomEvents::*handler)(Parameters...), const Arguments&... arguments) {
    Tell(event, [=](RoomEvents& page) { (page.*handler)(arguments...); });
  }
  void Tell(std::string_view event, const std::function<void(RoomEvents&)>& tell);

  void EndSession() override;  // with its battle
  void CloseSession() override { EndSession(); }
  void RequestGiveup() override;
  virtual void JoinAgain() {}  // the same room, whose players wait
  void InviteUserAsync(std::int64_t uid, Callback<GameSlice::eErrorCode> received);
  // The room has decided. A battle that hasn't begun yet ends as soon as it has.
  void OnGameEndCallBack(GameSlice::eGameResult result);

  void OnDestroyed() override;
  void Update() override;

 protected:
  // Throws where the room can't be reached.
  Task Connect();
  // Runs a routine that belongs to this session. Why it fails is shown; then the session may have no use any more.
  enum class AfterFailure { GoOn, Close };
  Task Run(Task routine, AfterFailure after);
  // Who joins hears first who is there, and then what has happened since he asked.
  void HoldEvents() { areEventsHeld_ = true; }
  template <class Handler, class... Arguments>
  void TellFirst(std::string_view event, Handler handler, const Arguments&... arguments) {
    areEventsHeld_ = false;
    Tell(event, handler, arguments...);
    for (const auto& [name, tell] : std::exchange(heldEvents_, {})) Tell(name, tell);
  }

 private:
  Task Guard(Task routine, AfterFailure after);
  void ReconnectGameChannel();
  Task Reconnect();
  Task GiveUp();
  Task Invite(std::int64_t uid, Callback<GameSlice::eErrorCode> received);
  static void SetDeciding(bool isDeciding);

  std::string address_;  // secret
  bool isLive_ = true, isCutOff_ = false;
  Ref<RoomEvents> page_;
  bool areEventsHeld_ = false;
  std::vector<std::pair<std::string, std::function<void(RoomEvents&)>>> heldEvents_;
  bool hasBegun_ = false;  // the present battle: its room may tell so twice
  std::optional<GameSlice::eGameResult> result_;
  Task reconnecting_;
  RoomConnection connection_{kBattleRoom, *this, [this](Servant& pushes) { BindBattlePushes(pushes, *this); }};

  static void BindBattlePushes(Servant& pushes, RoomSession& session);
};
