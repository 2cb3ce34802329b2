#include "base/Bzip2.h"
#include "protocol/Battles.h"
#include "protocol/Characters.h"
#include "protocol/Collection.h"
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/Quests.h"
#include "protocol/Stages.h"
#include "server/Rules.h"
#include "tables/AiMonsterInfoTable.h"
#include "tables/DropgroupTable.h"
#include "tables/HuntTable.h"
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

static void Start(Player& player, int huntGroup) {
  const MonsterHunt* const stage = player.data.Find<MonsterHunt>(huntGroup);
  if (!stage) throw Refusal{Code::GAME_TABLE_NO_HUNT};
  if (stage->LimitLV > player.tables.m_t_character->level) throw Refusal{Code::GAME_LEVEL_SHORTAGE};
  if (stage->Clear_ID > 0 && !player.HasCleared(stage->Clear_ID)) throw Refusal{Code::GAME_HUNT_NOT_CLEAR_HUNT};
  player.RestoreStamina();
  t_stamina& stamina = *player.tables.m_t_stamina;
  if (stamina.point < stage->Need_Stamina) throw Refusal{Code::GAME_STAMINA_SHORTAGE};
  stamina.point -= stage->Need_Stamina;
  if (stage->Entry_limitation > 0) {
    t_hunt_entry& entry = FindOrAdd(player.tables.m_t_hunt_entry_List, &t_hunt_entry::hunt_group, huntGroup);
    if (entry.date != player.now.DayNumber()) entry.count = entry.reset_count = 0;
    entry.date = player.now.DayNumber();
    if (++entry.count > stage->Entry_limitation) throw Refusal{Code::GAME_HUNT_ENTRY_COUNT_SHORTAGE};
  }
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

struct Drop {
  int id, itemId, count, percent, classType;  // 0 is every class
};

static void Roll(Player& player, const Drop& drop, List<int>& dropped) {
  const bool isForClass = drop.classType == 0 || drop.classType == player.Class();
  if (!isForClass || player.random.Between(0, 100) >= drop.percent) return;
  player.Give(drop.itemId, drop.count);
  dropped.Items().push_back(drop.id);
}

static void End(Player& player, const SingleGameEnd::In& in, SingleGameEnd::Out& out) {
  t_single_game& game = *player.tables.m_t_single_game;
  if (game.game_aoid.empty() || game.game_aoid != in.game_aoid) throw Refusal{Code::GAME_SINGLE_GAME_END_NO_AUTH};
  game.game_aoid.clear();
  if (in.game_result != GameSlice::eGameResult::GameResult_Win) return;
  const MonsterHunt& stage = player.data.Get<MonsterHunt>(game.hunt_group);
  game.clear_point = std::clamp(in.clear_point, 0, 3);
  auto& cleared = FindOrAdd(player.tables.m_t_dictionary_hunt_List, &t_dictionary_hunt::hunt_group, game.hunt_group);
  cleared.clear_point = std::max(cleared.clear_point, game.clear_point);
  CountKills(player, stage.WaveGroupID);
  player.Give(kGoldItem, out.reward_gold = stage.Hunt_Reward_Gold);
  player.GiveExperience(out.reward_exp = stage.Hunt_Reward_Exp);
  for (const auto& row : player.data.All<TBL::DropgroupTable::Dropgroup>()) {
    if (std::ranges::find(stage.Hunt_Reward, row.Dropgroup_number) == stage.Hunt_Reward.end()) continue;
    Roll(player, {row.Dropgroup_index, row.Item_ID, row.Item_quantity, row.Expectation_value, row.Class_type},
         out.drop_list);
  }
  for (const auto& row : player.data.All<TBL::HuntTable::ClassRewards>()) {
    if (row.ClassReward_Group != stage.Class_Reward[0]) continue;
    Roll(player, {row.ClassReward_Item, row.Item_ID, row.Item_Quantity, row.Expectation_Value, row.Class_Type},
         out.class_reward_list);
  }
}

Rules StageRules() {
  const auto tellAi = [](Player& player, const auto&, auto& out) { out.out_waveMonsterAi = MonsterAi(player.data); };
  return {On<SingleGameStart>([tellAi](Player& player, const auto& in, auto& out) {
            Start(player, in.hunt_group);
            tellAi(player, in, out);
          }),
          On<SingleGameEnd>(End),
          On<RequestMonsterAi>(tellAi),
          On<ArenaGameChallengeStart>(tellAi),
          On<MonsterAssaultDailyDungeonStart>(tellAi),
          On<MonsterAssaultMineAttackStart>(tellAi),
          On<MonsterAssaultDenStartLoding>(tellAi)};
}
