#pragma once
#include "network/RequestTypes.h"

namespace GameSlice {
struct waveMonsterAi;
enum class eGameResult : std::int32_t;
}  // namespace GameSlice

namespace TBL::AiMonsterInfoTable {
struct AiInfo;
struct BattlePhaseInfo;
struct PhasePatternInfo;
}  // namespace TBL::AiMonsterInfoTable

// The rows that the game server sent for a battle's monsters, in its order: where several have an id, the first counts.
struct MonsterAi {
  template <class Row>
  using Rows = std::vector<std::shared_ptr<const Row>>;
  Rows<TBL::AiMonsterInfoTable::AiInfo> ListMobAiInfo;
  Rows<TBL::AiMonsterInfoTable::BattlePhaseInfo> ListMobBattlePhaseInfo;
  Rows<TBL::AiMonsterInfoTable::PhasePatternInfo> ListMobPhasePatternInfo;

  // Both throw DataError where the data can't be unpacked, and leave the rows as they were.
  void AddMonsterAi(const GameSlice::waveMonsterAi* sent);
  void ReplaceMonsterAi(const GameSlice::waveMonsterAi* sent);
  void ClearMonsterAi() { *this = {}; }
};

// What the game server is told of a battle at its end.
struct BattleOutcome {
  GameSlice::eGameResult GameResult{};
  int ClearPoint = 0;          // the grade, 0 to 3
  int InfiniteDungeon_ID = 0;  // the floor of the mine; 0 elsewhere
  bool IsInvasion = false;     // of that floor
};

// What battles and the requests about them tell each other.
struct BattleData : MonsterAi {
  Callback<BattleOutcome&> DescribeOutcome;  // filled in by the present battle

  BattleOutcome Outcome() const {
    BattleOutcome outcome;
    DescribeOutcome(outcome);
    return outcome;
  }
};
