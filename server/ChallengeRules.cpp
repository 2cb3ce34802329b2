/*
 * Runs a challenge of up to five rounds that goes on in the player's record from call to call. A
 * start checks that the named round comes next, takes an entry for the first one and stores a
 * fresh run name; the end has to give that name back before result, health and rewards are booked.
 * The list of results is the shared state: its length says which round is next, and a lost round
 * ends the challenge. Asking for the state resets a finished one.
 */
#include "protocol/Arena.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/GameServer.h"
#include "server/Battles.h"
#include "server/ComeFar.h"
#include "server/Rules.h"
#include "tables/ArenaChallengeTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using TBL::ArenaChallengeTable::ArenaChallenge;
using TBL::ArenaChallengeTable::MonsterGroup;

static constexpr auto kTrial = GameSlice::eContentType::CONTENT_ARENA_SINGLE;
static constexpr std::size_t kRounds = 5;

// True, true, false is over after three rounds; true five times is over because the list is full.
static bool IsOver(const t_arena_challenge& challenge) {
  const bool isLost = std::ranges::find(challenge.round, false) != challenge.round.end();
  return isLost || challenge.round.size() >= kRounds;
}

static void SetParty(Player& player, const List<int>& ids) {
  auto& members = player.tables.m_t_arena_challenge->companion_info;
  for (const auto& companion : player.tables.m_t_companion_List) {
    // Companions without an entry get one with full health, 1. Those who have one keep it, so
    // changing the party heals nobody.
    if (!Find(members, &t_challenge_companion::character_id, companion->character_id)) {
      Add(members, &t_challenge_companion::character_id, companion->character_id).hp = 1;
    }
  }
  for (const auto& member : members) member->is_party = std::ranges::count(ids, member->character_id) > 0;
}

// Everybody is well again, and the first round comes next.
static void BeginAnew(t_arena_challenge& challenge) {
  challenge.round = {};
  challenge.game_aoid.clear();
  challenge.character_hp = 1;
  for (const auto& member : challenge.companion_info) member->hp = 1;
}

// The entry for a run that never began is his again, unless he has signed in anew since: then he may have fought.
static void ForgetUnfought(Player& player) {
  t_arena_challenge& challenge = *player.tables.m_t_arena_challenge;
  if (!challenge.round.empty() || challenge.game_aoid.empty()) return;
  challenge.game_aoid.clear();
  player.GiveBackEntry(kTrial);
}

static void TellChallenge(Player& player, bool isGivenUp) {
  t_arena_challenge& challenge = *player.tables.m_t_arena_challenge;
  // This comes before BeginAnew, which clears the name by which an unfought run is recognised.
  ForgetUnfought(player);
  if (isGivenUp || challenge.round.empty() || IsOver(challenge)) BeginAnew(challenge);
  if (!challenge.companion_info.empty()) return;
  const auto& party = player.tables.m_t_companion_hunt_group->selected_character_ids;
  SetParty(player, {std::vector<int>(party.begin(), party.end())});
}

// One of the waves that the group may field.
static int DrawWaves(Player& player, const MonsterGroup& group) {
  float left = player.random.Between(0.f, 1.f);
  int drawn = 0;
  for (std::size_t i = 0; i < group.WaveGroupID.size(); ++i) {
    if (group.WaveGroupID[i] <= 0 || group.Appear_Probability[i] <= 0) continue;
    drawn = group.WaveGroupID[i];
    // The draw goes down by each probability until it is below zero. With 0.3 and 0.7, a draw of
    // 0.5 leaves 0.2 and then -0.5, so the second wave is taken. If the sum falls short, the last
    // possible wave stands.
    if ((left -= group.Appear_Probability[i]) < 0) break;
  }
  return drawn;
}

static int StartRound(Player& player, const GameSlice::ArenaChallengeStartInfo& start) {
  t_arena_challenge& challenge = *player.tables.m_t_arena_challenge;
  const ArenaChallenge* const row = player.data.Find<ArenaChallenge>(start.challenge_id);
  if (!row) throw Refusal{Code::GAME_TABLE_NO_ARENA_CHALLENGE};
  if (row->Player_LV > player.tables.m_t_character->level) throw Refusal{Code::GAME_ARENA_CHALLENGE_NO_MIN_LEVEL};
  // Rounds count from 0: after two won ones, only 2 is accepted here.
  if (IsOver(challenge) || start.round != std::ssize(challenge.round)) throw Refusal{Code::GAME_ARENA_CHALLENGE_EMPTY};
  if (start.round == 0) {
    // A first round that is started again without an end gives its entry back before one is taken.
    ForgetUnfought(player);
    player.UseEntry(kTrial, "Arena_Challenge_EntryCount", Code::GAME_ARENA_CHALLENGE_NO_ENTRY_LIMIT);
    // The first round fixes the difficulty. Later ones may name another challenge, but of the same
    // difficulty.
    challenge.difficulty_level = row->Difficuty_Level;
  } else if (challenge.difficulty_level != row->Difficuty_Level) {
    throw Refusal{Code::GAME_ARENA_CHALLENGE_EMPTY};
  }
  challenge.challenge_id = start.challenge_id;
  // Each start replaces the name, so EndRound accepts the latest run only.
  challenge.game_aoid = NameOfGame(player);
  return DrawWaves(player, player.data.Get<MonsterGroup>(row->MonsterGroupID[challenge.round.size()]));
}

static void EndRound(Player& player, const GameSlice::ArenaChallengeEndInfo& end) {
  t_arena_challenge& challenge = *player.tables.m_t_arena_challenge;
  EndGame(challenge.game_aoid, end.game_aoid, Code::GAME_SINGLE_GAME_END_NO_AUTH);
  // Read before the result is added, so that it is the index of the round just fought, for the
  // rewards too.
  const std::size_t round = challenge.round.size();
  challenge.round.Items().push_back(end.result);
  challenge.character_hp = std::clamp(end.character_hp, 0.f, 1.f);
  for (const auto& health : end.companion_list) {
    if (!health) continue;
    t_challenge_companion* const member =
        Find(challenge.companion_info, &t_challenge_companion::character_id, health->id);
    if (member) member->hp = std::clamp(health->hp, 0.f, 1.f);
  }
  // A lost round still leaves its result and the health behind, but earns no duty and no reward.
  if (!end.result) return;
  player.CountDuty(GameSlice::eDutiesType::DUTIES_CLEAR_ARENA_CHALLENGE);
  const auto& row = player.data.Get<ArenaChallenge>(challenge.challenge_id);
  player.Give(kGoldItem, row.RewardGold[round]);
  player.Give(kCashItem, row.RewardCash[round]);
  player.Give(kArenaPointItem, row.RewardArenaPoint[round]);
  player.Give(row.RewardItem_ID[round], row.RewardItem_Quantity[round]);
}

const AddLateState late([](Player& player) { TellChallenge(player, false); });

const AddRules rules{
    On<ArenaGameChallengeInfo>([](Player& player, const auto& in, auto&) { TellChallenge(player, in.is_giveup); }),
    On<ArenaGameChallengeCompanionGroup>(
        [](Player& player, const auto& in, auto&) { SetParty(player, in.companion_ids); }),
    On<ArenaGameChallengeStart>([](Player& player, const auto& in, auto& out) {
      if (!in.start_info) throw Refusal{Code::GAME_ARENA_CHALLENGE_EMPTY};
      out.out_wave_group_id = StartRound(player, *in.start_info);
      out.out_waveMonsterAi = MonsterAi(player.data);
    }),
    On<ArenaGameChallengeEnd>([](Player& player, const auto& in, auto&) {
      if (!in.end_info) throw Refusal{Code::GAME_SINGLE_GAME_END_NO_AUTH};
      EndRound(player, *in.end_info);
    })};
