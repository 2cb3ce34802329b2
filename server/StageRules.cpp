/*
 * Runs the hunt stages: entering them, ending them or clearing them with tickets, and their daily
 * entries, missions, chapter rewards and ranking. Start pays through Enter and leaves the running
 * game in m_t_single_game, where End finds it and grants the win. Tickets skip that game and go
 * through Enter and Win directly. The best stars per stage, kept in m_t_dictionary_hunt_List,
 * decide about tickets, chapter rewards and the ranking score. The object at the end registers the
 * handlers.
 */
#include "protocol/Battles.h"
#include "protocol/Characters.h"
#include "protocol/Collection.h"
#include "protocol/GameServer.h"
#include "protocol/ItemTypes.h"
#include "protocol/Items.h"
#include "protocol/MailTypes.h"
#include "protocol/Player.h"
#include "protocol/Rewards.h"
#include "protocol/Stages.h"
#include "server/Battles.h"
#include "server/Rivals.h"
#include "server/Rules.h"
#include "tables/DropgroupTable.h"
#include "tables/EventSystemTable.h"
#include "tables/HotTimes.h"
#include "tables/HuntMissionTable.h"
#include "tables/HuntTable.h"
#include "tables/ItemTable.h"
#include "tables/WaveTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using TBL::HuntTable::MonsterHunt;
using enum GameSlice::eDutiesType;
using GameSlice::eDutiesType;

// The counters are reset lazily: the first access on another day zeroes both and stamps the row
// with today. Read the counts through here, or those of an earlier day still apply.
static t_hunt_entry& EntriesOfToday(Player& player, int huntGroup) {
  t_hunt_entry& entry = FindOrAdd(player.tables.m_t_hunt_entry_List, &t_hunt_entry::hunt_group, huntGroup);
  if (entry.date != player.now.DayNumber()) entry.count = entry.reset_count = 0;
  entry.date = player.now.DayNumber();
  return entry;
}

// Pays for as many runs.
static const MonsterHunt& Enter(Player& player, int huntGroup, int runs) {
  const MonsterHunt* const stage = player.data.Find<MonsterHunt>(huntGroup);
  if (!stage) throw Refusal{Code::GAME_TABLE_NO_HUNT};
  if (stage->LimitLV > player.tables.m_t_character->level) throw Refusal{Code::GAME_LEVEL_SHORTAGE};
  if (stage->Clear_ID > 0 && !player.HasCleared(stage->Clear_ID)) throw Refusal{Code::GAME_HUNT_NOT_CLEAR_HUNT};
  player.RestoreStamina();
  t_stamina& stamina = *player.tables.m_t_stamina;
  if (stamina.point < stage->Need_Stamina * runs) throw Refusal{Code::GAME_STAMINA_SHORTAGE};
  stamina.point -= stage->Need_Stamina * runs;
  // The runs are added first and the sum is compared. With a limit of 3 and 2 entries used, one
  // run makes 3 and passes, while two make 4 and are refused. A limit of 0 or less leaves entries
  // uncounted.
  if (stage->Entry_limitation > 0 && (EntriesOfToday(player, huntGroup).count += runs) > stage->Entry_limitation) {
    throw Refusal{Code::GAME_HUNT_ENTRY_COUNT_SHORTAGE};
  }
  return *stage;
}

// Enter throws before the running game is touched, so a refused start doesn't replace it. The name
// stored in game_aoid is what End hands to EndGame along with the one from the client.
static void Start(Player& player, int huntGroup) {
  Enter(player, huntGroup, 1);
  t_single_game& game = *player.tables.m_t_single_game;
  game.game_aoid = NameOfGame(player);
  game.hunt_group = huntGroup;
  game.clear_point = 0;
}

// SummonCount applies to each monster slot of a wave, and ids of 0 or less are empty slots. A wave
// with the slots 7, 9 and 0 and a count of 5 makes 10 kills, and both monsters enter the player's
// dictionary if they aren't there yet.
static void CountKills(Player& player, int waveGroup, eDutiesType duty) {
  for (const auto& wave : player.data.All<TBL::WaveTable::WaveTable>()) {
    if (wave.WaveGroup != waveGroup) continue;
    for (const int monster : wave.SummonMonster_ID) {
      if (monster <= 0) continue;
      FindOrAdd(player.tables.m_t_dictionary_monster_List, &t_dictionary_monster::monster_id, monster);
      player.CountDuty(DUTIES_MONSTER_HUNT, wave.SummonCount);
      player.CountDuty(duty, wave.SummonCount);
      player.CountKillsForQuests(monster, wave.SummonCount);
    }
  }
}

// How many times as much a stage brings now.
struct Ratios {
  float gold = 1, exp = 1, drops = 1;
};

static Ratios RatiosNow(const Player& player, const MonsterHunt& stage) {
  using namespace TBL::EventSystemTable;
  const EventScheduler* const schedule = player.data.Find<EventScheduler>(kHotTimeSchedule);
  for (const auto& reward : player.data.All<HotTimeReward>()) {
    // The first reward row of the stage's chapter settles it: either its ratios apply now, or the
    // search stops and all stay at 1.
    if (reward.EventType_Value != stage.ChapterID) continue;
    if (!schedule || !IsHotTime(*schedule, reward, player.now)) break;
    return {reward.Event_RatioGold, reward.Event_RatioExp, reward.Event_RatioItemDrop};
  }
  return {};
}

// What a won stage gives, each time.
struct Spoils {
  int gold, exp;
  List<int> drops;  // by their rows
  float dropRatio;
};

// End calls this once for a won game and ClearWithTickets once per ticket. It neither checks nor
// records the clear; that is up to its callers.
static Spoils Win(Player& player, const MonsterHunt& stage) {
  const Ratios ratios = RatiosNow(player, stage);
  const int gold = AtHotTime(stage.Hunt_Reward_Gold, ratios.gold), exp = AtHotTime(stage.Hunt_Reward_Exp, ratios.exp);
  const bool isHard = stage.Hunt_Type != 0;
  CountKills(player, stage.WaveGroupID,
             isHard ? DUTIES_MONSTER_HUNT_CAMPAIGN_HARD : DUTIES_MONSTER_HUNT_CAMPAIGN_NORMAL);
  player.CountDuty(DUTIES_CLEAR_CAMPAIGN_NORMAL);  // missions for any stage ask for these
  if (isHard) player.CountDuty(DUTIES_CLEAR_CAMPAIGN_HARD);
  player.Give(kGoldItem, gold);
  player.GiveExperience(exp);
  player.TrainParty(exp);
  return {gold, exp, player.DropFrom(stage.Hunt_Reward, ratios.drops), ratios.drops};
}

// The first clear brings something for the player's class.
static List<int> ClearFirst(Player& player, const MonsterHunt& stage) {
  List<int> rewards;
  // This has to be asked before the stage is added to the dictionary below. A repeat gets an empty
  // list.
  if (player.HasCleared(stage.HuntGroup)) return rewards;
  Add(player.tables.m_t_dictionary_hunt_List, &t_dictionary_hunt::hunt_group, stage.HuntGroup);
  FindOrAdd(player.tables.m_t_alarm_dictionary_hunt_List, &t_alarm_dictionary_hunt::hunt_group, stage.HuntGroup);
  for (const auto& row : player.data.All<TBL::HuntTable::ClassRewards>()) {
    const bool isForClass = row.Class_Type == 0 || row.Class_Type == player.Class();
    if (row.ClassReward_Group != stage.Class_Reward[0] || !isForClass) continue;
    player.Give(row.Item_ID, row.Item_Quantity);
    rewards.Items().push_back(row.ClassReward_Item);
  }
  return rewards;
}

// Those that ask for this stage, as many as a day allows. Others take their places.
static List<int> CompleteMissions(Player& player, int huntGroup) {
  using TBL::HuntMissionTable::HuntMission;
  t_hunt_mission& missions = *player.tables.m_t_hunt_mission;
  List<int> completed;
  if (!player.IsOpen(Contents::Requests)) {  // their player doesn't know of them yet
    player.OfferHuntMissions();              // this stage may have been one that is played once
    return completed;
  }
  for (const auto& offered : missions.hunt_mission_list) {
    const HuntMission& mission = player.data.Get<HuntMission>(offered->hunt_mission_id);
    // Computed anew for each mission, because the count rises inside the loop: with 4 of 5 used
    // and two missions for this stage, just the first is rewarded.
    const bool isLeft = missions.complete_count < player.Weight("HuntMission_CompleteCount");
    if (mission.LinkHuntGroup_ID != huntGroup || !isLeft) continue;
    ++missions.complete_count;
    completed.Items().push_back(mission.HuntMission_ID);
    player.CountDuty(DUTIES_HUNT_MISSION);
    player.Give(kGoldItem, mission.Reward_gold);
    player.Give(mission.Reward_item, mission.Reward_quantity);
  }
  // New offers come after the loop, since changing the list inside it would upset the iteration.
  if (!completed.empty()) player.OfferHuntMissions();
  return completed;
}

// What a stage counts in the ranking: its difficulty, for each star.
static int ScoreOf(const MonsterHunt& stage, int stars) { return stage.RecommandPower * stars; }

static void End(Player& player, const SingleGameEnd::In& in, SingleGameEnd::Out& out) {
  t_single_game& game = *player.tables.m_t_single_game;
  // This comes before the result is looked at, so a lost game is ended too but gives nothing.
  EndGame(game.game_aoid, in.game_aoid, Code::GAME_SINGLE_GAME_END_NO_AUTH);
  if (in.game_result != GameSlice::eGameResult::GameResult_Win) return;
  const MonsterHunt& stage = player.data.Get<MonsterHunt>(game.hunt_group);
  // The client reports its own stars, so they are forced into 0 to 3: a 7 becomes 3.
  game.clear_point = std::clamp(in.clear_point, 0, 3);
  out.class_reward_list = ClearFirst(player, stage);
  // Relies on ClearFirst having run, which adds the row on a first clear. The best result is kept:
  // 2 stars after 3 leave 3, though out_score below counts the 2 of this game.
  auto& cleared = *Find(player.tables.m_t_dictionary_hunt_List, &t_dictionary_hunt::hunt_group, game.hunt_group);
  cleared.clear_point = std::max(cleared.clear_point, game.clear_point);
  const Spoils spoils = Win(player, stage);
  out.reward_gold = spoils.gold;
  out.reward_exp = spoils.exp;
  out.drop_list = spoils.drops;
  out.hunt_complete_list = CompleteMissions(player, stage.HuntGroup);
  out.out_score = ScoreOf(stage, game.clear_point);
  MeetHiddenTrader(player);
}

static void TakeTickets(Player& player, int count) {
  const auto isTicket = [&player](const auto& item) {
    return player.data.Get<TBL::ItemTable::Item>(item->item_id).ItemType ==
           static_cast<int>(GameSlice::eItemType::ITEM_TYPE_CLEAR_TICKET);
  };
  // The first ticket item in the inventory has to cover the whole count; tickets under another
  // item_id aren't looked at.
  const auto ticket = std::ranges::find_if(player.tables.m_t_inventory_List, isTicket);
  if (ticket == player.tables.m_t_inventory_List.end()) throw Refusal{Code::GAME_ITEM_NEED_COUNT_SHORTAGE};
  player.Take((*ticket)->item_id, count);
}

// Tickets win a stage that was once won with all stars.
static void ClearWithTickets(Player& player, const SingleGameMoppingUpTicket::In& in,
                             SingleGameMoppingUpTicket::Out& out) {
  const auto* const cleared =
      Find(player.tables.m_t_dictionary_hunt_List, &t_dictionary_hunt::hunt_group, in.hunt_group);
  if (in.item_count < 1 || !cleared || cleared->clear_point < 3) throw Refusal{Code::FAILURE};
  TakeTickets(player, in.item_count);
  const MonsterHunt& stage = Enter(player, in.hunt_group, in.item_count);
  for (int turn = 0; turn < in.item_count; ++turn) {
    const Spoils spoils = Win(player, stage);
    out.reward_gold += spoils.gold;
    out.reward_exp += spoils.exp;
    auto& items = Add(out.drop_list, &GameSlice::TicketRewardItem::turn_idx, turn).reward_items;
    for (const int drop : spoils.drops) {
      // Win gives drops as ids of Dropgroup rows, which End passes on as they are. Here they are
      // resolved to items, with quantities adjusted by the ratio that Win used.
      const auto& row = player.data.Get<TBL::DropgroupTable::Dropgroup>(drop);
      Add(items, &GameSlice::RewardItem::item_id, row.Item_ID).item_count =
          AtHotTime(row.Item_quantity, spoils.dropRatio);
    }
  }
  // Called once for all turns, so ten tickets complete a matching mission once.
  out.hunt_complete_list = CompleteMissions(player, in.hunt_group);
}

static void RenewEntries(Player& player, int huntGroup) {
  // Goes through EntriesOfToday, so that renewals of an earlier day don't count against today's
  // limit.
  t_hunt_entry& entry = EntriesOfToday(player, huntGroup);
  if (entry.reset_count >= player.Weight("HuntHard_EntryCountRecharge_LimitCount")) {
    throw Refusal{Code::GAME_HUNT_ENTRY_RESET_MAX};
  }
  player.Pay(2, player.Weight("HuntHard_EntryCountRecharge_NeedCash"));
  ++entry.reset_count;
  entry.count = 0;
}

static void TakeChapterReward(Player& player, int id) {
  using TBL::HuntTable::ChapterInfo;
  const auto* const reward = player.data.Find<ChapterInfo>(id);
  if (!reward) throw Refusal{Code::GAME_HUNT_NO_STAGE_REWARD};
  if (Find(player.tables.m_t_hunt_stage_reward_List, &t_hunt_stage_reward::reward_id, id)) {
    throw Refusal{Code::GAME_HUNT_STAGE_REWARD_ALREADY};
  }
  // Adds up the best stars of the chapter's cleared stages: 3, 3 and 2 give 8, which meets a need
  // of 8.
  int stars = 0;
  for (const auto& cleared : player.tables.m_t_dictionary_hunt_List) {
    const bool isOfChapter = player.data.Get<MonsterHunt>(cleared->hunt_group).ChapterID == reward->ChapterID;
    if (isOfChapter) stars += cleared->clear_point;
  }
  if (stars < reward->StarReward_NeedStar) throw Refusal{Code::GAME_HUNT_STAGE_REWARD_CLEAR_POINT_SHORTAGE};
  Add(player.tables.m_t_hunt_stage_reward_List, &t_hunt_stage_reward::reward_id, id).stage = reward->ChapterID;
  player.Give(kGoldItem, reward->StarReward_Gold);
  player.Give(kCashItem, reward->StarReward_Cash);
  // Ids and quantities are parallel lists, so a row needs as many quantities as ids.
  for (std::size_t i = 0; i < reward->StarReward_ItemID.size(); ++i)
    player.Give(reward->StarReward_ItemID[i], reward->StarReward_quantity[i]);
}

// Some are free each day.
static void RenewMissions(Player& player) {
  t_hunt_mission& missions = *player.tables.m_t_hunt_mission;
  if (missions.complete_count >= player.Weight("HuntMission_CompleteCount")) {
    throw Refusal{Code::GAME_HUNT_MISSION_ALL_ALREADY};
  }
  // With a free count of 2, the renewals at a reset_count of 0 and 1 cost nothing and the third is
  // paid.
  if (missions.reset_count >= player.Weight("HuntMission_FreeRefreshCount")) {
    player.Pay(2, player.Weight("HuntMission_CashRefresh_Cost"));
  }
  ++missions.reset_count;
  player.OfferHuntMissions();
}

static void TellRanking(const Player& player, SingleGameRankInfo::Out& out) {
  using GameSlice::SinglegameRanker;
  for (const auto& cleared : player.tables.m_t_dictionary_hunt_List) {
    out.out_score += ScoreOf(player.data.Get<MonsterHunt>(cleared->hunt_group), cleared->clear_point);
  }
  out.out_hi_score = out.out_score;
  const auto& tables = player.tables;
  std::vector<Rival> all = AllRivals(player.data);
  // Without a score the player isn't listed and out_rank isn't set. PayForRank then relies on its
  // initial value being below 1.
  if (out.out_score > 0) {
    // The rivals must come sorted from the highest score down, because the first one below the
    // player's score marks the place. Equal scores stay ahead: among 900, 700, 700 and 400, a
    // score of 700 gets rank 4, which is 80 percent of the 5 then listed.
    const auto isBetter = [&out](const Rival& rival) { return rival.campaignScore >= out.out_score; };
    const auto place = std::ranges::find_if_not(all, isBetter);
    out.out_rank = static_cast<int>(place - all.begin()) + 1;
    // The rank is taken before this, as inserting invalidates `place`.
    all.insert(place, {tables.uid, tables.nick_name, tables.m_t_character->character_id, tables.m_t_character->level,
                       out.out_score});
    out.out_rank_per = 100.0 * out.out_rank / static_cast<double>(all.size());
  }
  for (std::size_t i = 0; i < all.size(); ++i) {
    SinglegameRanker& ranker = Add(out.out_list_rank, &SinglegameRanker::uid, all[i].uid);
    ranker.rank = static_cast<int>(i) + 1;
    ranker.nick_name = all[i].name;
    ranker.character_id = all[i].characterId;
    ranker.level = all[i].level;
    ranker.score = all[i].campaignScore;
  }
}

void Player::PayForRank() {
  SingleGameRankInfo::Out standing;
  TellRanking(*this, standing);
  if (standing.out_rank < 1) return;
  // The first band that fits pays, so the table has to run from the best band to the worst. A band
  // with an EndRank goes by rank, one without goes by percentage: rank 4 of 5, at 80 percent, fits
  // a RankRangePercent of 80 or more.
  for (const auto& band : data.All<TBL::HuntTable::HuntRank>()) {
    const bool isIn =
        band.EndRank > 0 ? standing.out_rank <= band.EndRank : standing.out_rank_per <= band.RankRangePercent;
    if (!isIn) continue;
    std::vector<std::pair<int, int>> items{{kGoldItem, band.Reward_Gold}, {kCashItem, band.Reward_Cash}};
    for (std::size_t i = 0; i < band.RewardItem_ID.size(); ++i) {
      if (band.RewardItem_ID[i] > 0) items.emplace_back(band.RewardItem_ID[i], band.RewardItem_quantity[i]);
    }
    SendMail(static_cast<int>(GameSlice::eMailBoxSenderType::RANK_REWARD_SINGLEGAME), items);
    return;
  }
}

const AddRules rules{
    On<SingleGameStart>([](Player& player, const auto& in, auto& out) {
      Start(player, in.hunt_group);
      out.out_waveMonsterAi = MonsterAi(player.data);
    }),
    On<RequestMonsterAi>(
        [](Player& player, const auto&, auto& out) { out.out_waveMonsterAi = MonsterAi(player.data); }),
    On<SingleGameEnd>(End),
    On<SingleGameMoppingUpTicket>(ClearWithTickets),
    On<SingleGameEntryTicketReset>([](Player& player, const auto& in, auto&) { RenewEntries(player, in.hunt_group); }),
    On<SingleGameStageReward>(
        [](Player& player, const auto& in, auto&) { TakeChapterReward(player, in.stage_reward_id); }),
    On<SingleGameRankInfo>([](Player& player, const auto&, auto& out) { TellRanking(player, out); }),
    On<HuntMissionRefresh>([](Player& player, const auto&, auto&) { RenewMissions(player); })};
