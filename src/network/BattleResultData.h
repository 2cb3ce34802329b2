#pragma once
#include "base/List.h"
#include "base/Value.h"

#include <cstdint>
#include <memory>

enum class IngameBattleType : std::int32_t;

namespace Database::game {
struct GameTables;
}
namespace GameSlice {
struct CompanionBattleResultInfo;
struct DisplayGameTables;
struct RaidBattleResultInfo;
struct RewardListItem;
struct TicketRewardItem;
enum class eGameResult : std::int32_t;
}  // namespace GameSlice
namespace TBL {
namespace HuntTable {
struct MonsterHunt;
}
namespace MonsterAssaultTable {
struct DailyDungeon;
struct InfiniteDungeon;
struct MonsterDen;
}  // namespace MonsterAssaultTable
}  // namespace TBL

// How a battle ended and what it has brought. The battle's page makes it, the requests that settle battles fill it in,
// and the screens after the battle read it: by then nothing else knows which battle it was.
struct BattleResultData {
  IngameBattleType BattleType{};
  GameSlice::eGameResult GameResult{1};                                // won
  float BattleElapsedTime = 0;                                         // seconds
  List<std::shared_ptr<GameSlice::DisplayGameTables>> MatchedPalyers;  // who was in the room when it began

  // Which battle it was; the others are none.
  std::shared_ptr<const TBL::HuntTable::MonsterHunt> Tbl_MonsterHunt;
  std::shared_ptr<const TBL::MonsterAssaultTable::InfiniteDungeon> tbl_InfiniteDungeon;
  std::shared_ptr<const TBL::MonsterAssaultTable::DailyDungeon> tbl_DailyDungeon;
  std::shared_ptr<const TBL::MonsterAssaultTable::MonsterDen> tbl_MonsterDen;
  bool infinity_isInvasion = false;
  std::shared_ptr<Database::game::GameTables> before_GameTables;  // the player's state before the battle

  List<std::int32_t> dropitemids;
  List<std::int32_t> classitemids;
  List<std::int32_t> huntMissionList;                                 // those that it has completed
  List<std::shared_ptr<GameSlice::TicketRewardItem>> rewardItemInfo;  // of each turn that was bought with a ticket
  List<std::shared_ptr<GameSlice::RewardListItem>> rewardList;
  List<std::shared_ptr<GameSlice::RaidBattleResultInfo>> raid_battle_result_list;  // of each player of a party raid
  int resultGold = 0;
  int resultExp = 0;
  int huntRankScore = 0;
  bool isEventDrop = false;

  // Of a dual match.
  int previousRank = -1;
  int addArenaPoint = 0;
  int addScore = 0;

  // Of a companion battle.
  int _killCount = 0;
  std::shared_ptr<GameSlice::CompanionBattleResultInfo> resultInfo;

  void Init() { *this = {}; }  // for the next battle
};

// What a screen after the battle was opened with: null where that is something else.
inline std::shared_ptr<BattleResultData> ResultIn(const Value& data) {
  const auto* const result = data.Get<std::shared_ptr<BattleResultData>>();
  return result ? *result : nullptr;
}
