#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "network/BattleResultData.h"
#include "network/NetworkManager.h"
#include "protocol/Arena.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Player.h"
#include "protocol/Stages.h"
#include "screens/campaign/CampaignExplorationWidget.h"
#include "screens/campaign/CampaignRankWidget.h"
#include "screens/campaign/CampaignRequestWidget.h"
#include "screens/dungeons/DailyDungeon.h"
#include "screens/dungeons/MineAttack.h"
#include "server/Rows.h"
#include "tables/HuntTable.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"
#include "ui/data/CampaignData.h"
#include "ui/data/DungeonData.h"

// Screens that speak with the game server: the stand-in plays it, with a character of some weeks.

using namespace Database::game;

namespace {

// Until the page is there, and the server has told it everything.
template <class T>
Ref<T> Enter(std::string page, const Value& data) {
  OpenAtServer(std::move(page), data);
  return Global::PageManager()->CurrentPage()->Host()->GetBelow<T>(Engine::Visit::All);
}

std::shared_ptr<BattleResultData> Won() {
  const auto result = std::make_shared<BattleResultData>();
  result->tbl_DailyDungeon = TBL::MonsterAssaultTable::DailyDungeon::Find(4);
  result->tbl_InfiniteDungeon = TBL::MonsterAssaultTable::InfiniteDungeon::Find(5);
  return result;
}

void ShowMine() { Enter<MineAttack>("DungeonPage", DungeonData{DungeonContents::MineAttack}); }
void ShowMineFloor() { Enter<MineAttack>("DungeonPage", DungeonData{DungeonContents::MineAttack})->Open(7); }
void ShowDailyDungeons() { Enter<DailyDungeon>("DungeonPage", DungeonData{DungeonContents::Daily}); }
void ShowDailyDungeon() { Enter<DailyDungeon>("DungeonPage", DungeonData{DungeonContents::Daily})->Open(3); }
void ShowWeekend() {
  today = DateTime(2026, 12, 26, 1, 20);
  ShowDailyDungeons();
  today = DateTime(2026, 12, 23, 1, 20);
}
void ShowDailyResult() { Enter<Page>("ElementResultPage", Won()); }
void ShowMineResult() { Enter<Page>("MineAttackResultPage", Won()); }
void ShowMissions() { Enter<CampaignRequestWidget>("CampaignPage", CampaignData{HuntType::Request}); }
void ShowMission() {
  const auto section = Enter<CampaignRequestWidget>("CampaignPage", CampaignData{HuntType::Request});
  section->Open(Global::DataManager()->GameDataTable()->m_t_hunt_mission->hunt_mission_list[0]->hunt_mission_id);
}
void ShowExplorations() { Enter<CampaignExplorationWidget>("CampaignPage", CampaignData{HuntType::Exploration}); }
void ShowExploration() { Enter<CampaignExplorationWidget>("CampaignPage", CampaignData{HuntType::Exploration, -1, 1}); }
void ShowExplorationUnderWay() {
  Enter<CampaignExplorationWidget>("CampaignPage", CampaignData{HuntType::Exploration, -1, 2});
}
void ShowRanking() { Enter<Page>("CampaignPage", CampaignData{HuntType::Rank}); }
// The list, where the player stands in it.
void ShowOwnRank() {
  ShowRanking();
  const auto ranking = Global::PageManager()->GetWidget<CampaignRankWidget>("Widgets/CampaignRankWidget");
  ranking->_rankListUI->MoveToGrid(28);
}
void ShowRankingRewards() {
  ShowRanking();
  Global::PageManager()->AddWidget("Widgets/CampaignRankRewardWidget");
}
void ShowExplorers() {
  ShowExploration();
  Global::PageManager()->AddWidget("Widgets/ExpeditionPartySettingWidget", std::vector{101, 0});
}
void ShowWounded() {
  ShowExploration();
  List<std::shared_ptr<t_challenge_companion>> hurt;
  for (const auto& [id, hp] : {std::pair(101, 0.4f), {103, 0.f}}) {
    Add(hurt, &t_challenge_companion::character_id, id).hp = hp;
  }
  Global::DataManager()->GameDataTable()->m_t_arena_challenge->companion_info = hurt;
  Global::PageManager()->AddWidget("Widgets/HPUsePartySettingWidget", std::vector{101, 102, -1});
}

const AddSamples samples{{"mine", ShowMine, true},
                         {"mine-floor", ShowMineFloor, true},
                         {"daily", ShowDailyDungeons, true},
                         {"daily-dungeon", ShowDailyDungeon, true},
                         {"weekend", ShowWeekend, true},
                         {"daily-result", ShowDailyResult, true},
                         {"mine-result", ShowMineResult, true},
                         {"hunt-missions", ShowMissions, true},
                         {"mission", ShowMission, true},
                         {"explorations", ShowExplorations, true},
                         {"exploration", ShowExploration, true},
                         {"exploring", ShowExplorationUnderWay, true},
                         {"ranking", ShowRanking, true},
                         {"own-rank", ShowOwnRank, true},
                         {"ranking-rewards", ShowRankingRewards, true},
                         {"explorers", ShowExplorers, true},
                         {"wounded", ShowWounded, true}};

}  // namespace
