#pragma once
#include "base/List.h"

#include <cstdint>
#include <memory>

namespace Database::game {
struct GameTables;
}
namespace GameSlice {
struct RewardListItem;
struct TicketRewardItem;
}  // namespace GameSlice
namespace TBL::HuntTable {
struct MonsterHunt;
}

// What a battle has brought, for the screens that show it. The requests that settle battles fill this in.
struct BattleResultData {
  std::shared_ptr<const TBL::HuntTable::MonsterHunt> Tbl_MonsterHunt;
  std::shared_ptr<Database::game::GameTables> before_GameTables;  // the player's state before the battle

  List<std::int32_t> dropitemids;
  List<std::int32_t> classitemids;
  List<std::int32_t> huntMissionList;                                 // those that it has completed
  List<std::shared_ptr<GameSlice::TicketRewardItem>> rewardItemInfo;  // of each turn that was bought with a ticket
  List<std::shared_ptr<GameSlice::RewardListItem>> rewardList;
  int resultGold = 0;
  int resultExp = 0;
  int huntRankScore = 0;
  bool isEventDrop = false;

  // Of a dual match.
  int previousRank = -1;
  int addArenaPoint = 0;
  int addScore = 0;
};
