/*
 * Runs two kinds of dungeon: the daily one, open on certain weekdays, and the mine, a ladder of
 * floors that monsters can invade again. A start checks the conditions, uses up an entry and
 * stores a game name in the player's row; the matching end passes that name through EndGame before
 * anything is paid. In the mine the info request turns the day over, and the fights and the gold
 * collection work with the invasions it left.
 */
#include "protocol/Characters.h"
#include "protocol/GameServer.h"
#include "protocol/Stages.h"
#include "server/Battles.h"
#include "server/ComeFar.h"
#include "server/Rules.h"
#include "tables/MonsterAssaultTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using GameSlice::eContentType;
using TBL::MonsterAssaultTable::DailyDungeon;
using TBL::MonsterAssaultTable::InfiniteDungeon;
using TBL::MonsterAssaultTable::Invation_Monster;

static void StartDaily(Player& player, int id) {
  const DailyDungeon* const dungeon = player.data.Find<DailyDungeon>(id);
  // An unknown id is refused like a dungeon closed today. The null test has to stand first, as the
  // right side reads the row.
  if (!dungeon || !dungeon->Day_type[static_cast<std::size_t>(player.now.DayOfWeek())]) {
    throw Refusal{Code::GAME_DAILY_DUNGEON_NO_WEEK};
  }
  if (dungeon->Limit_LV > player.tables.m_t_character->level) throw Refusal{Code::GAME_DAILY_DUNGEON_NO_LEVEL};
  // The entry is spent after the weekday and level checks, so that a start refused by them costs
  // nothing.
  player.UseEntry(eContentType::CONTENT_MONSTER_ASSAULT_DAILY_DUNGEON, "DailyDungeon_EntryCount",
                  Code::GAME_DAILY_DUNGEON_NO_ENTRY_LIMIT);
  player.tables.m_t_daily_dungeon->game_aoid = NameOfGame(player);
  // EndDaily reads the dungeon from here and not from its request, so the reward belongs to the
  // dungeon that was started.
  player.tables.m_t_daily_dungeon->daily_dungeon_id = id;
}

static void EndDaily(Player& player, const MonsterAssaultDailyDungeonEnd::In& in) {
  t_daily_dungeon& game = *player.tables.m_t_daily_dungeon;
  EndGame(game.game_aoid, in.game_aoid, Code::GAME_DAILY_DUNGEON_NO_AUTH);
  // A lost game has gone through EndGame like a won one, but it counts for no duty and brings no
  // reward.
  if (in.game_result != GameSlice::eGameResult::GameResult_Win) return;
  player.CountDuty(GameSlice::eDutiesType::DUTIES_CLEAR_DAILY_DUNGEON);
  const auto& dungeon = player.data.Get<DailyDungeon>(game.daily_dungeon_id);
  player.Give(kGoldItem, dungeon.DailyReward_Gold);
  player.Give(kCashItem, dungeon.DailyReward_Cash);
  // The two lists run in parallel: quantity i belongs to item i, so the quantities must be at
  // least as many as the items.
  for (std::size_t i = 0; i < dungeon.DailyReward.size(); ++i)
    player.Give(dungeon.DailyReward[i], dungeon.DailyReward_quantity[i]);
}

// ---- The mine

// Each day the gold can be collected again, and monsters may come back to floors that were cleared.
static void BeginDayInMine(Player& player) {
  t_infinite_dungeon& mine = *player.tables.m_t_infinite_dungeon;
  // Asking again on the same day changes nothing. Without this, each look at the mine would draw
  // new invasions and open the gold for collection again.
  if (mine.check_invation == player.now.DayNumber()) return;
  mine.check_invation = player.now.DayNumber();
  mine.daily_reward = false;
  const auto monsters = player.data.All<Invation_Monster>();
  for (const auto& floor : player.data.All<InfiniteDungeon>()) {
    // The break needs the rows by ascending key, as All gives them. With floor 4 cleared, floors 1
    // to 4 get a draw and floor 5 ends the loop.
    if (floor.InfiniteDungeon_ID > mine.clear_dungeon_id) break;
    // With a probability of 0.25, draws below 0.25 bring monsters. With 0 none do, since a draw of
    // exactly 0 is passed over as well.
    if (player.random.Between(0.f, 1.f) >= floor.Invation_Probability) continue;
    // The upper bound is exclusive: with 5 monsters the index runs from 0 to 4.
    const auto monster = player.random.Between<std::ptrdiff_t>(0, std::ranges::ssize(monsters));
    // One record a floor: if an earlier invasion is still there, its monster is replaced and no
    // second record is made.
    FindOrAdd(mine.invation_info, &t_invation_info::dungeon_id, floor.InfiniteDungeon_ID).invation_id =
        monsters[monster].ID;
  }
}

// The floor where the player may fight: the next one, or one that is invaded.
static const InfiniteDungeon& FloorToFight(const Player& player, int id, bool isInvasion) {
  // StartInMine and EndInMine both ask this, so the same conditions hold when a fight begins and
  // when its win is reported.
  const t_infinite_dungeon& mine = *player.tables.m_t_infinite_dungeon;
  const InfiniteDungeon* const floor = player.data.Find<InfiniteDungeon>(id);
  if (!floor) throw Refusal{Code::GAME_INFINITE_DUNGEON_NO_LEVEL};
  if (isInvasion) {
    // The record itself isn't needed: the call is there for the refusal when the floor isn't
    // invaded.
    Get(mine.invation_info, &t_invation_info::dungeon_id, id, Code::GAME_INFINITE_DUNGEON_NO_INVATION);
  } else if (mine.clear_dungeon_id != floor->Clear_ID) {
    // Clear_ID is the value clear_dungeon_id must have for this floor. If it is 4, a player at 3
    // still lacks the floor before, one at 5 has been here already, and one at 4 may fight.
    throw Refusal{mine.clear_dungeon_id < floor->Clear_ID ? Code::GAME_INFINITE_DUNGEON_NO_PREV_LEVEL_CLEAR
                                                          : Code::GAME_INFINITE_DUNGEON_ALREADY};
  }
  return *floor;
}

static void StartInMine(Player& player, int floor, bool isInvasion) {
  // Called for its refusals, before the entry is spent; the floor it returns isn't used.
  FloorToFight(player, floor, isInvasion);
  player.UseEntry(eContentType::CONTENT_MONSTER_ASSAULT_INFINITE_DUNGEON, "MineRaid_EntryCount",
                  Code::GAME_INFINITE_DUNGEON_NO_ENTRY_LIMIT);
  player.tables.m_t_infinite_dungeon->game_aoid = NameOfGame(player);
}

static void EndInMine(Player& player, const MonsterAssaultMineAttackEnd::In& in) {
  t_infinite_dungeon& mine = *player.tables.m_t_infinite_dungeon;
  EndGame(mine.game_aoid, in.game_aoid, Code::GAME_INFINITE_DUNGEON_NO_AUTH);
  if (!in.game_result) return;
  // The floor and the invasion flag come from the request, so they are checked against the mine's
  // present state before anything is paid.
  const InfiniteDungeon& floor = FloorToFight(player, in.dungeon_id, in.is_invation);
  const auto give = [&player](int gold, int cash, int item, int quantity) {
    player.Give(kGoldItem, gold);
    player.Give(kCashItem, cash);
    player.Give(item, quantity);
  };
  if (!in.is_invation) {
    mine.clear_dungeon_id = floor.InfiniteDungeon_ID;
    player.CountDuty(GameSlice::eDutiesType::DUTIES_CLEAR_MINE_ATTACK);
    return give(floor.Cleare_Reward_Gold, floor.Cleare_Reward_Cash, floor.Cleare_Reward_ID,
                floor.Cleare_Reward_quantity);
  }
  // Find can't give null here, as FloorToFight has just found the same record. The id is copied
  // out first because the next line removes the record that holds it.
  const int id = Find(mine.invation_info, &t_invation_info::dungeon_id, in.dungeon_id)->invation_id;
  Remove(mine.invation_info, &t_invation_info::dungeon_id, in.dungeon_id);
  const auto& monster = player.data.Get<Invation_Monster>(id);
  give(monster.Reward_Gold, monster.Reward_Cash, monster.Reward_ID, monster.Reward_quantity);
}

// What the cleared floors yield, up to the lowest one that is invaded.
static void CollectGold(Player& player) {
  t_infinite_dungeon& mine = *player.tables.m_t_infinite_dungeon;
  // Below 1 no floor has been cleared yet; daily_reward means that today's gold has been taken.
  if (mine.clear_dungeon_id < 1 || mine.daily_reward) throw Refusal{Code::GAME_INFINITE_DUNGEON_NO_REWARD};
  int last = mine.clear_dungeon_id;
  // With 6 floors cleared and floors 5 and 3 invaded, last goes from 6 to 4 and then to 2, so
  // floors 1 and 2 pay. Winning back floor 3 raises it to 4.
  for (const auto& invasion : mine.invation_info) last = std::min(last, invasion->dungeon_id - 1);
  for (const auto& floor : player.data.All<InfiniteDungeon>()) {
    if (floor.InfiniteDungeon_ID <= last) player.Give(kGoldItem, floor.Profit_reward);
  }
  // BeginDayInMine takes this back when the day number changes.
  mine.daily_reward = true;
}

static void ComeFarInMine(Player& player) {
  t_infinite_dungeon& mine = *player.tables.m_t_infinite_dungeon;
  mine.clear_dungeon_id = 6;
  // Marks today as turned over, so BeginDayInMine leaves this state alone until tomorrow. With
  // floor 5 invaded, CollectGold pays floors 1 to 4.
  mine.check_invation = player.now.DayNumber();
  Add(mine.invation_info, &t_invation_info::dungeon_id, 5).invation_id = 1;
}
const AddLateState late(ComeFarInMine);

const AddRules rules{
    On<MonsterAssaultDailyDungeonStart>([](Player& player, const auto& in, auto& out) {
      // A refusal leaves by exception, so the monsters' data is filled in just for a game that has
      // started.
      StartDaily(player, in.daily_dungeon_id);
      out.out_waveMonsterAi = MonsterAi(player.data);
    }),
    On<MonsterAssaultDailyDungeonEnd>([](Player& player, const auto& in, auto&) { EndDaily(player, in); }),
    On<MonsterAssaultMineAttackInfo>([](Player& player, const auto&, auto&) { BeginDayInMine(player); }),
    On<MonsterAssaultMineAttackStart>([](Player& player, const auto& in, auto& out) {
      StartInMine(player, in.dungeon_id, in.is_invation);
      out.out_waveMonsterAi = MonsterAi(player.data);
    }),
    On<MonsterAssaultMineAttackEnd>([](Player& player, const auto& in, auto&) { EndInMine(player, in); }),
    On<MonsterAssaultMineAttackReward>([](Player& player, const auto&, auto&) { CollectGold(player); })};
