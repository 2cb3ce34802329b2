/*
 * Runs the league in which a player's companions fight parties built from table rows under the
 * names of rivals. The handlers at the end pass each request to a function that works on the
 * player's one t_companion_battle record. BeginDay renews that record once the day has changed and
 * draws opponents through FindOpponents. StartBattle takes a ticket and notes the fight, and
 * EndBattle accepts a result only after such a start. Standing works out score and rank afresh
 * from wins and draws whenever an answer needs them.
 */
#include "protocol/Arena.h"
#include "protocol/Battles.h"
#include "protocol/Companions.h"
#include "protocol/GameServer.h"
#include "protocol/Skills.h"
#include "server/Battles.h"
#include "server/Rivals.h"
#include "server/Rules.h"
#include "tables/CharacterTable.h"
#include "tables/CompanionBattle.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using namespace TBL::CompanionBattle;
using Code = GameSlice::eErrorCode;
using GameSlice::eGameResult;

static t_companion_battle& League(Player& player) { return *player.tables.m_t_companion_battle; }

// The bot's columns run in parallel, so one place picks the id, level and grades of the same
// companion.
static t_companion Companion(const Player& player, const CompanionBattleBot& bot, std::size_t place) {
  t_companion companion;
  companion.character_id = bot.CompanionBot_ID[place];
  companion.level = static_cast<std::int16_t>(bot.Companion_Lv[place]);
  companion.evolution_grade = static_cast<std::int16_t>(bot.EndEvolutionGrade[place]);
  companion.promotion_level = static_cast<std::int16_t>(bot.PromotionLv[place]);
  for (const int id : player.data.Get<TBL::CharacterTable::Character>(companion.character_id).Skill_Info) {
    if (id > 0) Add(companion.skill_list, &t_skill::skill_id, id).level = companion.level;
  }
  // Must stay last, as the power is reckoned from the companion as it stands, with level, grades
  // and skills filled in.
  companion.combat_point = PowerOf(companion);
  return companion;
}

// One for each party that the tables have, with the names of rivals. The stronger they are, the more honour they bring.
static void FindOpponents(Player& player) {
  constexpr int kNotFoughtYet = static_cast<int>(eGameResult::GameResult_None);
  constexpr int kPowerOfAMark = 500, kMarks = 3;
  std::vector<Rival> rivals = AllRivals(player.data);
  auto& opponents = League(player).battle_user_list;
  opponents = {};
  for (const auto& bot : player.data.All<CompanionBattleBot>()) {
    // With fewer rivals than parties in the table, the list just ends up shorter.
    if (rivals.empty()) return;
    const auto chosen = rivals.begin() + player.random.Between<std::ptrdiff_t>(0, std::ssize(rivals));
    t_companion_battle_user& opponent = Add(opponents, &t_companion_battle_user::uid, chosen->uid);
    opponent.nick_name = chosen->name;
    opponent.game_result = kNotFoughtYet;
    // A rival taken out can't be drawn twice, so no uid stands twice in the list. The iterator is
    // dead after this, so name and uid have to be read before.
    rivals.erase(chosen);
    for (std::size_t place = 0; place < bot.CompanionBot_ID.size(); ++place) {
      if (bot.CompanionBot_ID[place] <= 0) continue;
      const auto companion = std::make_shared<t_companion>(Companion(player, bot, place));
      opponent.combat_point += companion->combat_point;
      opponent.companion_list.Items().push_back(companion);
    }
    // Up to 1099 points bring 1 mark, 1100 to 1599 bring 2, and 1600 or more bring 3. For 1350 it
    // is 750 / 500 + 1 = 2.
    opponent.honor = std::clamp((opponent.combat_point - 600) / kPowerOfAMark + 1, 1, kMarks);
  }
}

// A defeat costs nothing: 3 wins, 2 draws and 4 defeats make 70.
static int ScoreOf(const t_companion_battle& league) { return std::max(0, 20 * league.win + 5 * league.draw); }

static std::shared_ptr<GameSlice::CompanionBattleResultInfo> Standing(Player& player, int honour = 0) {
  constexpr int kStep = 15;
  const int score = ScoreOf(League(player)), others = static_cast<int>(AllRivals(player.data).size());
  const auto info = std::make_shared<GameSlice::CompanionBattleResultInfo>();
  info->score = info->point = score;
  info->honor = honour;
  // Everybody starts in last place and climbs one for each full 15 points, but not past the first.
  // With 100 rivals and a score of 70 that is 101 - 4 = 97, and rank_per becomes 9700 / 101 = 96.
  info->ranking = std::max(1, others + 1 - score / kStep);
  info->rank_per = info->ranking * 100 / (others + 1);
  return info;
}

// Each day brings tickets and other opponents, and the count of honour begins anew. With each week its reward comes.
static void BeginDay(Player& player) {
  constexpr int kArenaMail = 1003;
  t_companion_battle& league = League(player);
  const DateTime now = player.now;
  // Days since the first of all, which was a Monday.
  const int today = static_cast<int>(now.Ticks() / TimeSpan::kTicksPerDay);
  // Minutes left until midnight, 360 at 18:00. It stands before the return below because it
  // changes with each call, not once a day.
  league.change_tick = (TimeSpan(TimeSpan::kTicksPerDay) - now.TimeOfDay()).Ticks() / TimeSpan::kTicksPerMinute;
  if (league.check_key == today) return;
  const bool hasFought = league.win + league.draw + league.lose > 0;
  // Days 0 to 6 are week 0, days 7 to 13 week 1, so the number changes on Mondays. check_key still
  // holds the day of the last renewal here and must not be overwritten earlier.
  if (hasFought && league.check_key / 7 != today / 7) {
    const double share = Standing(player)->rank_per;
    for (const auto& reward : player.data.All<WeeklyReward>()) {
      // The first row whose limit reaches the share wins, so the rows have to be in rising order
      // of Max_Group. A share of 96 passes over a limit of 50 and takes one of 100.
      if (share > reward.Max_Group) continue;
      std::vector<std::pair<int, int>> items;
      for (std::size_t i = 0; i < reward.Reward_IDS.size(); ++i) {
        if (reward.Reward_IDS[i] > 0) items.emplace_back(reward.Reward_IDS[i], reward.Reward_quantitys[i]);
      }
      player.SendMail(kArenaMail, items);
      break;
    }
  }
  league.check_key = today;
  league.ticket = player.Weight("CompanionBattle_MaxPossessCount");
  league.honor = 0;
  league.daily_reward = {};
  FindOpponents(player);
}

static void Check(Player& player) {
  BeginDay(player);
  t_companion_battle& league = League(player);
  const auto& party = league.selected_character_ids;
  if (std::ranges::any_of(party, [](int id) { return id > 0; })) return;
  // Without a party of its own the league borrows the one from the hunt. Since party refers to the
  // league's list, party[0] below is already the first of the borrowed one.
  league.selected_character_ids = player.tables.m_t_companion_hunt_group->selected_character_ids;
  league.reader_companion = party[0];
}

static void SetParty(Player& player, int leader, const List<int>& ids) {
  // Checked before anything changes, so a refusal leaves the old party and leader in place.
  if (std::ranges::count(ids, leader) == 0) throw Refusal{Code::GAME_COMPANION_NO_CHARACTER};
  player.ChooseParty(League(player).selected_character_ids, ids);
  League(player).reader_companion = leader;
}

static void StartBattle(Player& player, std::int64_t uid) {
  t_companion_battle& league = League(player);
  const auto& opponent =
      Get(league.battle_user_list, &t_companion_battle_user::uid, uid, Code::GAME_COMPANION_BATTLE_USER_NOT_FOUND);
  if (opponent.game_result != static_cast<int>(eGameResult::GameResult_None)) {
    throw Refusal{Code::GAME_COMPANION_BATTLE_USER_ALREADY};
  }
  // The ticket is the last thing asked for, so a refused start costs none.
  if (league.ticket < 1) throw Refusal{Code::GAME_COMPANION_BATTLE_NO_TICKET};
  --league.ticket;
  // These two carry the fight over to EndBattle: whom it is against, and that one is under way.
  league.battle_uid = uid;
  league.game_aoid = NameOfGame(player);
}

// The newest one first. Who was met again stands there once.
static void Write(t_companion_battle& league, const t_companion_battle_user& opponent, DateTime now) {
  constexpr std::size_t kKept = 20;
  // Entries are matched by name. The old one has to go before the new one is put in, or both would
  // be removed.
  Remove(league.battle_log_list, &t_companion_battle_item::nick_name, opponent.nick_name);
  auto& log = league.battle_log_list.Items();
  const auto item = std::make_shared<t_companion_battle_item>();
  item->nick_name = opponent.nick_name;
  item->combat_point = opponent.combat_point;
  item->honor = opponent.honor;
  item->game_result = opponent.game_result;
  item->end_date = now;
  for (const auto& companion : opponent.companion_list) {
    auto& part = Add(item->companion_item_list, &t_companion_item::character_id, companion->character_id);
    part.promotion_level = companion->promotion_level;
    part.evolution_grade = companion->evolution_grade;
  }
  log.insert(log.begin(), item);
  // New entries go in at the front, so what is cut off beyond 20 is the oldest.
  log.resize(std::min(log.size(), kKept));
}

static int EndBattle(Player& player, eGameResult result, int kills) {
  t_companion_battle& league = League(player);
  // Emptying the name while reading it lets each start be ended once; a second end finds it empty
  // and is refused.
  if (std::exchange(league.game_aoid, "").empty()) throw Refusal{Code::GAME_SINGLE_GAME_END_NO_AUTH};
  // If the opponents were drawn anew since the start, the uid may be gone, and the fight is
  // refused here without being counted.
  auto& opponent = Get(league.battle_user_list, &t_companion_battle_user::uid, league.battle_uid,
                       Code::GAME_COMPANION_BATTLE_USER_NOT_FOUND);
  const bool isWon = result == eGameResult::GameResult_Win, isDrawn = result == eGameResult::GameResult_Draw;
  ++(isWon ? league.win : isDrawn ? league.draw : league.lose);
  player.CountDuty(GameSlice::eDutiesType::DUTIES_CLEAR_ARENA_CHALLENGE);  // missions ask for any fight in the arena
  // Anything but a win or a draw is kept as a defeat. The result can therefore never stay at None,
  // which would let StartBattle accept the same opponent again.
  opponent.game_result = static_cast<std::int16_t>(isWon || isDrawn ? result : eGameResult::GameResult_Lose);
  const int honour =
      std::clamp<int>(kills, 0, static_cast<int>(opponent.companion_list.size())) + (isWon ? opponent.honor : 0);
  league.honor += honour;
  Write(league, opponent, player.now);
  return honour;
}

static void Reward(Player& player, int step) {
  t_companion_battle& league = League(player);
  const DailyReward* const reward = player.data.Find<DailyReward>(step);
  // Honour is compared, not spent, so one total can open several steps on the same day.
  if (!reward || league.honor < reward->StarPoint) throw Refusal{Code::GAME_COMPANION_BATTLE_HONOR_SHORTAGE};
  if (std::ranges::count(league.daily_reward, step) > 0) throw Refusal{Code::GAME_COMPANION_BATTLE_REWARD_ALREADY};
  league.daily_reward.Items().push_back(step);
  player.Give(reward->Reward_ID, reward->Reward_Value);
}

const AddRules rules{
    On<CompanionBattleUserCheck>([](Player& player, const auto&, auto& out) {
      Check(player);
      out.result_info = Standing(player);
    }),
    On<CompanionBattleTicketRefresh>([](Player& player, const auto&, auto&) { BeginDay(player); }),
    On<CompanionBattleUserRefresh>([](Player& player, const auto&, auto&) { FindOpponents(player); }),
    On<CompanionBattleGroup>([](Player& player, const auto& in, auto& out) {
      SetParty(player, in.reader_id, in.character_ids);
      out.result_info = Standing(player);
    }),
    On<CompanionBattleStart>([](Player& player, const auto& in, auto&) { StartBattle(player, in.attack_uid); }),
    On<CompanionBattleEnd>([](Player& player, const auto& in, auto& out) {
      // The fight has to be booked first, or the standing would lack its points.
      const int honour = EndBattle(player, in.game_result, in.companion_count);
      out.result_info = Standing(player, honour);
    }),
    On<CompanionBattleReward>([](Player& player, const auto& in, auto&) { Reward(player, in.stage_reward_id); })};
