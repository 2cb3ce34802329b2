#pragma once
#include "tables/ArenaChallengeTable.h"
#include "tables/MonsterAssaultTable.h"
#include "tables/PvPTable.h"

#include <string>
#include <vector>

namespace GameSlice {
enum class eDualmatch_League : std::int32_t;
}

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

// The player's standing in the duels: the rank that the server told last, and what his record says now.
struct DualMatchForUI {
  int ServerReceivedMyRank = 0;

  static bool IsFirstTime();
  static int GetMyRank();
  static int GetMyScore();
  struct Record {
    int won, drawn, lost;
  };
  static Record GetMyBattleScore();
  static int GetStreakWin();
  static GameSlice::eDualmatch_League GetMyLeague();

  static TBL::PvPTable::LeagueInfo::Handle CalcLeagueInfoRecord(GameSlice::eDualmatch_League league);
  // In a ring from bronze to platinum.
  static GameSlice::eDualmatch_League GetPrevLeague(GameSlice::eDualmatch_League current);
  static GameSlice::eDualmatch_League GetNextLeague(GameSlice::eDualmatch_League current);
};

// The challenge that the player is in: its level, and how far he has come.
struct MonsterChallengeForUI {
  static constexpr int _kMaxRoundCount = 5;
  enum class eRoundsState { Ready = 0, Fail = 1, AllClear = 2 };

  TBL::ArenaChallengeTable::ArenaChallenge::Handle ChallengeRecord;  // none before a level was chosen
  eRoundsState RoundState = eRoundsState::Ready;
  int CurrentRound = 0;  // from 0 on

  void SetChallengeRecordByLevel(int playerLevel);  // a level that the tables lack changes nothing
  void UpdateRoundsInfo();                          // as the player's record tells

  static bool IsProceedChallenge();
  static int GetProceedDifficulty();
  static bool CalcHaveParty();  // also one in which nobody can fight any more
  static std::vector<int> CalcPartyCompanionIDListExceptDeath();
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
