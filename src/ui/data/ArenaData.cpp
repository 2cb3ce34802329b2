/*
 * Answers what the arena's screens ask about the player's duels and challenge from the records in
 * the game data table, which must be loaded before any call that reads them. The static functions
 * read the record afresh each time. The challenge's row, round and state are kept in the object
 * instead, so UpdateRoundsInfo has to run again after the record has changed.
 */
#include "ui/data/ArenaData.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Arena.h"
#include "protocol/Companions.h"
#include "protocol/Matches.h"
#include "protocol/PlayerState.h"

using Database::game::t_arena_dual_match;
using GameSlice::eDualmatch_League;

namespace GeneralClassForUI {

// ---- Duels

static const t_arena_dual_match& Duels() { return *Global::DataManager()->GameDataTable()->m_t_arena_dual_match; }

// Draws count too: a single one is enough to end the first time.
bool DualMatchForUI::IsFirstTime() {
  return Duels().accum_win_count + Duels().accum_draw_count + Duels().accum_lose_count < 1;
}
int DualMatchForUI::GetMyRank() { return Duels().rank; }
int DualMatchForUI::GetMyScore() { return Duels().score; }
DualMatchForUI::Record DualMatchForUI::GetMyBattleScore() {
  return {Duels().accum_win_count, Duels().accum_draw_count, Duels().accum_lose_count};
}
int DualMatchForUI::GetStreakWin() { return Duels().con_win_count; }
eDualmatch_League DualMatchForUI::GetMyLeague() { return static_cast<eDualmatch_League>(Duels().league); }

TBL::PvPTable::LeagueInfo::Handle DualMatchForUI::CalcLeagueInfoRecord(eDualmatch_League league) {
  return TBL::PvPTable::LeagueInfo::Find(static_cast<int>(league));
}

// Steps by the enumeration's number, which relies on the leagues having consecutive values. The
// comparison also catches values below bronze and sends them to platinum.
eDualmatch_League DualMatchForUI::GetPrevLeague(eDualmatch_League current) {
  using enum eDualmatch_League;
  return current <= eDualmatch_League_bronze ? eDualmatch_League_platinum
                                             : static_cast<eDualmatch_League>(static_cast<int>(current) - 1);
}
// The counterpart of GetPrevLeague: platinum, and whatever lies above it, leads back to bronze.
eDualmatch_League DualMatchForUI::GetNextLeague(eDualmatch_League current) {
  using enum eDualmatch_League;
  return current >= eDualmatch_League_platinum ? eDualmatch_League_bronze
                                               : static_cast<eDualmatch_League>(static_cast<int>(current) + 1);
}

// ---- The challenge

static const Database::game::t_arena_challenge& Run() {
  return *Global::DataManager()->GameDataTable()->m_t_arena_challenge;
}

void MonsterChallengeForUI::SetChallengeRecordByLevel(int playerLevel) {
  using TBL::ArenaChallengeTable::ArenaChallenge;
  const auto row = ArenaChallenge::FindIf([=](const ArenaChallenge& each) { return each.Player_LV == playerLevel; });
  if (row) ChallengeRecord = row;
}

// Reads the list of results up to the first lost round. Won, won, lost gives Fail with
// CurrentRound 2, the round that was lost; won, won gives Ready with 2, the round to come.
void MonsterChallengeForUI::UpdateRoundsInfo() {
  const auto& rounds = Run().round;
  const auto lost = std::ranges::find(rounds, false);
  // If no round was lost, the search ends at the end of the list and this is its whole length.
  const int played = static_cast<int>(lost - rounds.begin());
  if (lost != rounds.end()) {
    RoundState = eRoundsState::Fail;
    CurrentRound = played;
  } else {
    RoundState = played >= _kMaxRoundCount ? eRoundsState::AllClear : eRoundsState::Ready;
    // After five wins played is 5, but the rounds count from 0, so it is held at 4 and
    // CurrentRound stays a valid index.
    CurrentRound = std::min(played, _kMaxRoundCount - 1);
  }
}

// One entry in the list is enough, won or lost, so a failed challenge still counts as under way.
bool MonsterChallengeForUI::IsProceedChallenge() { return !Run().round.empty(); }
int MonsterChallengeForUI::GetProceedDifficulty() { return Run().difficulty_level; }

bool MonsterChallengeForUI::CalcHaveParty() {
  // Places in the list can be null and are passed over.
  return std::ranges::any_of(Run().companion_info, [](const auto& member) { return member && member->is_party; });
}

// Keeps the order of the record. Members without health or with an id of 0 or less are left out,
// so the result can be empty although CalcHaveParty says true.
std::vector<int> MonsterChallengeForUI::CalcPartyCompanionIDListExceptDeath() {
  std::vector<int> ids;
  for (const auto& member : Run().companion_info) {
    if (member && member->is_party && member->hp > 0 && member->character_id > 0) ids.push_back(member->character_id);
  }
  return ids;
}

}  // namespace GeneralClassForUI
