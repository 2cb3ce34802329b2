#include "base/Bzip2.h"
#include "protocol/Battles.h"
#include "protocol/Characters.h"
#include "protocol/Collection.h"
#include "protocol/Companions.h"
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/Quests.h"
#include "protocol/Rewards.h"
#include "protocol/Stages.h"
#include "server/Rules.h"
#include "tables/AiMonsterInfoTable.h"
#include "tables/DropgroupTable.h"
#include "tables/GlobalWeightTable.h"
#include "tables/HuntTable.h"
#include "tables/ItemTable.h"
#include "tables/TableFile.h"
#include "tables/WaveTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using TBL::HuntTable::MonsterHunt;

// How the monsters of all battles think.
static std::shared_ptr<GameSlice::waveMonsterAi> MonsterAi(const GameData& data) {
  ByteWriter rows;
  const auto write = [&]<class Row>(const Row&, std::size_t rowClass) {
    int count = 0;
    for (const Row& row : data.All<Row>()) {
      WriteRow(TBL::AiMonsterInfoTable::file.rowClasses[rowClass], rows, &row);
      ++count;
    }
    return count;
  };
  auto ai = std::make_shared<GameSlice::waveMonsterAi>();
  ai->ai_count = write(TBL::AiMonsterInfoTable::AiInfo(), 0);
  ai->battle_count = write(TBL::AiMonsterInfoTable::BattlePhaseInfo(), 1);
  ai->pattern_count = write(TBL::AiMonsterInfoTable::PhasePatternInfo(), 2);
  ai->data = Bzip2::Compress(rows.Bytes());
  return ai;
}

// Whether the player may play it, and what that costs.
static void Enter(Player& player, const MonsterHunt& stage) {
  if (stage.LimitLV > player.tables.m_t_character->level) throw Refusal{Code::GAME_LEVEL_SHORTAGE};
  if (stage.Clear_ID > 0 && !player.HasCleared(stage.Clear_ID)) throw Refusal{Code::GAME_HUNT_NOT_CLEAR_HUNT};
  player.RestoreStamina();
  t_stamina& stamina = *player.tables.m_t_stamina;
  if (stamina.point < stage.Need_Stamina) throw Refusal{Code::GAME_STAMINA_SHORTAGE};
  stamina.point -= stage.Need_Stamina;
  if (stage.Entry_limitation <= 0) return;
  t_hunt_entry& entry = FindOrAdd(player.tables.m_t_hunt_entry_List, &t_hunt_entry::hunt_group, stage.HuntGroup);
  if (entry.date != player.now.DayNumber()) entry.count = entry.reset_count = 0;
  entry.date = player.now.DayNumber();
  if (++entry.count > stage.Entry_limitation) throw Refusal{Code::GAME_HUNT_ENTRY_COUNT_SHORTAGE};
}

static void Start(Player& player, int huntGroup) {
  const MonsterHunt* const stage = player.data.Find<MonsterHunt>(huntGroup);
  if (!stage) throw Refusal{Code::GAME_TABLE_NO_HUNT};
  Enter(player, *stage);
  t_single_game& game = *player.tables.m_t_single_game;
  game.game_aoid = fmt::format("{:08x}{:08x}", player.random.Next(), player.random.Next());
  game.hunt_group = huntGroup;
  game.clear_point = 0;
}

static void CountKills(Player& player, int waveGroup) {
  for (const auto& wave : player.data.All<TBL::WaveTable::WaveTable>()) {
    if (wave.WaveGroup != waveGroup) continue;
    for (const int monster : wave.SummonMonster_ID) {
      if (monster <= 0) continue;
      FindOrAdd(player.tables.m_t_dictionary_monster_List, &t_dictionary_monster::monster_id, monster);
      for (const auto& quest : player.tables.m_t_quest_List) {
        if (!quest->is_next || quest->type >= kQuestOfItems) continue;
        for (std::size_t i = 0; i < quest->objective_id.size(); ++i) {
          if (quest->objective_id[i] != monster) continue;
          int& count = quest->next_quantity.Items()[i];
          count = std::min(count + wave.SummonCount, quest->objective_quantity[i]);
        }
      }
    }
  }
}

static bool IsForClass(const Player& player, int classType) { return classType == 0 || classType == player.Class(); }

// What one victory brings: the amounts count together in `out`. Gives the drops.
static std::vector<const TBL::DropgroupTable::Dropgroup*> GiveRewards(Player& player, const MonsterHunt& stage,
                                                                      auto& out) {
  CountKills(player, stage.WaveGroupID);
  player.Give(kGoldItem, stage.Hunt_Reward_Gold);
  player.GiveExperience(stage.Hunt_Reward_Exp);
  player.TrainParty(stage.Hunt_Reward_Exp);
  out.reward_gold += stage.Hunt_Reward_Gold;
  out.reward_exp += stage.Hunt_Reward_Exp;
  std::vector<const TBL::DropgroupTable::Dropgroup*> drops;
  for (const auto& row : player.data.All<TBL::DropgroupTable::Dropgroup>()) {
    if (std::ranges::find(stage.Hunt_Reward, row.Dropgroup_number) == stage.Hunt_Reward.end()) continue;
    if (!IsForClass(player, row.Class_type) || player.random.Between(0, 100) >= row.Expectation_value) continue;
    player.Give(row.Item_ID, row.Item_quantity);
    drops.push_back(&row);
  }
  return drops;
}

// The first clear brings something for the player's class.
static void Clear(Player& player, const MonsterHunt& stage, List<int>& classRewards) {
  if (player.HasCleared(stage.HuntGroup)) return;
  Add(player.tables.m_t_dictionary_hunt_List, &t_dictionary_hunt::hunt_group, stage.HuntGroup);
  FindOrAdd(player.tables.m_t_alarm_dictionary_hunt_List, &t_alarm_dictionary_hunt::hunt_group, stage.HuntGroup);
  for (const auto& row : player.data.All<TBL::HuntTable::ClassRewards>()) {
    if (row.ClassReward_Group != stage.Class_Reward[0] || !IsForClass(player, row.Class_Type)) continue;
    player.Give(row.Item_ID, row.Item_Quantity);
    classRewards.Items().push_back(row.ClassReward_Item);
  }
}

static void End(Player& player, const SingleGameEnd::In& in, SingleGameEnd::Out& out) {
  t_single_game& game = *player.tables.m_t_single_game;
  if (game.game_aoid.empty() || game.game_aoid != in.game_aoid) throw Refusal{Code::GAME_SINGLE_GAME_END_NO_AUTH};
  game.game_aoid.clear();
  if (in.game_result != GameSlice::eGameResult::GameResult_Win) return;
  const MonsterHunt& stage = player.data.Get<MonsterHunt>(game.hunt_group);
  game.clear_point = std::clamp(in.clear_point, 0, 3);
  Clear(player, stage, out.class_reward_list);
  auto& cleared = Get(player.tables.m_t_dictionary_hunt_List, &t_dictionary_hunt::hunt_group, game.hunt_group);
  cleared.clear_point = std::max(cleared.clear_point, game.clear_point);
  for (const auto* drop : GiveRewards(player, stage, out)) out.drop_list.Items().push_back(drop->Dropgroup_index);
}

// Several victories at once, for tickets.
static void MopUp(Player& player, const SingleGameMoppingUpTicket::In& in, SingleGameMoppingUpTicket::Out& out) {
  constexpr int kTickets = 201, kAllStars = 3, kMost = 10;
  const MonsterHunt* const stage = player.data.Find<MonsterHunt>(in.hunt_group);
  if (!stage) throw Refusal{Code::GAME_TABLE_NO_HUNT};
  const t_dictionary_hunt* const cleared =
      Find(player.tables.m_t_dictionary_hunt_List, &t_dictionary_hunt::hunt_group, in.hunt_group);
  if (!cleared || cleared->clear_point < kAllStars) throw Refusal{Code::GAME_HUNT_ENTRY_NOT_USE_TICKET};
  if (in.item_count < 1 || in.item_count > kMost) throw Refusal{Code::FAILURE};
  for (const auto& item : player.data.All<TBL::ItemTable::Item>()) {
    if (item.ItemType == kTickets) player.Take(item.Item_ID, in.item_count);
  }
  for (int turn = 0; turn < in.item_count; ++turn) {
    Enter(player, *stage);
    auto won = std::make_shared<GameSlice::TicketRewardItem>();
    won->turn_idx = turn;
    for (const auto* drop : GiveRewards(player, *stage, out)) {
      auto item = std::make_shared<GameSlice::RewardItem>();
      item->item_id = drop->Item_ID;
      item->item_count = drop->Item_quantity;
      won->reward_items.Items().push_back(std::move(item));
    }
    out.drop_list.Items().push_back(std::move(won));
  }
}

static int Weight(const Player& player, std::string_view tag) {
  for (const auto& row : player.data.All<TBL::GlobalWeightTable::GlobalWeightTable>()) {
    if (row.Tag == tag) return static_cast<int>(row.value);
  }
  return 0;
}

// The day's entries of a stage once more, for cash.
static void ResetEntries(Player& player, int huntGroup) {
  constexpr int kCash = 2;
  t_hunt_entry& entry = Get(player.tables.m_t_hunt_entry_List, &t_hunt_entry::hunt_group, huntGroup,
                            Code::GAME_HUNT_NO_ENTRY);
  if (entry.date != player.now.DayNumber()) throw Refusal{Code::GAME_HUNT_ENTRY_NOT_MATCH_DATE};
  if (entry.reset_count >= Weight(player, "HuntHard_EntryCountRecharge_LimitCount")) {
    throw Refusal{Code::GAME_HUNT_ENTRY_RESET_MAX};
  }
  player.Pay(kCash, Weight(player, "HuntHard_EntryCountRecharge_NeedCash"));
  ++entry.reset_count;
  entry.count = 0;
}

static void TakeStageReward(Player& player, int rewardId) {
  const auto* const tier = player.data.Find<TBL::HuntTable::ChapterInfo>(rewardId);
  if (!tier) throw Refusal{Code::GAME_TABLE_NO_HUNT_STAGE_REWARD};
  if (Find(player.tables.m_t_hunt_stage_reward_List, &t_hunt_stage_reward::reward_id, rewardId)) {
    throw Refusal{Code::GAME_HUNT_STAGE_REWARD_ALREADY};
  }
  int stars = 0;
  for (const auto& cleared : player.tables.m_t_dictionary_hunt_List) {
    const MonsterHunt* const stage = player.data.Find<MonsterHunt>(cleared->hunt_group);
    if (stage && stage->ChapterID == tier->ChapterID && stage->Hunt_SubType != 0) stars += cleared->clear_point;
  }
  if (stars < tier->StarReward_NeedStar) throw Refusal{Code::GAME_HUNT_STAGE_REWARD_CLEAR_POINT_SHORTAGE};
  Add(player.tables.m_t_hunt_stage_reward_List, &t_hunt_stage_reward::reward_id, rewardId);
  player.Give(kGoldItem, tier->StarReward_Gold);
  player.Give(kCashItem, tier->StarReward_Cash);
  for (std::size_t i = 0; i < tier->StarReward_ItemID.size(); ++i) {
    if (tier->StarReward_ItemID[i] > 0) player.Give(tier->StarReward_ItemID[i], tier->StarReward_quantity[i]);
  }
}

static void ChooseParty(Player& player, const List<int>& ids) {
  for (const int id : ids) {
    Get(player.tables.m_t_companion_List, &t_companion::character_id, id,
        Code::GAME_COMPANION_HUNT_GROUP_SELECTED_COUNT_SHORTAGE);
  }
  player.tables.m_t_companion_hunt_group->selected_character_ids = ids;
}

Rules StageRules() {
  const auto tellAi = [](Player& player, const auto&, auto& out) { out.out_waveMonsterAi = MonsterAi(player.data); };
  return {On<SingleGameStart>([tellAi](Player& player, const auto& in, auto& out) {
            Start(player, in.hunt_group);
            tellAi(player, in, out);
          }),
          On<SingleGameEnd>(End),
          On<SingleGameMoppingUpTicket>(MopUp),
          On<SingleGameEntryTicketReset>(
              [](Player& player, const auto& in, auto&) { ResetEntries(player, in.hunt_group); }),
          On<SingleGameStageReward>(
              [](Player& player, const auto& in, auto&) { TakeStageReward(player, in.stage_reward_id); }),
          On<CompanionHuntGroup>([](Player& player, const auto& in, auto&) { ChooseParty(player, in.character_ids); }),
          On<RequestMonsterAi>(tellAi),
          On<ArenaGameChallengeStart>(tellAi),
          On<MonsterAssaultDailyDungeonStart>(tellAi),
          On<MonsterAssaultMineAttackStart>(tellAi),
          On<MonsterAssaultDenStartLoding>(tellAi)};
}
