#pragma once
#include <cstdint>

namespace ChannelSlice {
enum class eMultiPlayType : std::int32_t;
}
namespace TBL::HuntTable {
struct MonsterHunt;
}

enum class IngameBattleType : std::int32_t {
  None = 0,
  SingleNormal = 1,
  SingleHard = 2,
  HuntMission = 3,
  ArenaChellange_1st = 4,
  ArenaChellange_2nd = 5,
  ArenaChellange_3th = 6,
  ArenaDualMatch = 7,
  ArenaTeamMatch = 8,
  GuildCompetition = 9,
  InfinityDungeon = 10,
  DailyDungeon = 11,
  LowRaid = 12,
  GuildAdvancedRaid = 13,
  GuildGeneralRaid = 14,
  Tutorial = 15,
  CompanionBattle = 16
};

// What the rules ask of a battle's mode. How it is settled and where it leads stands beside its page
// (`screens/battle/end/BattleSettlement.cpp`).
struct BattleMode {
  IngameBattleType type;
  enum : std::uint8_t { One, Allied, Rivals } players = One;  // Rivals count down to their fight
  ChannelSlice::eMultiPlayType room{};                        // in which several players meet
  enum : std::uint8_t {
    Group,       // those whom the player takes to all hunts
    Challenge,   // those who are left of the challenge's party
    Companions,  // they fight alone, against another player's
    Nobody
  } allies = Group;
  bool isStage = false;        // of the campaign, which gives stars
  bool hasItems = true;        // for the player to use
  bool hasRevival = false;     // is offered to who has died
  bool isBossOfGuild = false;  // goes on with the health that the guild has left it
  bool showsTimeLeft = false;  // in place of the time that has passed
};

const BattleMode& ModeOf(IngameBattleType type);
// As what kind of battle a stage is played.
IngameBattleType BattleTypeOf(const TBL::HuntTable::MonsterHunt& stage);
