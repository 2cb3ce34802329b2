/*
 * Keeps one row of rules for each battle type and finds a row by the type's number. A check at
 * compile time ties the place of each row to its enum value, so that a lookup is a plain array
 * access. Hunt stages are mapped to one of the two single types.
 */
#include "battle/level/BattleModes.h"

#include "protocol/Room.h"
#include "tables/HuntTable.h"

#include <algorithm>

using enum IngameBattleType;
using enum ChannelSlice::eMultiPlayType;

namespace {

constexpr BattleMode modes[] = {
    {.type = None},
    {.type = SingleNormal, .isStage = true},
    {.type = SingleHard, .isStage = true},
    {.type = HuntMission, .isStage = true},
    {.type = ArenaChellange_1st, .allies = BattleMode::Challenge},
    {.type = ArenaChellange_2nd},
    {.type = ArenaChellange_3th},
    {.type = ArenaDualMatch,
     .players = BattleMode::Rivals,
     .room = MultiPlayType_Arena_DualMatch,
     .hasItems = false,
     .showsTimeLeft = true},
    {.type = ArenaTeamMatch, .players = BattleMode::Rivals, .room = MultiPlayType_Arena_TeamMatch},
    {.type = GuildCompetition, .players = BattleMode::Rivals},
    {.type = InfinityDungeon},
    {.type = DailyDungeon},
    {.type = LowRaid, .players = BattleMode::Allied, .room = MultiPlayType_General_Raid, .hasRevival = true},
    {.type = GuildAdvancedRaid,
     .players = BattleMode::Allied,
     .room = MultiPlayType_Guild_Advanced_Raid,
     .isBossOfGuild = true},
    {.type = GuildGeneralRaid,
     .players = BattleMode::Allied,
     .room = MultiPlayType_Guild_General_Raid,
     .isBossOfGuild = true},
    {.type = Tutorial, .allies = BattleMode::Nobody},
    {.type = CompanionBattle, .allies = BattleMode::Companions, .showsTimeLeft = true},
};

// A row in the wrong place stops the build: with InfinityDungeon and DailyDungeon swapped,
// modes[10].type would be 11 and not 10.
constexpr bool AreInOrder() {
  for (std::size_t i = 0; i < std::size(modes); ++i) {
    if (modes[i].type != static_cast<IngameBattleType>(i)) return false;
  }
  return true;
}
static_assert(AreInOrder());

}  // namespace

const BattleMode& ModeOf(IngameBattleType type) {
  // A negative type turns into a huge index here, so the one comparison below catches both ends of
  // the range and falls back to the row of None.
  const auto index = static_cast<std::size_t>(type);
  return modes[index < std::size(modes) ? index : 0];
}

// The two are the other way round than their names say, and count alike.
IngameBattleType BattleTypeOf(const TBL::HuntTable::MonsterHunt& stage) {
  return stage.Hunt_Type == 0 ? SingleHard : SingleNormal;
}
