/*
 * Places the player among the rivals in duels, tells clients that standing and pays a league's
 * rewards by mail. Ranking builds the whole list anew from the rivals and the player's own record
 * each time, so no stored list has to be kept in step. Standing, ranking list and payment all
 * start from it and take leagues from LeagueOf, which keeps their answers consistent.
 */
#include "protocol/Arena.h"
#include "protocol/Characters.h"
#include "protocol/GameServer.h"
#include "protocol/MailTypes.h"
#include "server/Rivals.h"
#include "server/Rules.h"
#include "tables/PvPTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using TBL::PvPTable::LeagueInfo;

// The league in which so many points are.
static int LeagueOf(const GameData& data, int score) {
  // Rows may come in any order, since the highest League_ID whose start is reached wins. A score
  // below every start stays in league 1.
  int league = 1;
  for (const auto& row : data.All<LeagueInfo>()) {
    if (score >= row.LeagueStart_LeaguePoint) league = std::max(league, row.League_ID);
  }
  return league;
}

// All who fight duels, the best one first, and the player among them.
static std::vector<GameSlice::MatchRankInfo> Ranking(const Player& player) {
  std::vector<GameSlice::MatchRankInfo> all;
  for (const Rival& rival : AllRivals(player.data)) {
    GameSlice::MatchRankInfo& info = all.emplace_back();
    info.uid = rival.uid;
    info.nick_name = rival.name;
    info.character_id = rival.characterId;
    info.level = rival.level;
    info.score = rival.duelScore;
    // A rival's record is derived from the score in whole numbers: 1200 gives 30 wins and 45 - 15
    // = 30 losses.
    info.win_count = rival.duelScore / 40;
    info.lose_count = 45 - rival.duelScore / 80;
  }
  const t_arena_dual_match& own = *player.tables.m_t_arena_dual_match;
  all.push_back({.uid = player.tables.uid,
                 .score = own.score,
                 .nick_name = player.tables.nick_name,
                 .character_id = player.tables.m_t_character->character_id,
                 .level = player.tables.m_t_character->level,
                 .win_count = own.accum_win_count,
                 .draw_count = own.accum_draw_count,
                 .lose_count = own.accum_lose_count});
  // Stable, so equals keep their order: the player, added last, comes after rivals with the same
  // score. Even equals get different ranks.
  std::ranges::stable_sort(all, std::ranges::greater(), &GameSlice::MatchRankInfo::score);
  for (std::size_t i = 0; i < all.size(); ++i) {
    all[i].rank = static_cast<int>(i) + 1;
    all[i].league = LeagueOf(player.data, all[i].score);
  }
  return all;
}

static void TellStanding(Player& player, ArenaDualMatchInfo::Out& out) {
  t_arena_dual_match& own = *player.tables.m_t_arena_dual_match;
  const auto all = Ranking(player);
  own.league = LeagueOf(player.data, own.score);
  // Ranking has put the player's uid into the list, so the search finds an entry to read. The rank
  // counts all leagues together.
  own.rank = out.out_rank = std::ranges::find(all, player.tables.uid, &GameSlice::MatchRankInfo::uid)->rank;
  out.out_state = GameSlice::eMultiGameContentState::eMultiGameContentState_Open;
}

// All in a league are paid, and its first three more.
void Player::PayForDuels() {
  const t_arena_dual_match& own = *tables.m_t_arena_dual_match;
  // Without a single duel there is no mail, whatever the score.
  if (own.accum_win_count + own.accum_draw_count + own.accum_lose_count == 0) return;
  const LeagueInfo& league = data.Get<LeagueInfo>(LeagueOf(data, own.score));
  int gold = league.League_RewardGold, cash = league.League_RewardCash, points = league.League_RewardArenaPoint;
  auto all = Ranking(*this);
  // From here a position is a place within the league, while `rank` still counts all leagues: rank
  // 12 behind eleven players of higher leagues is place 0. The player isn't erased, since both
  // leagues come from the same score.
  std::erase_if(all, [&](const auto& info) { return info.league != league.League_ID; });
  const auto place = std::ranges::find(all, tables.uid, &GameSlice::MatchRankInfo::uid) - all.begin();
  // The gold list decides how many places are paid extra. The other two are read at the same
  // index, so they must be at least as long.
  if (const auto i = static_cast<std::size_t>(place); i < league.League_RankRewardGold.size()) {
    gold += league.League_RankRewardGold[i];
    cash += league.League_RankRewardCash[i];
    points += league.League_RankRewardArenaPoint[i];
  }
  SendMail(static_cast<int>(GameSlice::eMailBoxSenderType::RANK_REWARD_DUALMATCH),
           {{kGoldItem, gold}, {kCashItem, cash}, {kArenaPointItem, points}});
}

const AddRules rules{On<ArenaDualMatchInfo>([](Player& player, const auto&, auto& out) { TellStanding(player, out); }),
                     On<ArenaDualMatchRankingList2>([](Player& player, const auto& in, auto& out) {
                       // Ranks are given before the other leagues are dropped, so a lower league's
                       // list can begin with a rank such as 12.
                       auto all = Ranking(player);
                       std::erase_if(all, [&](const auto& info) { return info.league != in.league; });
                       out.match_info_list = std::move(all);
                     })};
