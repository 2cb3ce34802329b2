#pragma once
#include "server/Player.h"

inline constexpr std::int64_t kFirstRival = 1'000'000;  // far above the uids of accounts
constexpr bool IsRival(std::int64_t uid) { return uid >= kFirstRival; }

// The other players of the stand-in server. Nobody plays them: they stand in rankings, can be looked at, chat a little
// and take the place of who is missing in a battle.
struct Rival {
  std::int64_t uid;
  std::string name;
  int characterId, level;
  int campaignScore;
  int duelScore = 0;
};

// The best one first. Always the same ones.
std::vector<Rival> AllRivals(const GameData& data);

// Their state, as far as others see it.
std::shared_ptr<Database::game::GameTables> StateOf(const Rival& rival, const GameData& data);

// How strong somebody looks to others. Only clients know it exactly.
int PowerOf(const Database::game::GameTables& tables);  // without companions
int PowerOf(const Database::game::t_companion& companion);
