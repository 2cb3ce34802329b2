#pragma once
#include "tables/ArenaChallengeTable.h"
#include "tables/MonsterAssaultTable.h"

#include <string>

// What the screens of duels, challenges and party raids are opened with, for whoever leads there.

// For "ArenaPage": the part to show.
enum class ArenaShortcut : std::int32_t {
  kDualMatch = 0,
  kMonsterChallenge = 1,
  kCompanionLeague = 2,
  kMonsterChallenge_Ready = 3,
  kMonsterChallenge_ReadyAfterRequestInfo = 4,
  kCompanionBattle_Ready = 5
};

namespace GeneralClassForUI {

// The player's standing in the duels.
struct DualMatchForUI {
  int ServerReceivedMyRank = 0;
};

// The challenge that the player is in: its level, and how far he has come.
struct MonsterChallengeForUI {
  enum class eRoundsState { Ready = 0, Fail = 1, AllClear = 2 };

  TBL::ArenaChallengeTable::ArenaChallenge::Handle ChallengeRecord;  // none before a level was chosen
  eRoundsState RoundState = eRoundsState::Ready;
  int CurrentRound = 0;  // from 0 on
};

}  // namespace GeneralClassForUI

// For "LowRaidRoomSettingPage": a den, and the room that the game server has made or found for it.
class LowRaidRoomSettingData {
 public:
  using MonsterDen = TBL::MonsterAssaultTable::MonsterDen;

  LowRaidRoomSettingData(MonsterDen::Handle tbl_MonsterDen, std::int64_t channelRoomIndex, std::string channelRoomProxy)
      : den_(std::move(tbl_MonsterDen)), roomIndex_(channelRoomIndex), roomProxy_(std::move(channelRoomProxy)) {}

  const MonsterDen::Handle& GetLowRaidTable() const { return den_; }
  std::int64_t GetChannelRoomIndex() const { return roomIndex_; }
  const std::string& GetChannelRoomProxy() const { return roomProxy_; }

 private:
  MonsterDen::Handle den_;
  std::int64_t roomIndex_;
  std::string roomProxy_;
};
