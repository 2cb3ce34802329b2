#pragma once

// Rows that the client and the server know by their ids.

// The items that stand for what isn't kept as an item, such as money and counters.
inline constexpr int kGoldItem = 100, kCashItem = 110, kStaminaItem = 120, kExpItem = 130, kArenaPointItem = 131,
                     kFriendshipItem = 133;

// What opens as the player advances, by the rows of the contents table.
namespace Contents {
enum : int {
  Campaign = 1001,
  HardMode = 1002,
  Exploration = 1003,
  Requests = 1004,
  Rank = 1005,
  DailyDungeon = 1006,
  MineAttack = 1007,
  PartyRaid = 1008,
  Challenge = 1009,
  Duel = 1010,
  Smithy = 1012,
  CompanionLeague = 1031
};
}
