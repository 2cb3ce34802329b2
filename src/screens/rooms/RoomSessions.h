#pragma once
#include "multiplayer/RoomSession.h"

namespace ChannelSlice {
enum class eTeamType : std::int32_t;
}
namespace TBL::MonsterAssaultTable {
struct MonsterDen;
}

// Its end leads to the arena.
class ArenaSession : public RoomSession {
 public:
  void CloseSession() override;
};

// The player's place in the room of a dual match, from the opponent to the result.
class DualMatchCombatProxy final : public ArenaSession {
 public:
  // The page that is bound hears `OnJoinCompleteForQuickJoin`.
  void QuickJoin(std::int64_t channelRoomIndex, std::string channelRoomProxy);

 private:
  Task OnQuickJoin();
};

// The player's place in the room of two teams.
class TeamMatchCombatProxy final : public ArenaSession {
 public:
  // Seeks a room, and goes there. The action hears the player's team.
  using TeamAction = Callback<ChannelSlice::eTeamType>;
  void QuickMatch(TeamAction my_team_action);

 private:
  Task OnQuickMatch(TeamAction my_team_action);
  void AskForRoom(const TeamAction& my_team_action);

  bool isFound_ = false;
};

// The player's place in the room of a party raid. It goes on over the battle, after which its players wait again. Its
// end leads to the dungeons, unless the player has left the party by himself.
class LowRaidSessionProxy final : public RoomSession {
 public:
  using Den = std::shared_ptr<const TBL::MonsterAssaultTable::MonsterDen>;

  // The page that is bound hears `OnJoinComplete`.
  void JoinRoom(const Den& tbl_MonsterDen, std::int64_t channelRoomIndex, std::string channelRoomProxy);
  void JoinAgain() override;
  std::int64_t GetChannelRoomIndex() const { return room_index; }
  const Den& GetLowRaidTable() const { return den_; }
  bool IsOpenRoom() const { return isOpen_; }
  void SetOpenRoom(bool isopen) { isOpen_ = isopen; }

  // One of these at a time.
  void Ready(std::int64_t uid, bool isready);
  void RequestRoomPublic();
  void RequestGameStart();
  void MultyPlayGameInvite(std::int64_t uid, const std::string& nickname,
                           Callback<GameSlice::eErrorCode, const std::string&> result);
  void LeavePage();  // leaves the party
  void CloseSession() override;

 private:
  Task OnJoinRoom(bool connects);
  Task OnReady(std::int64_t uid, bool isready);
  Task OnRequestRoomPublic();
  Task OnRequestGameStart();
  void Ask(Task request);

  Den den_;
  bool isOpen_ = false, hasLeft_ = false;
  Task asking_;
};
