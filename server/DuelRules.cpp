/*
 * Handles the messages of a duel between two players: start, repeated asking for an opponent,
 * cancelling and the end. Starting and asking again both go through Seek, which charges an entry
 * once for each new battle; ForgetUnfought returns it when that battle never began, and Settle
 * pays out and counts the result. What ties them together is `game_aoid` in the player's table,
 * the name of the battle that his entry was used for.
 */
#include "protocol/Arena.h"
#include "protocol/GameServer.h"
#include "protocol/Matches.h"
#include "server/BattleRooms.h"
#include "server/Battles.h"
#include "server/Rivals.h"
#include "server/Rules.h"
#include "tables/PvPTable.h"

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using GameSlice::eGameResult;
using TBL::PvPTable::LeagueInfo;

static constexpr auto kDuel = GameSlice::eContentType::CONTENT_ARENA_DUAL_MATCH;
static constexpr std::string_view kEntries = "DuelMatch_EntryCount";

// The entry for a duel that never began is his again.
static void ForgetUnfought(Player& player) {
  const BattleRooms& battles = player.Others().Battles();
  const BattleRoom* const room = battles.RoomOf(player.tables.uid);
  const bool mayBegin = room && !room->den && !room->IsOver();
  std::string& game = player.tables.m_t_arena_dual_match->game_aoid;
  // The entry stays used in three cases: no battle is noted, his room may still begin one, or
  // there is a result and so it was fought.
  if (game.empty() || mayBegin || battles.ResultOf(player.tables.uid)) return;
  // With the name gone, another call stops at the check above, so an entry is given back only
  // once.
  game.clear();
  player.GiveBackEntry(kDuel);
}

// Two who want to fight meet in a room of their own. Each knows only his own way there.
static std::shared_ptr<GameSlice::DualmatchChannelInfo> Seek(Player& player) {
  const std::int64_t uid = player.tables.uid;
  BattleRooms& battles = player.Others().Battles();
  const BattleRoom* const room = battles.SeekOpponent(uid);
  // Without a room nothing is charged and the answer carries no opponent.
  if (!room) return nullptr;
  Database::game::t_arena_dual_match& duel = *player.tables.m_t_arena_dual_match;
  // Asking again in the same room finds the same name and costs nothing; only a different battle
  // takes an entry.
  if (std::string game = room->BattleName(); duel.game_aoid != game) {
    // Comes before the name is noted: should it throw, the new battle isn't taken for a paid one.
    player.UseEntry(kDuel, kEntries, Code::GAME_ROOM_ENTRY_LIMIT);
    duel.game_aoid = std::move(game);
    battles.ForgetResult(uid);  // of a battle that he has left
  }
  auto found = std::make_shared<GameSlice::DualmatchChannelInfo>();
  found->uid = uid;
  found->room_index = room->index;
  found->room_proxy = player.Others().AddressOf(uid, "battle");
  found->table = room->OpponentOf(uid);
  return found;
}

static void Settle(Player& player, const ArenaDualMatchGameEnd::In& in, ArenaDualMatchGameEnd::Out& out) {
  constexpr int kWon = 30, kLost = -20;
  Database::game::t_arena_dual_match& duel = *player.tables.m_t_arena_dual_match;
  // The result comes from here; of the client's message only the name of the battle is used.
  const BattleResult ended = EndBattle(player, duel.game_aoid, in.game_aoid, Code::GAME_ARENA_DUAL_MATCH_EMPTY);
  out.out_result = ended.result;
  out.out_giveup = ended.isGivenUp;
  const bool isWon = ended.result == eGameResult::GameResult_Win;
  const bool isLost = ended.result == eGameResult::GameResult_Lose;
  // A league of 0 counts as the first, so there is a row to look up.
  const LeagueInfo& league = player.data.Get<LeagueInfo>(std::max(duel.league, 1));
  // Whatever is neither a win nor a loss is treated as a draw, here and in the counts below.
  out.out_reward_point = isWon    ? league.Match_Win_RewardArenaPoint
                         : isLost ? league.Match_Lose_RewardArenaPoint
                                  : league.Match_Draw_RewardArenaPoint;
  player.Give(kArenaPointItem, out.out_reward_point);
  player.Give(kGoldItem, out.out_reward_point * player.Weight("DuelMatch_GoldPerArenaPoint"));  // medals buy nothing
  const int before = duel.score;
  // The score never falls below 0. The client is told the real change: losing at 10 leaves 0 and
  // reports -10, not -20.
  duel.score = std::max(0, before + (isWon ? kWon : isLost ? kLost : 0));
  out.out_score = duel.score - before;
  // A draw ends both series, that of wins and that of losses.
  duel.con_win_count = isWon ? duel.con_win_count + 1 : 0;
  duel.con_lose_count = isLost ? duel.con_lose_count + 1 : 0;
  // The choice yields the counter itself, so exactly one of the three goes up.
  ++(isWon ? duel.accum_win_count : isLost ? duel.accum_lose_count : duel.accum_draw_count);
  out.out_rank = duel.rank;
  player.CountDuty(GameSlice::eDutiesType::DUTIES_CLEAR_ARENA_CHALLENGE);  // missions ask for any fight in the arena
  player.CountDuty(GameSlice::eDutiesType::DUTIES_TAKE_PART_DUAL_MATCH);
  if (isWon) player.CountDuty(GameSlice::eDutiesType::DUTIES_WIN_DUAL_MATCH);
}

// No screen leads to these.
static constexpr auto Refuse = [](Player&, const auto&, auto&) { throw Refusal{Code::FAILURE}; };

const AddRules rules{
    On<ArenaDualMatchGameStart>([](Player& player, const auto&, auto& out) {
      // Must come before the check for entries, since an entry that is given back here may be the
      // one that he needs now.
      ForgetUnfought(player);
      // Or an opponent would wait in vain.
      const bool isAskedAgain = player.Others().Battles().RoomOf(player.tables.uid) != nullptr;
      // Whoever is still in a room may have used his last entry for it, so he isn't turned away
      // for having none.
      if (!isAskedAgain && !player.HasEntry(kDuel, kEntries)) throw Refusal{Code::GAME_ROOM_ENTRY_LIMIT};
      out.out_match_time_avg = 5;
      out.out_info = Seek(player);
    }),
    On<ArenaDualMatchMatchupdate>([](Player& player, const auto&, auto& out) { out.out_info = Seek(player); }),
    On<ArenaDualMatchGameCancel>([](Player& player, const auto&, auto&) {
      // Must come first: as long as he is in a room that may still begin, ForgetUnfought keeps the
      // entry.
      player.Others().Battles().StopSeeking(player.tables.uid);
      ForgetUnfought(player);
    }),
    On<ArenaDualMatchGameEnd>(Settle), On<ArenaTeamMatchGameStart>(Refuse)};
